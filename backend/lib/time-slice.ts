import { setImmediate as yieldToEventLoop } from 'node:timers/promises';

/** Divides work that would keep the thread busy for long, so that other work can run in between. */
export class TimeSlice {
  private readonly sliceMs: number;
  private startedAt = performance.now();
  private previousMs = 0;
  private pausing?: Promise<void>;

  constructor(sliceMs = 4) {
    this.sliceMs = sliceMs;
  }

  get isOver(): boolean {
    return performance.now() - this.startedAt > this.sliceMs;
  }

  /** How long the work has kept the thread busy, in all slices together. */
  get busyMs(): number {
    return this.previousMs + performance.now() - this.startedAt;
  }

  /**
   * Lets other work run, and starts the next slice. Tasks that share the slice also share the pause: with one pause each,
   * all would resume in the same turn of the event loop, and each would start a slice of its own there.
   */
  pause(): Promise<void> {
    return (this.pausing ??= this.startNextSlice());
  }

  private async startNextSlice(): Promise<void> {
    this.previousMs = this.busyMs;
    await yieldToEventLoop();
    this.startedAt = performance.now();
    this.pausing = undefined;
  }
}
