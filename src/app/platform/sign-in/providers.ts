import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { addresses, type Provider, type ProviderAnswer } from '#domain/cloud/protocol';
import { BackendAddress } from '../cloud/backend-address.ts';
import { ConfigService } from '../config/config.service.ts';
import { chooseAccount } from './account-chooser.ts';

/** Google, Facebook and Apple, as the phone signs in with them. What they vouch for, the backend judges. */
@Service()
export class Providers {
  private readonly backend = inject(BackendAddress);
  private readonly config = inject(ConfigService);

  /** Where the shop has no account with a provider, the backend's own account chooser takes its place. */
  async signIn(provider: Provider): Promise<ProviderAnswer> {
    const { webClientId, iosClientId, facebook, apple } = this.config.environment;
    const account = { google: webClientId, facebook: facebook.appId, apple: apple.clientId }[provider];
    if (!account || !Capacitor.isNativePlatform())
      return chooseAccount(this.backend + addresses.providerStandIn + provider);

    const { signInOnPhone } = await import('./phone-sign-in.ts');
    const google = { webClientId, iOSClientId: iosClientId };
    return signInOnPhone(provider, { google, facebook, apple });
  }
}
