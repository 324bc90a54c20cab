/** FIFO semaphore: runs at most `concurrency` tasks at once. */
export class Semaphore {
  private readonly concurrency: number;
  private available: number;
  private readonly waiting: (() => void)[] = [];

  constructor(concurrency = 1) {
    this.concurrency = concurrency;
    this.available = concurrency;
  }

  /** Whether no task is running. */
  get isIdle(): boolean {
    return this.available === this.concurrency;
  }

  async run<Result>(task: () => Promise<Result>): Promise<Result> {
    if (this.available > 0) this.available--;
    else await new Promise<void>(resolve => this.waiting.push(resolve));
    try {
      return await task();
    } finally {
      const next = this.waiting.shift();
      if (next) next();
      else this.available++;
    }
  }
}
