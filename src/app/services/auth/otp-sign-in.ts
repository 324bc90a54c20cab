import { inject, Service } from '@angular/core';
import type { ErrorCode } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { serviceBus } from '#app/bus/service-bus';
import { Functions } from '#app/platform/cloud/functions';
import { Identity } from '#app/platform/cloud/identity';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { NewUsers } from '../user/new-users.ts';
import { CurrentUser } from '../user/current-user.ts';
import { SignedInHandler } from './signed-in-handler.ts';
import { SignInFailure } from './sign-in-failure.ts';

/** Sign-in with a one-time password sent by SMS. */
@Service()
export class OtpSignIn {
  private readonly bus = serviceBus('auth-service');
  private readonly errors = inject(ErrorLog);
  private readonly failure = inject(SignInFailure);
  private readonly functions = inject(Functions);
  private readonly identity = inject(Identity);
  private readonly labels = inject(LabelService);
  private readonly newUsers = inject(NewUsers);
  private readonly currentUser = inject(CurrentUser);
  private readonly signedIn = inject(SignedInHandler);
  /** Identifies the most recently sent code. */
  private verificationId = '';

  initializeSubscriptions(): void {
    this.bus.on('auth:checkUserStatus', phoneNo => this.checkUserStatus(phoneNo));
    this.bus.on('auth:login', phoneNo => this.login(phoneNo));
    this.bus.on('auth:sendotp', code => this.sendotp(code));
  }

  private async checkUserStatus(phoneNo: string): Promise<void> {
    try {
      const { isExist, mode } = await this.functions.call('users-checkUserExistenceByPhone', phoneNo);
      if (isExist) this.bus.publish('auth:phoneAlreadyInUse', mode);
      else this.bus.publish('auth:newUser');
    } catch (error) {
      this.failure.report(error, 'auth-service:checkUserStatus');
    }
  }

  private async login(phoneNo: string): Promise<void> {
    try {
      this.verificationId = await this.identity.sendCode(phoneNo);
      this.bus.publish('auth:gotVerificationId');
      this.currentUser.phoneNo = phoneNo;
      this.signedIn.routeFromLoginPage = true;
    } catch (error) {
      this.failure.report(error, 'auth-service:login');
    }
  }

  private async sendotp(code: string): Promise<void> {
    const location = 'auth-service:sendotp';
    try {
      const { uid } = await this.identity.signInWithCode(this.verificationId, code);
      await this.signedIn.complete(() => this.newUsers.checkUserAlreadyExistsOrNot(uid));
    } catch (error) {
      const { admin_has_blocked_you, otp_did_not_match } = this.labels.labels.AUTH_SERVICE;
      const messagesByCode: Partial<Record<ErrorCode, string>> = {
        disabled: admin_has_blocked_you,
        invalid: otp_did_not_match,
      };
      const message = error instanceof ApiError && messagesByCode[error.code];
      if (!message) return this.failure.report(error, location);
      this.errors.log(error, location);
      this.bus.publish('auth:incorrectOTP', message);
    }
  }
}
