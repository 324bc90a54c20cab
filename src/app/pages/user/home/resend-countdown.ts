import { DestroyRef, inject, signal } from '@angular/core';

const RESEND_DELAY_SECONDS = 60;

/** Counts down the time until another code can be requested. */
export class ResendCountdown {
  readonly timer = signal(RESEND_DELAY_SECONDS);
  readonly showTimer = signal(true);
  readonly showResendBtn = signal(false);
  private interval: ReturnType<typeof setInterval> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearInterval(this.interval));
  }

  start(): void {
    const end = Date.now() + RESEND_DELAY_SECONDS * 1000;
    clearInterval(this.interval);
    this.timer.set(RESEND_DELAY_SECONDS);
    this.showTimer.set(true);
    this.showResendBtn.set(false);
    this.interval = setInterval(() => {
      // Uses the clock, because timers are suspended while the user reads the message in another app.
      this.timer.set(Math.round((end - Date.now()) / 1000));
      if (this.timer() <= 0) this.end();
    }, 1000);
  }

  end(): void {
    clearInterval(this.interval);
    this.showTimer.set(false);
    this.showResendBtn.set(true);
  }
}
