import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { ConfigService } from '../config/config.service.ts';
import { chooseAccount } from './account-chooser.ts';

/** Google, Facebook and Apple, as the phone signs in with them. What they vouch for, the backend judges. */
@Service()
export class Providers {
  private readonly backend = inject(BACKEND_URL);
  private readonly config = inject(ConfigService);

  /** Where the shop has no account with a provider, the backend's own account chooser takes its place. */
  async signIn(provider: Provider): Promise<ProviderResult> {
    const { webClientId, iosClientId, facebook, apple } = this.config.environment;
    const account = { google: webClientId, facebook: facebook.appId, apple: apple.clientId }[provider];
    if (!account || !Capacitor.isNativePlatform())
      return chooseAccount(this.backend + endpoints.providerStandIn + provider);

    const { nativeSignIn: signInOnPhone } = await import('./native-sign-in.ts');
    const google = { webClientId, iOSClientId: iosClientId };
    return signInOnPhone(provider, { google, facebook, apple });
  }
}
