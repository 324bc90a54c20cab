import { inject } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ErrorLog } from '#app/platform/log/error-log';
import { Bus, RequestFailure, type Handler, type Result, type Topic } from './bus.ts';
import type { Topics } from './topics.ts';

export function serviceBus(tag: string) {
  const bus = inject(Bus);
  const errors = inject(ErrorLog);
  const unsubscribers: (() => void)[] = [];

  async function runHandler<T extends Topic>(
    topic: T,
    handler: Handler<T>,
    args: Topics[T],
  ): Promise<Result<T> | RequestFailure> {
    try {
      return await handler(...args);
    } catch (error) {
      errors.log(error, `${tag}:${topic.slice(topic.lastIndexOf(':') + 1)}`);
      if (topic !== 'requestFailed')
        bus.publish('requestFailed', topic, ...(error instanceof ApiError ? [error.code] : []));
      return new RequestFailure(error);
    }
  }

  function on<T extends Topic>(topic: T, handler: Handler<T>): void {
    unsubscribers.push(bus.on(topic, (...args) => runHandler(topic, handler, args)));
  }

  return {
    publish: <T extends Topic>(topic: T, ...args: Topics[T]) => bus.publish(topic, ...args),
    request: <T extends Topic>(topic: T, ...args: Topics[T]) => bus.request(topic, ...args),
    on,
    /** Runs `handler` when the request's handler fails, e.g. to hide a spinner: no response will follow. */
    onFailure: (request: Topic, handler: (code?: ErrorCode) => unknown) =>
      on('requestFailed', (failed, code) => (failed === request ? handler(code) : undefined)),
    stopListening: () => unsubscribers.splice(0).forEach(unsubscribe => unsubscribe()),
  };
}
