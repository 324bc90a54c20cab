import { inject } from '@angular/core';
import { ErrorLog } from '../platform/log/error-log.ts';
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

  return {
    publish: <T extends Topic>(topic: T, ...args: Topics[T]) => bus.publish(topic, ...args),
    on<T extends Topic>(topic: T, handler: Handler<T>) {
      stops.push(bus.on(topic, (...args) => answer(topic, handler, args)));
    },
    stopListening: () => stops.splice(0).forEach(stop => stop()),
  };
}
