import { inject, Service } from '@angular/core';
import { defaultProfileImage, type User } from '#domain/user/user';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

/** Keeps what the screens need to know about the signed-in user on the device. */
@Service()
export class UserCache {
  private readonly config = inject(ConfigService);
  private readonly store = inject(LocalStore);

  async save(user: User): Promise<void> {
    const { priceReqFeature, appAccessOnApproval } = this.config.environment;
    const { store } = this;
    await Promise.all([
      store.set('userName', user.name ?? ''),
      store.set('userPic', user.dP ?? defaultProfileImage),
      store.set('userRole', user.role ?? 'user'),
      store.set('userDefaultAddress', user.defaultAddress ?? null),
      priceReqFeature && store.set('showPrices', user.showPrices ?? false),
      appAccessOnApproval && store.set('accessByAdmin', user.accessByAdmin ?? false),
      user.subRole ? store.set('userSubRole', user.subRole) : store.remove('userSubRole'),
    ]);
  }
}
