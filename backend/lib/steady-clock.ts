import { setTimeout as sleep } from 'node:timers/promises';

/** A larger step is no correction of a clock that runs slightly fast or slow. */
const MAX_CORRECTION_MS = 60_000;

/** Tells whether the time of day can be believed, by comparing it with the time that the process has run. */
export class SteadyClock {
  private readonly settlingMs: number;
  private startedAt = readStart();

  constructor(settlingMs: number) {
    this.settlingMs = settlingMs;
  }

  /** Resolves at once while the clock runs evenly. After a jump, resolves when it has stayed as it is for a while. */
  async settled(): Promise<void> {
    let startedAt = readStart();
    while (!isClose(startedAt, this.startedAt)) {
      await sleep(this.settlingMs);
      const later = readStart();
      if (isClose(later, startedAt)) this.startedAt = later;
      startedAt = later;
    }
  }
}

/** When the process started, by the present clock. It changes only if the clock is set. */
const readStart = () => Date.now() - performance.now();

const isClose = (one: number, other: number) => Math.abs(one - other) < MAX_CORRECTION_MS;
