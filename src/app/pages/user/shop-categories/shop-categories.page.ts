import { CurrencyPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { WidgetsComponent } from '#app/components/widgets/widgets.component';
import { ConfigService } from '#app/platform/config/config.service';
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
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { firstScreenOfGuest } from '#app/services/auth/first-screen';
import { CartService } from '#app/services/cart/cart.service';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { LanguageService } from '#app/services/language/language.service';
import { PromoPopupService } from '#app/services/promo-popup/promo-popup.service';
import { SharedProducts } from '#app/services/shared/shared-products';
import { SharedService } from '#app/services/shared/shared.service';
import { VendorService } from '#app/services/vendor/vendor.service';
import type { ResolvedPage, ResolvedSection } from '#domain/page/resolved-section';
import { HomeContent } from '#app/services/widgets/home-content';
import { DeliveryRegion } from './delivery-region.ts';
import { StaffAccess } from './staff-access.ts';

/** Milliseconds after which the phone knows whether somebody may use the shop. */
const accessSettled = 2000;

/** Milliseconds after which the indicator goes, whatever becomes of the request. */
const longestRequest = 10_000;

/** The shop's front page, and the first screen of everybody. */
@Component({
  selector: 'app-shop-categories',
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
    SearchButtonComponent,
    TranslatePipe,
    WidgetsComponent,
  ],
  providers: [DeliveryRegion, StaffAccess],
  templateUrl: './shop-categories.page.html',
  styleUrl: './shop-categories.page.css',
})
export default class ShopCategoriesPage {
  protected readonly cart = inject(CartService);
  protected readonly delivery = inject(DeliveryRegion);
  protected readonly products = inject(SharedProducts);
  protected readonly vendors = inject(VendorService);
  protected readonly notice = signal<string | undefined>('');
  /** Undefined until the phone has remembered them, or the shop has answered. */
  protected readonly sections = signal<readonly ResolvedSection[] | undefined>(undefined, { equal: isSame });

  private readonly adminSettings = inject(AdminSettingsService);
  private readonly app = inject(NativeApp);
  private readonly bus = screenBus('shop-categories-page');
  private readonly config = inject(ConfigService);
  private readonly frontPage = inject(HomeContent);
  private readonly labels = inject(LabelService);
  private readonly languages = inject(LanguageService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly promotions = inject(PromoPopupService);
  private readonly shared = inject(SharedService);
  private readonly store = inject(LocalStore);
  private readonly translate = inject(TranslateService);

  constructor() {
    inject(StaffAccess);
    this.bus.on('auth:logoutSuccess', () => this.sayGoodbye());
    this.bus.on('price-req:sendPriceRequestSuccess', message => this.shared.presentResult(message));
    this.bus.onFailure('price-req:sendPriceRequest', () => this.shared.presentFailure());
    this.delivery.onChange = () => this.showAnew();
    void this.delivery.remember();
    void this.vendors.getMultiVendorSettings();
    void inject(DeliverySettingsService).deliverySettingsDataInStorage();
    void this.showNotice();
    void this.showSections();
  }

  ionViewWillEnter(): void {
    this.delivery.listen();
    void this.products.lookAgain();
    void this.welcome();
    if (this.config.environment.appAccessOnApproval)
      setTimeout(() => this.shared.checkForAppAccesss(), accessSettled);
  }

  protected async openCart(): Promise<void> {
    if (await this.shared.checkCartAvailability()) await this.navigation.navigateForward('user-cart');
  }

  protected async requestPrices(): Promise<void> {
    const uid = await this.store.get('uid');
    if (!uid) return this.shared.openLoginModal();
    await this.shared.presentLoading(
      longestRequest,
      this.labels.labels.SHOP_CATEGORIES.sending_price_request,
    );
    this.bus.publish('price-req:sendPriceRequest', uid);
  }

  protected async showAnew(): Promise<void> {
    this.sections.set(undefined);
    await this.showAnswer(this.frontPage.read());
  }

  /** At once as the phone remembers them, so that nobody waits and nothing jumps when the shop answers. */
  private async showSections(): Promise<void> {
    const asking = this.frontPage.read();
    this.sections.set(await this.store.get('homePage'));
    await this.showAnswer(asking);
  }

  /** Without one, what is there stays. */
  private async showAnswer(asking: Promise<ResolvedPage | undefined>): Promise<void> {
    const page = await asking;
    this.sections.update(shown => page?.sections ?? shown ?? []);
    if (page) await this.store.set('homePage', page.sections);
  }

  private async showNotice(): Promise<void> {
    const asking = this.adminSettings.getStoreInfo();
    this.notice.set((await this.store.get('storeInfo'))?.notificationMessage);
    const storeInfo = await asking;
    if (storeInfo) this.notice.set(storeInfo.notificationMessage);
  }

  /** What the shop has to say comes one after the other. */
  private async welcome(): Promise<void> {
    if (await this.store.get('newUpdateAvailable')) return this.askToUpdate();
    await this.openPromoPopup();
    await this.delivery.check();
  }

  /** Once in a run of the app. Done when it is closed again. */
  private async openPromoPopup(): Promise<void> {
    if (this.shared.isPromoPopupViewed || (await this.choosesLanguageFirst())) return;
    const popup = await this.promotions.getPopupData();
    if (!popup?.active || !(popup.banner?.url || popup.banner?.mob) || this.shared.isPromoPopupViewed) return;
    this.shared.isPromoPopupViewed = true;
    await this.modalPages.ask('promo-popup', {
      cssClass: ['promo-popup', 'auto-height'],
      componentProps: { popup },
    });
  }

  /** The screen for that is about to take the place of this one, which comes back afterwards. */
  private async choosesLanguageFirst(): Promise<boolean> {
    if ((await this.store.get('uid')) || (await this.store.get('appLang'))) return false;
    const offered = await this.languages.getAddedLanguages().catch(() => []);
    return firstScreenOfGuest(offered).screen !== 'tabs';
  }

  private async askToUpdate(): Promise<void> {
    const { app_update_alert_header, app_update_alert_msg, app_update_alert_btn_text } =
      this.labels.labels.SHOP_CATEGORIES;
    const openStore = () => {
      void this.store.get('appPackageName').then((name = '') => this.app.openStorePage(name));
      return false; // somebody may come back without the update
    };
    await this.shared.presentDialog({
      header: app_update_alert_header,
      message: app_update_alert_msg,
      buttons: [{ text: app_update_alert_btn_text, handler: openStore }],
    });
  }

  private async sayGoodbye(): Promise<void> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const { role } = await this.shared.presentDialog({
      message: this.translate.instant('SHOP_CATEGORIES.logged_out'),
      buttons: [{ text: SHOP_CATEGORIES.login_again, role: 'sign-in' }, SHARED.ok],
    });
    if (role === 'sign-in') await this.shared.openLoginModal();
  }
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
