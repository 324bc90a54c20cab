import { DestroyRef, inject, Service, signal } from '@angular/core';

const REFRESH_INTERVAL_MS = 30_000;

/** One timer for everything on screen that changes with the time. Read `tick` in a computed value to recalculate it. */
@Service()
export class RefreshTimer {
  readonly tick = signal(0);

  constructor() {
    const timer = setInterval(() => this.tick.update(tick => tick + 1), REFRESH_INTERVAL_MS);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
