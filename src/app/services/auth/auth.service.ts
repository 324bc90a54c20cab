import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Identity } from '#app/platform/cloud/identity';
import { NativeApp } from '#app/platform/device/native-app';
import { AuthState } from './auth-state.ts';
import { OtpSignIn } from './otp-sign-in.ts';
import { ProviderSignIn } from './provider-sign-in.ts';
import { SearchKey } from './search-key.ts';

/** Sign-in and sign-out. The resulting state changes are handled in auth-state.ts. */
@Service()
export class AuthService {
  private readonly app = inject(NativeApp);
  private readonly bus = serviceBus('auth-service');
  private readonly otp = inject(OtpSignIn);
  private readonly identity = inject(Identity);
  private readonly providers = inject(ProviderSignIn);
  private readonly searchKey = inject(SearchKey);
  private readonly state = inject(AuthState);

  /** The loading indicator of a provider sign-in. */
  get loading(): HTMLIonLoadingElement | undefined {
    return this.providers.loading;
  }

  initializeSubscriptions(): void {
    this.otp.initializeSubscriptions();
    this.providers.initializeSubscriptions();
    this.bus.on('auth:logout', () => this.identity.signOut());
    this.state.watch();
    this.app.onResume(() => void this.searchKey.checkSearchKey(true));
  }
}
