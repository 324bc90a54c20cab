import { inject, Service } from '@angular/core';
import { ACCOUNT_DISABLED_MESSAGE, DEVICE_BLOCKED_MESSAGE } from '#domain/cloud/protocol';
import { serviceBus } from '#app/bus/service-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';

/** Logs a sign-in error and publishes a user-facing reason, so that the user can retry. */
@Service()
export class SignInFailure {
  private readonly bus = serviceBus('auth-service');
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);

  report(error: unknown, location: string): void {
    this.errors.log(error, location);
    const { message } = Object(error) as Error;
    if (message === DEVICE_BLOCKED_MESSAGE) this.bus.publish('auth:blockUserForTooManyOTP');
    else if (message === ACCOUNT_DISABLED_MESSAGE)
      this.bus.publish('auth:signInFailed', this.labels.labels.AUTH_SERVICE.admin_has_blocked_you);
    else this.bus.publish('auth:signInFailed', this.labels.get('AUTH_SERVICE.sign_in_failed'));
  }
}
