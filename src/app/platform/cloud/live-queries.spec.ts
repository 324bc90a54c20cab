import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import { Connection } from './connection.ts';
import { LiveQueries } from './live-queries.ts';

it.each<[code: ErrorCode, attempts: number]>([
  ['too-many', 3],
  ['denied', 1],
])('opens a query again that was rejected as "%s" in %i attempts, and reports it once', (code, attempts) => {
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
  const subscription = TestBed.inject(LiveQueries).open(
    'products',
    {},
    { onUpdate: () => undefined, onError },
  );
  vi.advanceTimersByTime(50_000);
  expect(requests).toHaveLength(attempts);
  expect(onError).toHaveBeenCalledOnce();
  subscription.stop();
  vi.advanceTimersByTime(50_000);
  expect(requests).toHaveLength(attempts);
});
