import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { serviceBus } from '#app/bus/service-bus';
import type { SignOutReason } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { StartupSnapshot } from '#app/platform/startup-snapshot/startup-snapshot';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { LanguageService } from '../language/language.service.ts';
import { SharedService } from '../shared/shared.service.ts';
import { CurrentUser } from '../user/current-user.ts';
import { firstScreenOfGuest } from './first-screen.ts';
import { DeviceRegistration } from './device-registration.ts';

/** Nobody is signed in: at a guest's start, after a sign-out, and when the shop has ended the session. */
@Service()
export class SignedOutHandler {
  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly firstLook = inject(StartupSnapshot);
  private readonly labels = inject(LabelService);
  private readonly languages = inject(LanguageService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly person = inject(CurrentUser);
  private readonly phone = inject(DeviceRegistration);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private readonly translate = inject(TranslateService);
  /** Forgotten with the rest, but whoever has just left is not asked for it again during this run. */
  private hasLanguage = false;

  async showSignOutReason(why: SignOutReason | undefined): Promise<void> {
    const hasLeft = this.person.uid !== '';
    this.person.forget();
    if (hasLeft) this.bus.publish('auth:signedOut');

    this.hasLanguage ||= !!(await this.store.get('appLang'));
    // The phone may have been switched off before it had forgotten the last person.
    if (hasLeft || (await this.store.get('uid'))) await this.forget();
    // At every guest's start too, should the last person have left without a network.
    void this.phone.dropPushToken();
    if (this.config.environment.priceReqFeature) await this.store.set('showPrices', false);
    if (hasLeft) await this.leaveScreens(why);
    if (!this.hasLanguage) await this.chooseLanguage();
  }

  private async forget(): Promise<void> {
    this.firstLook.clear();
    // Staff find more with theirs than the next person may see.
    if ((await this.store.get('userRole')) !== 'user') await this.store.remove('searchKey');
    await this.store.keepOnly('storeInfo', 'searchKey', 'checkPincode', 'deliverySettings', 'pushToken');
  }

  private async leaveScreens(why: SignOutReason | undefined): Promise<void> {
    this.bus.publish('makeUnreadAdminMsgsZero');
    if (why === 'incomplete') return; // the sign-in is still open, and tells it there
    await this.modalPages.closeAll();
    await this.navigation.navigateRoot('tabs');
    if (why === 'blocked')
      await this.shared.presentAlert(this.labels.labels.AUTH_SERVICE.admin_has_blocked_you);
    else this.bus.publish('auth:logoutSuccess');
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
    if (screen !== 'tabs') await this.navigation.navigateRoot(screen);
  }
}
