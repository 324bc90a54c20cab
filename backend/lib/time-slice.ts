import { setImmediate as yieldToEventLoop } from 'node:timers/promises';

const SLICE_MS = 4;

/** Divides work that would keep the thread busy for long, so that other work can run in between. */
export class TimeSlice {
  private endsAt = performance.now() + SLICE_MS;

  get isOver(): boolean {
    return performance.now() > this.endsAt;
  }

  /** Lets other work run, and starts the next slice. */
  async pause(): Promise<void> {
    await yieldToEventLoop();
    this.endsAt = performance.now() + SLICE_MS;
  }
}
