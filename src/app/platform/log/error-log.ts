import { DestroyRef, inject, InjectionToken, Injector, Service } from '@angular/core';

export const REMOTE_LOGGER = new InjectionToken<{ log(error: unknown): void }>('REMOTE_LOGGER');

/** Logs caught errors to the console and to the remote logger. */
@Service()
export class ErrorLog {
  private readonly app = inject(DestroyRef);
  private readonly injector = inject(Injector);

  /** `location` identifies the code that failed: "user-service:blockUser". */
  log(error: unknown, location: string): void {
    console.error(location, error);
    if (this.app.destroyed) return; // async work can outlive a test
    const { message, stack } = Object(error) as Error;
    // Resolved lazily: the logger depends on the configuration, and the code that loads it logs errors too.
    this.injector.get(REMOTE_LOGGER, null)?.log({ message, stack, location });
  }

  /** Runs a task and returns its result. If it throws, logs the error and returns undefined. */
  async guard<Result>(location: string, task: () => Result | Promise<Result>): Promise<Result | undefined> {
    try {
      return await task();
    } catch (error) {
      this.log(error, location);
      return undefined;
    }
  }

  /** Like `guard`, but returns whether the task succeeded. */
  async succeeds(location: string, task: () => Promise<unknown>): Promise<boolean> {
    return (await this.guard(location, () => task().then(() => true))) ?? false;
  }
}
