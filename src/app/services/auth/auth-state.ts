import { inject, Service } from '@angular/core';
import { NavController } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { defaultPicture, type User } from '#domain/user/user';
import { serviceBus } from '../../bus/service-bus.ts';
import type { SessionEnd } from '../../platform/cloud/connection.ts';
import { Documents } from '../../platform/cloud/documents.ts';
import { Identity, type SignedInUser } from '../../platform/cloud/identity.ts';
import { ConfigService } from '../../platform/config/config.service.ts';
import { LabelService } from '../../platform/labels/label.service.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';
import { ModalPages } from '../../platform/navigation/modal-pages.ts';
import { Store } from '../../platform/store/store.ts';
import { LanguageService } from '../language/language.service.ts';
import { SharedLinks } from '../shared/shared-links.ts';
import { SharedService } from '../shared/shared.service.ts';
import { SignedInPerson } from '../user/signed-in-person.ts';
import { type FirstScreen, firstScreenOf, firstScreenOfGuest } from './first-screen.ts';
import { SearchKey } from './search-key.ts';
import { ThisPhone } from './this-phone.ts';

/** Milliseconds after a sign-in until everybody has heard of it. */
const toldOfPerson = 100;

/** What the app does when it learns who uses it: at every start, sign-in and sign-out. */
@Service()
export class AuthState {
  /** Somebody signed in through the modal during this run: they stay where they are. */
  routeFromLoginPage = false;
  /** Whoever signs out goes on in the language that they had, until the app is closed. */
  private language: string | undefined;

  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly identity = inject(Identity);
  private readonly labels = inject(LabelService);
  private readonly languages = inject(LanguageService);
  private readonly links = inject(SharedLinks);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly person = inject(SignedInPerson);
  private readonly phone = inject(ThisPhone);
  private readonly searchKey = inject(SearchKey);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);
  private readonly translate = inject(TranslateService);

  follow(): void {
    this.identity.states((user, endedByShop) => {
      this.bus.publish('version-compare:versionCompare');
      const handled = user ? this.signedIn(user) : this.signedOut(endedByShop);
      handled.catch((error: unknown) => this.errors.log(error, 'auth-service:authState'));
    });
  }

  /** The end of a sign-in through the modal: the person's record is found or made. */
  async complete(checkRecord: () => Promise<void>): Promise<void> {
    await new Promise(resolve => setTimeout(resolve, toldOfPerson));
    try {
      await checkRecord();
    } catch (error) {
      await this.identity.signOut(); // without a record nothing would work for them
      throw error;
    }
  }

  private async signedIn({ uid }: SignedInUser): Promise<void> {
    this.person.uid = uid;
    const { openAlgoliaSearch } = this.config.environment;
    if (!openAlgoliaSearch) void this.searchKey.checkSearchKey();
    await this.store.set('uid', uid);
    const user = await this.recordOf(uid);
    if (this.person.uid !== uid) return; // left again before the network answered
    if (user) await this.welcome(uid, user);
    else await this.welcomeNewcomer();
    this.bus.publish('wishlist:getWishlist');
    this.goOn();
  }

  /** Comes as soon as there is a network, however late that is after the start. */
  private recordOf(uid: string): Promise<User | undefined> {
    return new Promise((found, failed) => {
      const record = this.documents.liveOne<User>(
        `users/${uid}`,
        user => {
          record.stop();
          found(user);
        },
        failed,
      );
    });
  }

  private async welcome(uid: string, user: User): Promise<void> {
    const { name = '', phoneNo = '', email = '', birthday = new Date().toISOString() } = user;
    Object.assign(this.person, { name, phoneNo, email });
    await this.remember(user);
    this.bus.publish('auth:roleOnAuthState', user.role);
    this.phone.saveMetaData(uid);
    const screen = firstScreenOf(user);
    if (!this.routeFromLoginPage && screen !== 'tabs') await this.open(screen);
    if (!name || !phoneNo) void this.shared.openLoginModalForIdentity(uid, name, email, phoneNo, birthday);
    void this.phone.pushFCMToken(uid, user);
  }

  private async remember(user: User): Promise<void> {
    const { priceReqFeature, appAccessOnApproval } = this.config.environment;
    const { store } = this;
    await Promise.all([
      store.set('userName', user.name ?? ''),
      store.set('userPic', user.dP ?? defaultPicture),
      store.set('userRole', user.role),
      store.set('userDefaultAddress', user.defaultAddress ?? null),
      priceReqFeature && store.set('showPrices', user.showPrices ?? false),
      appAccessOnApproval && store.set('accessByAdmin', user.accessByAdmin ?? false),
      user.subRole && store.set('userSubRole', user.subRole),
    ]);
  }

  /** The record is made just now, by the same sign-in. */
  private async welcomeNewcomer(): Promise<void> {
    await this.open('tabs');
    this.bus.publish('auth:roleOnAuthState', 'user');
  }

  private async signedOut(endedByShop: SessionEnd | undefined): Promise<void> {
    const hasLeft = this.person.uid !== '';
    this.person.forget();
    if (hasLeft) this.bus.publish('auth:signedOut');

    this.language ||= await this.store.get('appLang');
    // The phone may have been switched off before it had forgotten the last person.
    if (hasLeft || (await this.store.get('uid'))) await this.forgetPerson();
    if (this.config.environment.priceReqFeature) await this.store.set('showPrices', false);
    if (hasLeft) await this.sayGoodbye(endedByShop);
    if (!this.language) await this.chooseLanguage();
    this.goOn();
  }

  /** Only what belongs to the shop and the place stays. */
  private async forgetPerson(): Promise<void> {
    await this.store.keepOnly('storeInfo', 'searchKey', 'checkPincode', 'deliverySettings');
  }

  private async sayGoodbye(endedByShop: SessionEnd | undefined): Promise<void> {
    this.bus.publish('makeUnreadAdminMsgsZero');
    await this.open('tabs');
    if (endedByShop !== 'blocked') return this.bus.publish('auth:logoutSuccess');
    await this.modalPages.closeAll();
    await this.shared.presentAlert(this.labels.labels.AUTH_SERVICE.admin_has_blocked_you);
  }

  private async chooseLanguage(): Promise<void> {
    const offered = await this.languages.getAddedLanguages().catch(() => []);
    if (this.person.uid) return; // signed in meanwhile
    const { screen, language } = firstScreenOfGuest(offered);
    if (language) {
      this.translate.setFallbackLang(language);
      this.translate.use(language);
      await this.labels.intializeSubscriptions();
    }
    if (screen !== 'tabs') await this.open(screen);
  }

  /** In place of all others, so that no screen of the last person stays behind. */
  private open(screen: FirstScreen): Promise<unknown> {
    return this.errors.guard('auth-service:authState', () => this.navigation.navigateRoot(screen));
  }

  private goOn(): void {
    this.links.handleProductSharing();
    this.bus.publish('admin-settings:getStoreInfo');
    if (this.config.environment.openAlgoliaSearch) void this.searchKey.checkSearchKey();
  }
}
