import { Semaphore } from './semaphore.ts';

/** Limits the concurrent tasks of each key, such as a user. */
export class KeyedSemaphore<Key> {
  private readonly concurrency: number;
  private readonly semaphores = new Map<Key, Semaphore>();

  constructor(concurrency: number) {
    this.concurrency = concurrency;
  }

  async run<Result>(key: Key, task: () => Promise<Result>): Promise<Result> {
    const semaphore = this.semaphores.get(key) ?? new Semaphore(this.concurrency);
    this.semaphores.set(key, semaphore);
    try {
      return await semaphore.run(task);
    } finally {
      if (semaphore.isIdle && this.semaphores.get(key) === semaphore) this.semaphores.delete(key);
    }
  }
}
