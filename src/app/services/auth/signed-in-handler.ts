import { inject, Service } from '@angular/core';
import { defaultPicture, type User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedService } from '../shared/shared.service.ts';
import { CurrentUser } from '../user/current-user.ts';
import { firstScreenOf } from './first-screen.ts';
import { SearchKey } from './search-key.ts';
import { DeviceRegistration } from './device-registration.ts';

/** Milliseconds after a sign-in until everybody has heard of it. */
const toldOfPerson = 100;

/** Somebody is signed in: since the last start, or just now. */
@Service()
export class SignedInHandler {
  /** Somebody signed in through the modal during this run: they stay where they are. */
  routeFromLoginPage = false;

  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly identity = inject(Identity);
  private readonly navigation = inject(NavController);
  private readonly person = inject(CurrentUser);
  private readonly phone = inject(DeviceRegistration);
  private readonly searchKey = inject(SearchKey);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);

  /** The end of a sign-in through the modal: the person's record is found or made. */
  async complete(checkRecord: () => Promise<void>): Promise<void> {
    await new Promise(resolve => setTimeout(resolve, toldOfPerson));
    try {
      await checkRecord();
    } catch (error) {
      void this.identity.signOut('incomplete'); // without a record nothing would work for them
      throw error;
    }
  }

  async handle(uid: string): Promise<void> {
    this.person.uid = uid;
    if (!this.config.environment.openAlgoliaSearch) void this.searchKey.checkSearchKey();
    await this.store.set('uid', uid);
    // Comes as soon as there is a network, however late that is after the start.
    const user = await this.documents.read<User>(`users/${uid}`, Infinity);
    await (user ? this.welcomeKnown(uid, user) : this.welcomeNewcomer());
    this.bus.publish('wishlist:getWishlist');
  }

  private async welcomeKnown(uid: string, user: User): Promise<void> {
    const { name = '', phoneNo = '', email = '', birthday = new Date().toISOString() } = user;
    Object.assign(this.person, { name, phoneNo, email });
    await this.remember(user);
    if (this.person.uid !== uid) return; // left again already
    this.person.role = user.role;
    this.bus.publish('auth:roleOnAuthState', user.role);
    this.phone.saveMetaData(uid);
    const screen = firstScreenOf(user);
    // The start has opened the tabs already.
    if (!this.routeFromLoginPage && screen !== 'tabs') void this.navigation.navigateRoot(screen);
    if (!name || !phoneNo) void this.shared.openLoginModalForIdentity(uid, name, email, phoneNo, birthday);
    void this.phone.pushFCMToken(uid, user);
  }

  private async remember(user: User): Promise<void> {
    const { priceReqFeature, appAccessOnApproval } = this.config.environment;
    const { store } = this;
    await Promise.all([
      store.set('userName', user.name ?? ''),
      store.set('userPic', user.dP ?? defaultPicture),
      store.set('userRole', user.role ?? 'user'),
      store.set('userDefaultAddress', user.defaultAddress ?? null),
      priceReqFeature && store.set('showPrices', user.showPrices ?? false),
      appAccessOnApproval && store.set('accessByAdmin', user.accessByAdmin ?? false),
      user.subRole && store.set('userSubRole', user.subRole),
    ]);
  }

  /** The record is made just now, by the same sign-in. */
  private async welcomeNewcomer(): Promise<void> {
    this.bus.publish('auth:roleOnAuthState', 'user');
    await this.navigation.navigateRoot('tabs');
  }
}
