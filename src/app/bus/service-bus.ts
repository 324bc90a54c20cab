import { inject } from '@angular/core';
import { ErrorLog } from '#app/platform/log/error-log';
import { Bus, type Handler, type Topic } from './bus.ts';
import type { Topics } from './topics.ts';

export function serviceBus(tag: string) {
  const bus = inject(Bus);
  const errors = inject(ErrorLog);
  const stops: (() => void)[] = [];

  async function answer<T extends Topic>(topic: T, handler: Handler<T>, args: Topics[T]): Promise<void> {
    try {
      await handler(...args);
    } catch (error) {
      errors.log(error, `${tag}:${topic.split(':').at(-1)}`);
      if (topic !== 'requestFailed') bus.publish('requestFailed', topic);
    }
  }

  function on<T extends Topic>(topic: T, handler: Handler<T>): void {
    stops.push(bus.on(topic, (...args) => answer(topic, handler, args)));
  }

  return {
    publish: <T extends Topic>(topic: T, ...args: Topics[T]) => bus.publish(topic, ...args),
    on,
    /** For whoever shows that something is at work: this request gets no answer any more. */
    onFailure: (request: Topic, handler: () => unknown) =>
      on('requestFailed', failed => (failed === request ? handler() : undefined)),
    stopListening: () => stops.splice(0).forEach(stop => stop()),
  };
}
