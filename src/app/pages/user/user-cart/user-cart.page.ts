import { Component, computed, inject, signal } from '@angular/core';
import type { CartItem } from '#domain/cart/cart-item';
import { cartPrice } from '#domain/cart/cart-price';
import {
  checkoutIssue,
  quotationIssue,
  type CheckoutIssue,
  type OrderLimits,
} from '#domain/cart/checkout-issue';
import { findRegionIssue } from '#domain/order/order-issue';
import { parseAmountSetting } from '#domain/pricing/delivery-charge';
import { withDefaults, type Settings } from '#domain/settings/read-settings';
import { acceptsOrders } from '#domain/settings/shop-offer';
import type { StoreSettings } from '#domain/settings/store-settings';
import { activePageBus } from '#app/bus/screen-bus';
import { CartChangeNoteComponent } from '#app/components/cart/cart-change-note.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { Connectivity } from '#app/platform/cloud/connectivity';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonLabel,
  IonSpinner,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonCard, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationStateReader } from '#app/platform/navigation/navigation-state';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { CartService } from '#app/services/cart/cart.service';
import { CheckoutLauncher } from '#app/services/cart/checkout-launcher';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { RegionSupply } from '#app/services/multi-region/region-supply';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import { rejectionMessage } from '#app/services/order/rejection-message';
import { VendorService } from '#app/services/vendor/vendor.service';
import { CartLineComponent } from './cart-line.component.ts';

type View = 'cart' | 'quotation';
const getView = ({ orderType }: CartItem): View => (orderType === 'quotation' ? 'quotation' : 'cart');

@Component({
  selector: 'app-user-cart',
  imports: [
    CartChangeNoteComponent,
    CartLineComponent,
    CurrencyPipe,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToolbar,
    LoadingStateComponent,
    OfflineNoteComponent,
    PageHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './user-cart.page.html',
  styleUrl: './user-cart.page.css',
})
export default class UserCartPage {
  protected readonly cart = inject(CartService);
  protected readonly connectivity = inject(Connectivity);
  protected readonly views = computed(() =>
    (['quotation', 'cart'] as const).filter(view =>
      this.cart.products()?.some(line => getView(line) === view),
    ),
  );
  /** The tab that the user or the previous page has chosen, also before the cart has loaded. */
  protected readonly chosenView = signal<View | undefined>(undefined);
  /** The selected tab. Quotation items are shown first, until another tab is chosen. */
  protected readonly view = computed(
    () => this.views().find(view => view === this.chosenView()) ?? this.views()[0] ?? 'cart',
  );
  protected readonly lines = computed(
    () => this.cart.products()?.filter(line => getView(line) === this.view()) ?? [],
  );
  protected readonly total = computed(() => cartPrice(this.lines()));
  private readonly payment = serverValue<Partial<Settings<'payment/info'>>>();
  private readonly storeInfo = serverValue<StoreSettings>();
  /** Undefined until the shop's settings are known. */
  private readonly limits = computed((): Omit<OrderLimits, 'exclusiveVendors'> | undefined => {
    const [payment, store] = [this.payment(), this.storeInfo()];
    return (
      payment &&
      store && {
        isClosed: !acceptsOrders(store),
        minOrderAmount: parseAmountSetting(payment.minOrderAmount) ?? 0,
        maxOrderAmount: parseAmountSetting(payment.maxOrderAmount) ?? 0,
      }
    );
  });
  private readonly isComparing = signal(false);
  /** Whether it is still unknown if the lines can be ordered. No limits apply to a request for quotation. */
  protected readonly isChecking = computed(
    () => this.isComparing() || (this.view() === 'cart' && !this.limits()),
  );
  protected readonly isCartUpdated = signal(false);
  /** The ids of the products that cannot be delivered to the customer's address. */
  protected readonly notInRegion = signal<readonly string[]>([]);
  protected readonly regionIssue = computed(() => findRegionIssue(this.lines(), this.notInRegion()));

  private readonly bus = activePageBus('user-cart-page');
  private readonly checkout = inject(CheckoutLauncher);
  private readonly choices = inject(CheckoutChoices);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);
  private readonly navigation = inject(NavController);
  private readonly pricing = inject(CartPricing);
  private readonly refresh = inject(CartRefresh);
  private readonly regions = inject(RegionSupply);
  private readonly store = inject(LocalStore);
  private readonly vendors = inject(VendorService);
  private readonly readState = navigationStateReader<'user-cart'>();

  constructor() {
    this.connectivity.onReconnect(() => this.load());
  }

  ionViewWillEnter(): void {
    const view = this.readState()?.view;
    if (view) this.chosenView.set(view);
    this.bus.on('admin-settings:publishPaymentInfoData', info => this.payment.set(info));
    // The order summary reads the limits again, and the server checks every order.
    this.bus.onFailure('admin-settings:getPaymentInfoData', () => this.payment.update(info => info ?? {}));
    this.bus.on('admin-settings:storeInfo', store => this.storeInfo.set(store));
    this.bus.onFailure('admin-settings:getSubscribedStoreInfo', () =>
      this.storeInfo.update(store => store ?? withDefaults('settings/store')),
    );
    this.load();
  }

  protected load(): void {
    this.bus.publish('admin-settings:getPaymentInfoData');
    this.bus.publish('admin-settings:getSubscribedStoreInfo');
    void this.compareWithCatalog();
  }

  /**
   * Compares the cart with the catalog. Quantities stay editable in the meantime; only the checkout button is disabled.
   */
  private async compareWithCatalog(): Promise<void> {
    this.isComparing.set(true);
    const isLoaded = await this.cart.ensureLoaded();
    const refreshed = isLoaded && (await this.refresh.compareCartWithUpdatedCart(this.cart.products() ?? []));
    if (refreshed) {
      this.cart.refresh(refreshed.cartList);
      const isUpdated = this.pricing.takePriceChange() || refreshed.cartUpdated;
      this.isCartUpdated.set(isUpdated);
      if (isUpdated) void this.cart.saveCatalogData();
    }
    this.isComparing.set(false);
    const { address = await this.store.get('userDefaultAddress') } = await this.choices.read(this.view());
    this.notInRegion.set(await this.regions.findNotInRegion(this.cart.products() ?? [], address));
  }

  protected async onClickCheckout(): Promise<void> {
    if (this.isChecking()) return;
    const lines = this.lines();
    const exclusiveVendors = await this.vendors.getExclusiveVendors();
    const limits = this.limits();
    const issue =
      this.view() === 'cart' && limits
        ? checkoutIssue(lines, { ...limits, exclusiveVendors })
        : quotationIssue(lines);
    if (issue) await this.dialogs.presentAlert(this.issueMessage(issue));
    else await this.checkout.checkOutCart(lines);
  }

  protected goToProductDetails({ parentProductId, productId }: CartItem): void {
    const id = parentProductId || productId;
    const state = { productId: id, ...(parentProductId && { optionId: productId }) };
    if (id) void this.navigation.navigateForward('product-details', { state });
  }

  private issueMessage(issue: CheckoutIssue): string {
    const { SHARED, USER_CART } = this.labels.labels;
    const amount = 'limit' in issue ? this.money.format(issue.limit) : '';
    const messages = {
      closed: rejectionMessage('shop-closed', this.labels, this.storeInfo()),
      'exclusive-vendor': USER_CART.exclusive_vendor,
      'too-many-memberships': USER_CART.please_proceed_with_only_one_mem_plan,
      unavailable: SHARED.remove_ofs_products,
      'below-minimum-quantity': USER_CART.min_qty_required_for_products_msg,
      'above-stock': USER_CART.required_qty_unavailable,
      'order-too-large': this.labels.get('USER_CART.max_amount_for_order_place_msg', { amount }),
      'order-too-small': this.labels.get('USER_CART.min_amount_for_order_place_msg', { amount }),
    };
    return messages[issue.reason];
  }
}
