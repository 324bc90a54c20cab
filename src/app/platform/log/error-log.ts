import { DestroyRef, inject, InjectionToken, Injector, Service } from '@angular/core';

export const REMOTE_LOGGER = new InjectionToken<{ log(error: unknown): void }>('REMOTE_LOGGER');

/** Where caught errors end: in the developer console, and with the shop's maintainers. */
@Service()
export class ErrorLog {
  private readonly app = inject(DestroyRef);
  private readonly injector = inject(Injector);

  /** `location` names the place that failed: "user-service:blockUser". */
  log(error: unknown, location: string): void {
    console.error(location, error);
    if (this.app.destroyed) return; // a test is over before what it began
    const { message, stack } = Object(error) as Error;
    // Asked for only here: the logger needs the configuration, and whatever loads that may fail too.
    this.injector.get(REMOTE_LOGGER, null)?.log({ message, stack, location });
  }

  /** Nobody beyond hears of a failure: it is logged, and there is no result. */
  async guard<Result>(location: string, work: () => Result | Promise<Result>): Promise<Result | undefined> {
    try {
      return await work();
    } catch (error) {
      this.log(error, location);
      return undefined;
    }
  }

  /** The same for a deed whose caller wants to know whether it went well. */
  async succeeds(location: string, deed: () => Promise<unknown>): Promise<boolean> {
    return (await this.guard(location, () => deed().then(() => true))) ?? false;
  }
}
