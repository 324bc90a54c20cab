import { Service, signal } from '@angular/core';

/** Smaller differences are ignored, because they can come from the latency of the response. */
const MIN_CORRECTION_MS = 10_000;

/**
 * The server's time. Use it instead of the device's time for everything that the server also decides, such as deals, delivery
 * days and deadlines, because a phone's clock can be hours off.
 */
@Service()
export class ServerClock {
  /** A signal, so that values calculated before the first response are updated. */
  private readonly offsetMs = signal(0);

  now(): Date {
    return new Date(Date.now() + this.offsetMs());
  }

  synchronize(serverTimeMs: number): void {
    const offsetMs = serverTimeMs - Date.now();
    if (Math.abs(offsetMs - this.offsetMs()) >= MIN_CORRECTION_MS) this.offsetMs.set(offsetMs);
  }
}
