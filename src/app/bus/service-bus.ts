import { inject } from '@angular/core';
import { ErrorLog } from '../platform/log/error-log.ts';
import { Bus, type Handler, type Topic } from './bus.ts';
import type { Topics } from './topics.ts';

export function serviceBus(tag: string) {
  const bus = inject(Bus);
  const errors = inject(ErrorLog);
  const stops: (() => void)[] = [];
  return {
    publish: <T extends Topic>(topic: T, ...args: Topics[T]) => bus.publish(topic, ...args),
    on<T extends Topic>(topic: T, handler: Handler<T>) {
      const location = `${tag}:${topic.split(':').at(-1)}`;
      stops.push(bus.on(topic, (...args) => errors.guard(location, () => handler(...args))));
    },
    stopListening: () => stops.splice(0).forEach(stop => stop()),
  };
}
