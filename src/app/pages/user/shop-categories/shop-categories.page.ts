import { Component, inject, signal } from '@angular/core';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ShopLogoComponent } from '#app/components/ui/shop-logo/shop-logo.component';
import { preloadFirstImages } from '#app/components/widgets/first-sections';
import { WidgetsComponent } from '#app/components/widgets/widgets.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { NativeApp } from '#app/platform/device/native-app';
import {
  IonBadge,
  IonButton,
  IonButtons,
  IonContent,
  IonFooter,
  IonHeader,
  IonIcon,
  IonMenuButton,
  IonSkeletonText,
  IonTitle,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { hasSameJson } from '#app/platform/signals/has-same-json';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { chooseGuestFirstScreen } from '#app/services/auth/first-screen';
import { SignInGate } from '#app/services/auth/sign-in-gate';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { CartService } from '#app/services/cart/cart.service';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { LanguageService } from '#app/services/language/language.service';
import { RegionChoice } from '#app/services/multi-region/region-choice';
import { PromoPopupService } from '#app/services/promo-popup/promo-popup.service';
import { SharedProducts } from '#app/services/shared/shared-products';
import { VendorService } from '#app/services/vendor/vendor.service';
import { keepShownSections, type ResolvedPage, type ResolvedSection } from '#domain/page/resolved-section';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { HomeContent } from '#app/services/widgets/home-content';
import { DeliveryRegion } from './delivery-region.ts';
import { StaffLockout } from './staff-lockout.ts';

/** Time for the client to learn whether the user is approved to use the app. */
const ACCESS_CHECK_DELAY_MS = 2000;

/** Older content is loaded again when the page is entered or the app resumes, because prices and stock change. */
const MAX_CONTENT_AGE_MS = 3 * 60_000;

/** The shop's home page, which is the first screen for every role. */
@Component({
  selector: 'app-shop-categories',
  host: { class: 'wide-page', '(document:visibilitychange)': 'refreshIfStale()' },
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    IonBadge,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    RichLabelComponent,
    SearchButtonComponent,
    ShopLogoComponent,
    TranslatePipe,
    WidgetsComponent,
  ],
  providers: [DeliveryRegion, StaffLockout],
  templateUrl: './shop-categories.page.html',
  styleUrl: './shop-categories.page.css',
})
export default class ShopCategoriesPage {
  protected readonly cart = inject(CartService);
  protected readonly connectivity = inject(Connectivity);
  protected readonly choice = inject(RegionChoice);
  protected readonly pricing = inject(CartPricing);
  protected readonly products = inject(SharedProducts);
  protected readonly vendors = inject(VendorService);
  protected readonly announcement = signal<string | undefined>('');
  /** Undefined until the sections are read from the cache or the server responds. */
  protected readonly sections = signal<readonly ResolvedSection[] | undefined>(undefined, {
    equal: hasSameJson,
  });
  protected readonly hasFailed = signal(false);

  private readonly adminSettings = inject(AdminSettingsService);
  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('shop-categories-page');
  private readonly config = inject(ConfigService);
  private readonly delivery = inject(DeliveryRegion);
  private readonly dialogs = inject(Dialogs);
  private readonly homeContent = inject(HomeContent);
  private readonly labels = inject(LabelService);
  private readonly languages = inject(LanguageService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly promotions = inject(PromoPopupService);
  private readonly signInGate = inject(SignInGate);
  private readonly store = inject(LocalStore);
  /** The latest request for the sections: when it was sent, and for which user. */
  private lastLoad = { at: Date.now(), uid: this.store.get('uid') };

  constructor() {
    inject(StaffLockout);
    this.bus.on('auth:logoutSuccess', () => this.showSignedOutDialog());
    this.bus.on('multi-region:regionChanged', () => this.reloadSections());
    this.connectivity.onReconnect(() => {
      void this.loadAnnouncement();
      if (!this.sections()?.length) void this.reloadSections();
    });
    this.connectivity.retryFailed(this.hasFailed, () => this.refreshIfStale());
    // The server leaves personal deals and retailer prices out of a guest's products.
    this.bus.on('auth:roleOnAuthState', async () => {
      if ((await this.lastLoad.uid) !== (await this.store.get('uid')))
        await this.applyResponse(this.homeContent.read());
    });
    void this.choice.restoreFromStorage();
    void this.vendors.getMultiVendorSettings();
    void inject(DeliverySettingsService).deliverySettingsDataInStorage();
    void this.loadAnnouncement();
    void this.loadSections();
    preloadFirstImages(inject(FirstVisitLoader).loaded?.homePage.sections ?? []);
  }

  ionViewWillEnter(): void {
    this.delivery.subscribe();
    this.refreshIfStale();
    void this.products.refreshPricingContext();
    void this.showEntryDialogs();
    if (this.config.environment.appAccessOnApproval)
      setTimeout(() => void this.signInGate.checkForAppAccesss(), ACCESS_CHECK_DELAY_MS);
  }

  protected refreshIfStale(): void {
    if (!document.hidden && Date.now() - this.lastLoad.at > MAX_CONTENT_AGE_MS)
      void this.applyResponse(this.homeContent.read());
  }

  protected async openCart(): Promise<void> {
    if (await this.signInGate.checkCartAvailability()) await this.navigation.navigateForward('user-cart');
  }

  protected async requestPrices(): Promise<void> {
    if (!(await this.signInGate.signIn())) return;
    await this.products.refreshPricingContext();
    if (this.products.showsPrices()) return; // the account that a guest has signed in to sees them already
    await this.dialogs.presentLoading(0, this.labels.labels.SHOP_CATEGORIES.sending_price_request);
    const uid = (await this.store.get('uid'))!;
    const { succeeded, result: message, error } = await this.bus.request('price-req:sendPriceRequest', uid);
    await (succeeded ? this.dialogs.presentResult(message) : this.dialogs.presentFailure(error));
  }

  protected async reloadSections(): Promise<void> {
    this.sections.set(undefined);
    await this.applyResponse(this.homeContent.read());
  }

  /** Shows the cached sections at once, so that there is no wait and no layout shift when the server responds. */
  private async loadSections(): Promise<void> {
    const request = this.homeContent.read();
    this.sections.set(await this.store.get('homePage'));
    await this.applyResponse(request);
  }

  /** Shows and caches the loaded page. What could not be loaded stays as it is, unless another user has seen it. */
  private async applyResponse(request: Promise<ResolvedPage | undefined>): Promise<void> {
    const lastUid = this.lastLoad.uid;
    const load = (this.lastLoad = { at: Date.now(), uid: this.store.get('uid') });
    const [page, before, uid] = await Promise.all([request, lastUid, load.uid]);
    if (load !== this.lastLoad) return;
    const isOtherUser = before !== undefined && before !== uid;
    const { sections, hasFailed } = keepShownSections(page?.sections, isOtherUser ? [] : this.sections());
    if (hasFailed || !sections.length) load.at = 0; // try again on the next entry
    this.hasFailed.set(hasFailed);
    this.sections.set(sections);
    if (sections.length || !hasFailed) await this.store.set('homePage', sections);
  }

  private async loadAnnouncement(): Promise<void> {
    const request = this.adminSettings.getStoreInfo();
    this.announcement.set((await this.store.get('storeInfo'))?.notificationMessage);
    const storeInfo = await request;
    if (storeInfo) this.announcement.set(storeInfo.notificationMessage);
  }

  /** Shows the dialogs one after another, so that they never overlap. */
  private async showEntryDialogs(): Promise<void> {
    if (await this.store.get('newUpdateAvailable')) return this.showUpdateDialog();
    await this.openPromoPopup();
    await this.delivery.check();
  }

  /** Shows the popup once per app launch. Resolves when it is closed. */
  private async openPromoPopup(): Promise<void> {
    if (this.promotions.isPromoPopupViewed || (await this.needsLanguageSelection())) return;
    const popup = await this.promotions.getPopupData();
    if (!popup?.active || !(popup.banner?.url || popup.banner?.mob) || this.promotions.isPromoPopupViewed)
      return;
    if (this.signInGate.isSignInOpen) return; // the popup would cover the sign-in
    this.promotions.isPromoPopupViewed = true;
    await this.modalPages.open('promo-popup', {
      cssClass: ['promo-popup', 'auto-height'],
      componentProps: { popup },
    });
  }

  /** Whether the language screen is about to replace this page, which opens again afterwards. */
  private async needsLanguageSelection(): Promise<boolean> {
    if ((await this.store.get('uid')) || (await this.store.get('appLang'))) return false;
    const offered = await this.languages.getAddedLanguages().catch(() => []);
    return chooseGuestFirstScreen(offered).screen !== 'tabs';
  }

  private async showUpdateDialog(): Promise<void> {
    const { app_update_alert_header, app_update_alert_msg, app_update_alert_btn_text } =
      this.labels.labels.SHOP_CATEGORIES;
    const update = () => {
      void this.store.get('appPackageName').then((name = '') => this.app.update(name));
      return false; // leaves the dialog open, because the user may come back without updating
    };
    await this.dialogs.presentDialog({
      header: app_update_alert_header,
      message: app_update_alert_msg,
      buttons: [{ text: app_update_alert_btn_text, handler: update }],
    });
  }

  private async showSignedOutDialog(): Promise<void> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const { role } = await this.dialogs.presentDialog({
      tone: 'success',
      message: this.labels.get('SHOP_CATEGORIES.logged_out'),
      buttons: [{ text: SHOP_CATEGORIES.login_again, role: 'sign-in' }, SHARED.ok],
    });
    if (role === 'sign-in') await this.signInGate.openLoginModal();
  }
}
