import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { accountDisabled, deviceBlocked } from '#domain/cloud/protocol';
import { serviceBus } from '#app/bus/service-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';

/** However a sign-in ends, the person reads why and may try again. */
@Service()
export class SignInFailure {
  private readonly bus = serviceBus('auth-service');
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly translate = inject(TranslateService);

  tell(error: unknown, location: string): void {
    this.errors.log(error, location);
    const { message } = Object(error) as Error;
    if (message === deviceBlocked) this.bus.publish('auth:blockUserForTooManyOTP');
    else if (message === accountDisabled)
      this.bus.publish('auth:signInFailed', this.labels.labels.AUTH_SERVICE.admin_has_blocked_you);
    else this.bus.publish('auth:signInFailed', this.translate.instant('AUTH_SERVICE.sign_in_failed'));
  }
}
