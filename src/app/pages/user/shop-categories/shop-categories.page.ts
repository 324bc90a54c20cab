import { Component, computed, inject, signal } from '@angular/core';
import {
  IonButton,
  IonButtons,
  IonContent,
  IonHeader,
  IonMenuButton,
  IonTitle,
  IonToolbar,
} from '@ionic/angular';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Role } from '#domain/user/role';
import { screenBus } from '../../../bus/screen-bus.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { Store } from '../../../platform/store/store.ts';
import { AdminSettingsService } from '../../../services/admin-settings/admin-settings.service.ts';
import { DeliverySettingsService } from '../../../services/delivery-settings/delivery-settings.service.ts';
import { ManagerAccess } from '../../../services/shared/manager-access.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import { VendorService } from '../../../services/vendor/vendor.service.ts';
import { ShoppingBagComponent } from './shopping-bag.component.ts';

/** Milliseconds until the person's id is stored for certain. */
const roleSettled = 500;

/** The shop's front page, and the first screen of everybody. */
@Component({
  selector: 'app-shop-categories',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    ShoppingBagComponent,
    TranslatePipe,
  ],
  templateUrl: './shop-categories.page.html',
  styleUrl: './shop-categories.page.css',
})
export default class ShopCategoriesPage {
  protected readonly storeInfo = signal<StoreSettings | undefined>(undefined);
  protected readonly introduction = computed(() =>
    this.storeInfo()?.allowStoreInfo ? this.storeInfo()?.storeInfo : undefined,
  );
  /** Before the shop has answered, nobody knows whether there is nothing to show. */
  protected readonly hasAsked = signal(false);
  protected readonly isGuest = signal(false);

  private readonly adminSettings = inject(AdminSettingsService);
  private readonly bus = screenBus('shop-categories-page');
  private readonly labels = inject(LabelService);
  private readonly managers = inject(ManagerAccess);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);
  private readonly translate = inject(TranslateService);
  private readonly vendors = inject(VendorService);

  constructor() {
    this.bus.on('auth:roleOnAuthState', () => this.isGuest.set(false));
    this.bus.on('auth:roleOnAuthState', role => this.stopWithoutAccess(role));
    this.bus.on('auth:logoutSuccess', () => this.sayGoodbye());
    void inject(DeliverySettingsService).deliverySettingsDataInStorage();
    void this.introduceShop();
  }

  async ionViewWillEnter(): Promise<void> {
    this.isGuest.set(!(await this.store.get('uid')));
  }

  protected signIn(): void {
    void this.shared.openLoginModal();
  }

  /** At once as the phone remembers it, so that nothing jumps when the answer comes. */
  private async introduceShop(): Promise<void> {
    this.storeInfo.set(await this.store.get('storeInfo'));
    const storeInfo = await this.adminSettings.getStoreInfo();
    if (storeInfo) this.storeInfo.set(storeInfo);
    this.hasAsked.set(true);
  }

  /** The shop's owner can switch managers and vendors off. */
  private async stopWithoutAccess(role: Role): Promise<void> {
    if (role !== 'manager' && role !== 'vendor') return;
    await new Promise(resolve => setTimeout(resolve, roleSettled));
    const why = await (role === 'manager' ? this.whyNotManager() : this.whyNotVendor());
    if (why) await this.shared.exitAppAlert(why);
  }

  private async whyNotManager(): Promise<string | undefined> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const manager = await this.managers.getManagerData();
    if (!manager.status) return SHARED.some_issue_msg;
    return manager.active ? undefined : SHOP_CATEGORIES.manager_not_allowed;
  }

  private async whyNotVendor(): Promise<string | undefined> {
    const vendor = await this.vendors.getVendorData();
    return !vendor || vendor.active ? undefined : this.labels.labels.SHOP_CATEGORIES.manager_not_allowed;
  }

  private async sayGoodbye(): Promise<void> {
    const { SHARED, SHOP_CATEGORIES } = this.labels.labels;
    const { role } = await this.shared.ask({
      message: this.translate.instant('SHOP_CATEGORIES.logged_out'),
      buttons: [{ text: SHOP_CATEGORIES.login_again, role: 'sign-in' }, SHARED.ok],
    });
    if (role === 'sign-in') await this.shared.openLoginModal();
  }
}
