import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { serviceBus } from '#app/bus/service-bus';
import type { SignOutReason } from '#app/platform/cloud/identity';
import { ConfigService } from '#app/platform/config/config.service';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { NavController } from '#app/platform/ionic';
import { StartupSnapshot } from '#app/platform/startup-snapshot/startup-snapshot';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '../dialogs/dialogs.ts';
import { LanguageService } from '../language/language.service.ts';
import { CurrentUser } from '../user/current-user.ts';
import { chooseGuestFirstScreen } from './first-screen.ts';
import { DeviceRegistration } from './device-registration.ts';

/** Handles the signed-out state: app start as a guest, sign-out, or a session revoked by the server. */
@Service()
export class SignedOutHandler {
  private readonly bus = serviceBus('auth-service');
  private readonly config = inject(ConfigService);
  private readonly dialogs = inject(Dialogs);
  private readonly firstVisit = inject(FirstVisitLoader);
  private readonly startupSnapshot = inject(StartupSnapshot);
  private readonly labels = inject(LabelService);
  private readonly languages = inject(LanguageService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly currentUser = inject(CurrentUser);
  private readonly device = inject(DeviceRegistration);
  private readonly store = inject(LocalStore);
  private readonly translate = inject(TranslateService);
  /** Sign-out clears the stored language. The app goes on in this one without asking again. */
  private language: string | undefined;

  async handle(reason: SignOutReason | undefined): Promise<void> {
    const wasSignedIn = this.currentUser.uid !== '';
    this.currentUser.clear();
    if (wasSignedIn) this.bus.publish('auth:signedOut');

    this.language = (await this.store.get('appLang')) || this.language;
    // The app may have been closed before the previous user's data was cleared.
    if (wasSignedIn || (await this.store.get('uid'))) await this.clearUserData(reason);
    // Also runs at every guest start, in case the previous user signed out while offline.
    void this.device.dropPushToken();
    if (this.config.environment.priceReqFeature) await this.store.set('showPrices', false);
    if (wasSignedIn) await this.resetNavigation(reason);
    if (!this.language) await this.chooseLanguage();
  }

  /** Stores the cleared language for the user who signs in next, whose next app start would be in the default one. */
  async restoreLanguage(): Promise<void> {
    if (this.language && !(await this.store.get('appLang'))) await this.store.set('appLang', this.language);
  }

  private async clearUserData(reason: SignOutReason | undefined): Promise<void> {
    this.startupSnapshot.clear();
    // A staff search key gives access to more than the next user may see.
    if ((await this.store.get('userRole')) !== 'user') await this.store.remove('searchKey');
    await this.store.keepOnly(
      'storeInfo',
      'searchKey',
      'checkPincode',
      'deliverySettings',
      'pushToken',
      // An invitation is for the customer who was signed in, unless they still have to register.
      ...(reason === 'incomplete' ? (['referrer'] as const) : []),
      'orderedCartItems',
      'unsettledOrders',
    );
  }

  private async resetNavigation(reason: SignOutReason | undefined): Promise<void> {
    this.bus.publish('makeUnreadAdminMsgsZero');
    if (reason === 'incomplete') return; // the sign-in modal is still open and shows the error
    await this.modalPages.closeAll();
    await this.navigation.navigateRoot('tabs');
    if (reason === 'blocked')
      await this.dialogs.presentAlert(this.labels.labels.AUTH_SERVICE.admin_has_blocked_you);
    else this.bus.publish('auth:logoutSuccess');
  }

  private async chooseLanguage(): Promise<void> {
    // On a first visit they are known at once, and a guest who starts on the home page is already choosing.
    const languages =
      this.firstVisit.loaded?.languages ?? (await this.languages.getAddedLanguages().catch(() => []));
    if (this.currentUser.uid) return; // signed in meanwhile
    const { screen, language } = chooseGuestFirstScreen(languages);
    if (language) {
      this.translate.setFallbackLang(language);
      this.translate.use(language);
      await this.labels.intializeSubscriptions();
    }
    if (screen !== 'tabs') await this.navigation.navigateRoot(screen);
  }
}
