import { DestroyRef, inject, signal } from '@angular/core';

const seconds = 60;

/** After a code was sent, another one can be asked for when these seconds are over. */
export class ResendCountdown {
  readonly timer = signal(seconds);
  readonly showTimer = signal(true);
  readonly showResendBtn = signal(false);
  private ticking: ReturnType<typeof setInterval> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.ticking));
  }

  start(): void {
    const end = Date.now() + seconds * 1000;
    clearInterval(this.ticking);
    this.timer.set(seconds);
    this.showTimer.set(true);
    this.showResendBtn.set(false);
    this.ticking = setInterval(() => {
      // By the clock: a phone stops its timers while the person looks for the message in another app.
      this.timer.set(Math.round((end - Date.now()) / 1000));
      if (this.timer() <= 0) this.end();
    }, 1000);
  }

  end(): void {
    clearInterval(this.ticking);
    this.showTimer.set(false);
    this.showResendBtn.set(true);
  }
}
