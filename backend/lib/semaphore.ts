/** Lets a few pieces of work run at a time; the others wait in the order in which they came. */
export class Semaphore {
  private readonly places: number;
  private free: number;
  private readonly waiting: (() => void)[] = [];

  constructor(places = 1) {
    this.places = places;
    this.free = places;
  }

  /** Nobody is at work. */
  get isIdle(): boolean {
    return this.free === this.places;
  }

  async run<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.free > 0) this.free--;
    else await new Promise<void>(go => this.waiting.push(go));
    try {
      return await work();
    } finally {
      const next = this.waiting.shift();
      if (next) next();
      else this.free++;
    }
  }

  /** Resolves as soon as the work has begun. It has to deal with its failures itself. */
  start(work: () => Promise<void>): Promise<void> {
    return new Promise(begun => {
      void this.run(() => {
        begun();
        return work();
      });
    });
  }
}
