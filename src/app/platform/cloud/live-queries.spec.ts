import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import { Connection } from './connection.ts';
import { LiveQueries } from './live-queries.ts';

/** A connection on which every request is rejected. */
function rejectAll(code: ErrorCode) {
  vi.useFakeTimers();
  const requests: string[] = [];
  const connection = {
    isOpen: true,
    listen: () => undefined,
    enqueue: ({ do: kind }: { do: string }, _: number, __: unknown, onError: (error: ApiError) => void) => {
      requests.push(kind);
      setTimeout(() => onError(new ApiError(code)));
    },
  };
  TestBed.configureTestingModule({ providers: [{ provide: Connection, useValue: connection }] });
  const onError = vi.fn();
  const open = () => TestBed.inject(LiveQueries).open('products', {}, { onUpdate: () => undefined, onError });
  return { requests, onError, open };
}

it.each<[code: ErrorCode, attempts: number]>([
  ['too-many', 3],
  ['internal', 3],
  ['denied', 1],
])('opens a query again that was rejected as "%s" in %i attempts, and reports it once', (code, attempts) => {
  const { requests, onError, open } = rejectAll(code);
  const subscription = open();
  vi.advanceTimersByTime(50_000);
  expect(requests).toHaveLength(attempts);
  expect(onError).toHaveBeenCalledOnce();
  subscription.stop();
  vi.advanceTimersByTime(50_000);
  expect(requests).toHaveLength(attempts);
});

it.each<ErrorCode>(['denied', 'unavailable'])(
  'sends a query that failed as "%s" at once when a page tries it again',
  code => {
    const { requests, onError, open } = rejectAll(code);
    const subscription = open();
    vi.advanceTimersByTime(1000);
    subscription.stop();
    open();
    expect(requests).toHaveLength(2);
    vi.advanceTimersByTime(1000);
    expect(onError).toHaveBeenCalledTimes(2);
  },
);
