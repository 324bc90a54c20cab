import { inject, Service } from '@angular/core';
import { serviceBus } from '../../bus/service-bus.ts';
import { Identity } from '../../platform/cloud/identity.ts';
import { PhoneApp } from '../../platform/device/phone-app.ts';
import { AuthState } from './auth-state.ts';
import { CodeSignIn } from './code-sign-in.ts';
import { ProviderSignIn } from './provider-sign-in.ts';
import { SearchKey } from './search-key.ts';

/** Signing in and out. What follows for the person stands in auth-state.ts. */
@Service()
export class AuthService {
  private readonly app = inject(PhoneApp);
  private readonly bus = serviceBus('auth-service');
  private readonly codes = inject(CodeSignIn);
  private readonly identity = inject(Identity);
  private readonly providers = inject(ProviderSignIn);
  private readonly searchKey = inject(SearchKey);
  private readonly state = inject(AuthState);

  /** The indicator of a sign-in with another account. */
  get loading(): HTMLIonLoadingElement | undefined {
    return this.providers.loading;
  }

  initializeSubscriptions(): void {
    this.codes.initializeSubscriptions();
    this.providers.initializeSubscriptions();
    this.bus.on('auth:logout', () => this.identity.signOut());
    this.state.follow();
    this.app.onResume(() => void this.searchKey.checkSearchKey(true));
  }
}
