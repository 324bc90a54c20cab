import { effect, Service, signal, untracked } from '@angular/core';

/** Whether the server can be reached. Set by `Connection`; screens read it to say at once why they are waiting. */
@Service()
export class Connectivity {
  readonly isOffline = signal(false);

  /** Runs the handler each time the connection is restored. Call it in an injection context, which ends it. */
  onReconnect(handler: () => unknown): void {
    let wasOffline = false;
    effect(() => {
      const isOffline = this.isOffline();
      if (wasOffline && !isOffline) untracked(handler);
      wasOffline = isOffline;
    });
  }
}
