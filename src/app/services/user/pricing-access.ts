import { inject, Service } from '@angular/core';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from './current-user.ts';

/** Updates the open app when staff make the user a retailer, or switch their prices on or off. */
@Service()
export class PricingAccess {
  private readonly bus = serviceBus('user-service');
  private readonly config = inject(ConfigService);
  private readonly currentUser = inject(CurrentUser);
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  private subscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    this.bus.on('auth:roleOnAuthState', () => this.watchUser());
    this.bus.on('auth:signedOut', () => this.subscription?.stop());
  }

  private watchUser(): void {
    this.subscription?.stop();
    const { priceForRetail, priceReqFeature } = this.config.environment;
    const { uid } = this.currentUser;
    if (uid && (priceForRetail || priceReqFeature))
      this.subscription = this.documents.watchOne<User>(`users/${uid}`, user => void this.cache(user));
  }

  private async cache({ subRole, showPrices = false }: Partial<User> = {}): Promise<void> {
    await Promise.all([
      this.store.set('showPrices', showPrices),
      subRole ? this.store.set('userSubRole', subRole) : this.store.remove('userSubRole'),
    ]);
    this.bus.publish('user:pricingAccessUpdated');
  }
}
