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

/** Signing in with an account at Google, Facebook or Apple. */
@Service()
export class ProviderSignIn {
  /** Shown until the person's record is found or made; whoever goes on from there dismisses it. */
  loading: HTMLIonLoadingElement | undefined;

  private readonly bus = serviceBus('auth-service');
  private readonly failure = inject(SignInFailure);
  private readonly identity = inject(Identity);
  private readonly loadings = inject(LoadingController);
  private readonly newUsers = inject(NewUsers);
  private readonly person = inject(CurrentUser);
  private readonly providers = inject(Providers);
  private readonly arrival = inject(SignedInHandler);

  initializeSubscriptions(): void {
    this.bus.on('auth:fbLogin', phoneNo => this.signIn('facebook', phoneNo));
    this.bus.on('auth:googleLogin', phoneNo => this.signIn('google', phoneNo));
    this.bus.on('auth:appleLogin', phoneNo => this.signIn('apple', phoneNo));
  }

  /** The number is the one that was typed in the modal; it becomes a new person's. */
  private async signIn(provider: Provider, phoneNo: string): Promise<void> {
    try {
      const answer = await this.providers.signIn(provider);
      if ('refused' in answer) throw new Error(`The sign-in with ${provider} was ${answer.refused}`);
      if (provider !== 'apple') await this.presentLoading();
      this.arrival.routeFromLoginPage = true;
      const user = await this.identity.signInWithProvider(provider, answer.credential);
      this.person.phoneNo = phoneNo;
      // Apple tells the name to the phone alone.
      const { displayName: name, email } =
        provider === 'apple'
          ? { displayName: `${answer.givenName} ${answer.familyName}`, email: answer.email }
          : user;
      await this.arrival.complete(() =>
        this.newUsers.socialSignInUserCheck(user.uid, name, email, phoneNo, provider),
      );
    } catch (error) {
      void this.loading?.dismiss();
      this.failure.tell(error, `auth-service:${provider}Login`);
    }
  }

  private async presentLoading(): Promise<void> {
    this.loading = await this.loadings.create({ spinner: 'dots' });
    await this.loading.present();
  }
}
