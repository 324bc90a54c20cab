import { Service, signal } from '@angular/core';

/** A smaller difference can be the time that an answer took, and moves no deadline that matters. */
const MIN_CORRECTION_MS = 10_000;

/**
 * The server's time. Ask here instead of the device for everything that the server decides as well, such as deals, delivery
 * days and deadlines: a phone's clock can be hours off.
 */
@Service()
export class ServerClock {
  /** A signal, so that what was calculated before the first answer follows. */
  private readonly offsetMs = signal(0);

  now(): Date {
    return new Date(Date.now() + this.offsetMs());
  }

  synchronize(serverTimeMs: number): void {
    const offsetMs = serverTimeMs - Date.now();
    if (Math.abs(offsetMs - this.offsetMs()) >= MIN_CORRECTION_MS) this.offsetMs.set(offsetMs);
  }
}
