import { inject, Service } from '@angular/core';
import { RedirectCommand, Router, type GuardResult } from '@angular/router';
import { LabelService } from '#app/platform/labels/label.service';
import { SignInGate } from '#app/services/auth/sign-in-gate';

/** Keeps guests out of a page and offers them the sign-in. */
@Service()
export class SignInGuard {
  private readonly labels = inject(LabelService);
  private readonly router = inject(Router);
  private readonly signInGate = inject(SignInGate);

  async canActivate(): Promise<GuardResult> {
    if (await this.signInGate.getStorageUid()) return true;
    // At start-up the labels may still be loading, and there is no current page to stay on.
    void this.labels.intializeSubscriptions().then(() => this.signInGate.openLoginModal());
    return this.router.navigated ? false : new RedirectCommand(this.router.parseUrl('tabs'));
  }
}
