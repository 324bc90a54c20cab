import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { ConfigService } from '../config/config.service.ts';
import { chooseAccount } from './account-chooser.ts';

/** Social sign-in with Google, Facebook and Apple. The server verifies the returned credential. */
@Service()
export class Providers {
  private readonly backend = inject(BACKEND_URL);
  private readonly config = inject(ConfigService);

  /** Falls back to the backend's fake account chooser in a browser, or if the provider is not configured. */
  async signIn(provider: Provider): Promise<ProviderResult> {
    const { webClientId, iosClientId, facebook, apple } = this.config.environment;
    const account = { google: webClientId, facebook: facebook.appId, apple: apple.clientId }[provider];
    if (!account || !Capacitor.isNativePlatform())
      return chooseAccount(this.backend + endpoints.fakeProvider + provider);

    const { nativeSignIn } = await import('./native-sign-in.ts');
    const google = { webClientId, iOSClientId: iosClientId };
    return nativeSignIn(provider, { google, facebook, apple });
  }
}
