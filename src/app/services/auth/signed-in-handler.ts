import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { User } from '#domain/user/user';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Identity } from '#app/platform/cloud/identity';
import { takeTurnsWithOtherTabs } from '#app/platform/cloud/session-store';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { CurrentUser } from '../user/current-user.ts';
import { UserCache } from '../user/user-cache.ts';
import { chooseFirstScreen } from './first-screen.ts';
import { SearchKey } from './search-key.ts';
import { DeviceRegistration } from './device-registration.ts';
import { SignInGate } from './sign-in-gate.ts';

/** Time for the auth state listeners to handle a new sign-in. */
const AUTH_STATE_DELAY_MS = 100;

/** Doubled after each attempt to read the user's record. */
const FIRST_RETRY_DELAY_MS = 1000;
const MAX_RETRY_DELAY_MS = 60_000;

/** Sets up the app for a signed-in user, after a restored session or a new sign-in. */
@Service()
export class SignedInHandler {
  /** True after a sign-in through the modal in this app run. The user then stays on the current page. */
  routeFromLoginPage = false;

  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly identity = inject(Identity);
  private readonly navigation = inject(NavController);
  private readonly currentUser = inject(CurrentUser);
  private readonly device = inject(DeviceRegistration);
  private readonly labels = inject(LabelService);
  private readonly searchKey = inject(SearchKey);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  private readonly userCache = inject(UserCache);

  /** Completes a sign-in from the modal by finding or creating the user document. */
  complete(ensureUserDocument: () => Promise<void>): Promise<void> {
    return takeTurnsWithOtherTabs(async () => {
      await new Promise(resolve => setTimeout(resolve, AUTH_STATE_DELAY_MS));
      try {
        await ensureUserDocument();
      } catch (error) {
        void this.identity.signOut('incomplete'); // the app is unusable without a user document
        throw error;
      }
    });
  }

  async handle(uid: string): Promise<void> {
    this.currentUser.uid = uid;
    if (!this.config.environment.openAlgoliaSearch) void this.searchKey.checkSearchKey();
    await this.store.set('uid', uid);
    let user = await this.readUser(uid);
    if (!user && !this.routeFromLoginPage) {
      // Another tab may be about to store the document of a new user.
      await takeTurnsWithOtherTabs(async () => undefined);
      user = await this.readUser(uid);
    }
    await (user ? this.handleExistingUser(uid, user) : this.handleNewUser());
    this.bus.publish('wishlist:getWishlist');
  }

  /** Tries until the server answers: without the user's role, the app would be neither that of a guest nor of a customer. */
  private async readUser(uid: string): Promise<User | undefined> {
    for (let delayMs = FIRST_RETRY_DELAY_MS; ; delayMs = Math.min(2 * delayMs, MAX_RETRY_DELAY_MS))
      try {
        // No timeout: after an offline start, this resolves when the network returns.
        return await this.documents.read(`users/${uid}`, Infinity);
      } catch (error) {
        if (error instanceof ApiError && error.code === 'denied') throw error; // the session has ended
        await new Promise(resolve => setTimeout(resolve, delayMs));
        if (this.currentUser.uid !== uid) throw error; // signed out in the meantime
      }
  }

  private async handleExistingUser(uid: string, user: User): Promise<void> {
    const { name = '', phoneNo = '', email = '', birthday = '' } = user;
    Object.assign(this.currentUser, { name, phoneNo, email });
    await this.userCache.save(user);
    if (this.currentUser.uid !== uid) return; // signed out in the meantime
    this.currentUser.role = user.role;
    this.bus.publish('auth:roleOnAuthState', user.role);
    // Every page needs the approval, and the app can start on any. The labels may still be loading.
    void this.labels.intializeSubscriptions().then(() => this.signInGate.checkForAppAccesss());
    this.device.saveMetaData(uid);
    const screen = chooseFirstScreen(user);
    // The tabs were already opened at app start.
    if (!this.routeFromLoginPage && screen !== 'tabs') void this.navigation.navigateRoot(screen);
    if (!name || !phoneNo)
      void this.signInGate.openLoginModalForIdentity(uid, name, email, phoneNo, birthday);
    void this.device.pushFCMToken(uid, user);
  }

  /**
   * The user document does not exist yet. A sign-in in progress is about to create it. After a start, no sign-in is in progress:
   * the app was closed during the last one, so the user has to sign in again. The page that the app started on may need a user.
   */
  private async handleNewUser(): Promise<void> {
    if (this.routeFromLoginPage) {
      this.currentUser.role = 'user';
      this.bus.publish('auth:roleOnAuthState', 'user');
      await this.navigation.navigateRoot('tabs');
    } else await Promise.all([this.identity.signOut('incomplete'), this.navigation.navigateRoot('tabs')]);
  }
}
