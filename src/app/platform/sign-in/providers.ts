import { inject, Service } from '@angular/core';
import { endpoints, type Provider, type ProviderResult } from '#domain/cloud/protocol';
import { BACKEND_URL } from '../cloud/backend-url.ts';
import { ConfigService } from '../config/config.service.ts';
import { NativeApp } from '../device/native-app.ts';
import { chooseAccount } from './account-chooser.ts';

/** Social sign-in with Google, Facebook and Apple. The server verifies the returned credential. */
@Service()
export class Providers {
  private readonly app = inject(NativeApp);
  private readonly backend = inject(BACKEND_URL);
  private readonly config = inject(ConfigService);

  /** Whether the provider's plugin works on this device, with the accounts in the shop's settings. */
  hasNativeSignIn(provider: Provider): boolean {
    const { webClientId, iosClientId, facebook, apple } = this.config.environment;
    const { isInstalled, isIos } = this.app;
    const accounts = {
      google: isIos ? iosClientId : webClientId,
      facebook: facebook.appId,
      apple: isIos ? apple.clientId : '', // on Android, Apple would need a page of the server's to return to
    };
    return isInstalled && !!accounts[provider];
  }

  /** Without a native sign-in, shows the backend's fake account chooser. */
  async signIn(provider: Provider): Promise<ProviderResult> {
    if (!this.hasNativeSignIn(provider))
      return chooseAccount(this.backend + endpoints.fakeProvider + provider);

    const { webClientId, iosClientId, facebook, apple } = this.config.environment;
    const { nativeSignIn } = await import('./native-sign-in.ts');
    const google = { webClientId, iOSClientId: iosClientId };
    return nativeSignIn(provider, { google, facebook, apple });
  }
}
