import { inject, Service } from '@angular/core';
import type { Provider } from '#domain/cloud/protocol';
import { serviceBus } from '#app/bus/service-bus';
import { Identity } from '#app/platform/cloud/identity';
import { LoadingController } from '#app/platform/ionic';
import { Providers } from '#app/platform/sign-in/providers';
import { NewUsers } from '../user/new-users.ts';
import { CurrentUser } from '../user/current-user.ts';
import { SignedInHandler } from './signed-in-handler.ts';
import { SignInFailure } from './sign-in-failure.ts';

/** Sign-in with a Google, Facebook or Apple account. */
@Service()
export class ProviderSignIn {
  /** Shown until the user document is found or created. The subscriber to that result dismisses it. */
  loading: HTMLIonLoadingElement | undefined;

  private readonly bus = serviceBus('auth-service');
  private readonly failure = inject(SignInFailure);
  private readonly identity = inject(Identity);
  private readonly loadingController = inject(LoadingController);
  private readonly newUsers = inject(NewUsers);
  private readonly currentUser = inject(CurrentUser);
  private readonly providers = inject(Providers);
  private readonly signedIn = inject(SignedInHandler);

  initializeSubscriptions(): void {
    this.bus.on('auth:fbLogin', phoneNo => this.signIn('facebook', phoneNo));
    this.bus.on('auth:googleLogin', phoneNo => this.signIn('google', phoneNo));
    this.bus.on('auth:appleLogin', phoneNo => this.signIn('apple', phoneNo));
  }

  /** `phoneNo` is the number typed in the sign-in modal. It is saved if the user is new. */
  private async signIn(provider: Provider, phoneNo: string): Promise<void> {
    try {
      const result = await this.providers.signIn(provider);
      if ('error' in result) throw new Error(`The sign-in with ${provider} was ${result.error}`);
      if (provider !== 'apple') await this.presentLoading();
      this.signedIn.routeFromLoginPage = true;
      const user = await this.identity.signInWithProvider(provider, result.credential);
      this.currentUser.phoneNo = phoneNo;
      // Apple returns the name to the client only.
      const { displayName: name, email } =
        provider === 'apple'
          ? { displayName: `${result.givenName} ${result.familyName}`, email: result.email }
          : user;
      await this.signedIn.complete(() =>
        this.newUsers.socialSignInUserCheck(user.uid, name, email, phoneNo, provider),
      );
    } catch (error) {
      void this.loading?.dismiss();
      this.failure.report(error, `auth-service:${provider}Login`);
    }
  }

  private async presentLoading(): Promise<void> {
    this.loading = await this.loadingController.create({ spinner: 'dots' });
    await this.loading.present();
  }
}
