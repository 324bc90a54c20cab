import { computed, effect, Service, signal, untracked } from '@angular/core';
import { UnansweredError } from './unanswered-error.ts';

/** Growing, and few, so that a busy server is not kept busy by them. */
const RETRY_DELAYS_MS = [5_000, 20_000, 60_000];

/** Whether the server can be reached. Set by `Connection`; screens read it to say at once why they are waiting. */
@Service()
export class Connectivity {
  readonly isOffline = signal(false);

  /** Returns the SHARED label that explains why a request has just failed, or undefined if the connection was not the reason. */
  explainFailure(error?: unknown): 'not_answered' | 'offline' | undefined {
    if (error instanceof UnansweredError) return 'not_answered';
    return this.isOffline() ? 'offline' : undefined;
  }

  /** Runs the handler each time the connection is restored. Call it in an injection context, which ends it. */
  onReconnect(handler: () => unknown): void {
    let wasOffline = false;
    effect(() => {
      const isOffline = this.isOffline();
      if (wasOffline && !isOffline) untracked(handler);
      wasOffline = isOffline;
    });
  }

  /**
   * Loads again what could not be read: a few times while there is a connection, because the server can be busy, and each
   * time the connection is restored. Call it in an injection context, which ends it.
   */
  retryFailed(hasFailed: () => boolean, reload: () => unknown): void {
    const isMissing = computed(hasFailed); // does not change when another attempt fails
    this.onReconnect(() => isMissing() && reload());
    effect(onCleanup => {
      if (this.isOffline() || !isMissing()) return;
      const timers = RETRY_DELAYS_MS.map(delayMs => setTimeout(reload, delayMs));
      onCleanup(() => timers.forEach(clearTimeout));
    });
  }
}
