import { Component, computed, inject, signal } from '@angular/core';
import { isOrderable } from '#domain/cart/cart-price';
import type { ApiError } from '#domain/cloud/api-error';
import type { OrderLine } from '#domain/order/order-line';
import { isTaxed } from '#domain/pricing/calculate-quote';
import { priceLine } from '#domain/pricing/price-line';
import { imageUrl } from '#domain/product/image';
import { toSubscriptionTerms } from '#domain/subscription/product-subscription';
import { readSettings } from '#domain/settings/read-settings';
import { isFeatureOn } from '#domain/settings/shop-offer';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import {
  findSubscriptionIssue,
  type SubscriptionCheckoutSettings,
} from '#domain/subscription/subscription-issue';
import { Bus } from '#app/bus/bus';
import { ItemDescriptionComponent } from '#app/components/cart/item-description/item-description.component';
import type { PaymentModeRow } from '#app/components/payment/payment-modes';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { screenWidth } from '#app/components/ui/images/screen-width';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { Documents } from '#app/platform/cloud/documents';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonItem,
  IonLabel,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import type { StoredValues } from '#app/platform/storage/stored-values';
import { CartPricing } from '#app/services/cart/cart-pricing';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CheckoutChoices } from '#app/services/order/checkout-choices';
import { concernsItems, findRejection, isRejectedAs } from '#app/services/order/find-rejection';
import { issueMessage } from '#app/services/order/rejection-message';
import { PaymentOptions } from '#app/services/payment/payment-options';
import { ProductSubscriptionsService } from '#app/services/product-subscriptions/product-subscriptions.service';
import { RegionSupply } from '#app/services/multi-region/region-supply';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';
import { UserAddresses, type CheckoutAddresses } from '#app/services/user/user-addresses';
import { AddressChoiceComponent } from '../../order-summary/address-choice.component.ts';
import { listDirectPaymentModes } from '../direct-payment-modes.ts';

interface Checkout {
  subData: StoredValues['subData'];
  /** Priced from the current catalog, as the server will price it. */
  line: OrderLine;
  modes: readonly PaymentModeRow[];
  settings: SubscriptionCheckoutSettings;
}

/** Pays one subscription without the cart. */
@Component({
  selector: 'app-subscription-summary',
  imports: [
    AddressChoiceComponent,
    CurrencyPipe,
    EmptyStateComponent,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonToolbar,
    ItemDescriptionComponent,
    LoadingStateComponent,
    PageHeaderComponent,
    PriceComponent,
    TranslatePipe,
  ],
  templateUrl: './subscription-summary.page.html',
  styleUrl: './subscription-summary.page.css',
})
export default class SubscriptionSummaryPage {
  /** Undefined while loading. Otherwise the label that says why there is nothing to pay, or the checkout. */
  private readonly state = signal<Checkout | LabelKey | undefined>(undefined);
  protected readonly checkout = computed(() => {
    const state = this.state();
    return typeof state === 'object' ? { ...state, terms: toSubscriptionTerms(state.line) } : undefined;
  });
  protected readonly emptyText = computed(() => {
    const state = this.state();
    return typeof state === 'string' ? state : undefined;
  });
  protected readonly image = computed(() => imageUrl(this.checkout()?.line.img, screenWidth));
  protected readonly recipient = signal<CheckoutAddresses | undefined>(undefined);
  protected readonly isDeliverable = signal(true);
  protected readonly hasLoadFailed = signal(false);
  protected readonly isPaying = signal(false);
  protected readonly isCreated = signal(false);

  protected readonly navigation = inject(NavController);
  private readonly subscriptions = inject(ProductSubscriptionsService);
  private readonly addresses = inject(UserAddresses);
  private readonly bus = inject(Bus);
  private readonly cartPricing = inject(CartPricing);
  private readonly choices = inject(CheckoutChoices);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);
  private readonly paymentOptions = inject(PaymentOptions);
  private readonly products = inject(SharedProducts);
  private readonly regions = inject(RegionSupply);
  private readonly shopStatus = inject(ShopStatus);
  private readonly store = inject(LocalStore);

  async ionViewWillEnter(): Promise<void> {
    this.isCreated.set(false);
    this.isDeliverable.set(true);
    const subData = await this.store.get('subData');
    await this.choices.open(subData ? [subData.product] : []);
    this.recipient.set(await this.addresses.getCheckoutAddresses());
    void this.load();
    if (await this.addresses.refreshCheckout())
      this.recipient.set(await this.addresses.getCheckoutAddresses());
  }

  protected async load(): Promise<void> {
    this.hasLoadFailed.set(false);
    const state = await this.errors.guard('subscription-summary-page:load', () => this.readCheckout());
    this.state.set(state);
    this.hasLoadFailed.set(!state);
  }

  protected onClickChangeOrAddAddress(type: 'shipping' | 'billing'): void {
    void this.navigation.navigateForward('select-address', { state: { type, routeFromSubSummary: true } });
  }

  protected async onClickPaymentMode({ mode, method }: PaymentModeRow): Promise<void> {
    const [recipient, { subData, terms, line, settings }] = [this.recipient(), this.checkout()!];
    if (!recipient) {
      const state = { routeFromCheckoutPage: true, routeFromSubSummary: true };
      return void this.navigation.navigateForward('new-address', { state });
    }
    const notInRegion = await this.regions.findNotInRegion([line], recipient.address);
    const issue = findSubscriptionIssue(line, { pincode: recipient.address.pincode, notInRegion }, settings);
    if (issue) {
      this.isDeliverable.set(issue.reason !== 'not-deliverable');
      const message = issueMessage(issue, this.labels, this.money, settings.store);
      return this.dialogs.presentResult(message, 'warning');
    }
    const { requestId, ...draft } = subData;
    const region = await this.store.get('region');
    const plan = {
      ...draft,
      ...recipient,
      amountPayable: terms.amountPayable,
      regionId: region?.id,
    };
    if (this.isPaying()) return; // a second tap
    this.isPaying.set(true);
    const { succeeded, result, error } = await (mode === 'cash'
      ? this.bus.request('product-subscriptions:payWithCash', plan, requestId)
      : mode === 'paytm'
        ? this.bus.request('product-subscriptions:payWithPaytm', plan, requestId)
        : this.bus.request('product-subscriptions:payWithRazorpay', plan, requestId, method));
    this.isPaying.set(false);
    if (result) await this.onCreated();
    else if (!succeeded || result === false) await this.onFailed(error);
  }

  private async readCheckout(): Promise<Checkout | LabelKey> {
    const subData = await this.store.get('subData');
    if (!subData) return 'USER_SUBSCRIPTIONS.no_subscriptions';
    const [isOffered, product, settings, payments, store, delivery] = await Promise.all([
      isFeatureOn('subscriptions', this.documents),
      this.cartPricing.readProduct(subData.product),
      this.subscriptions.getSettings(),
      this.paymentOptions.load(),
      readSettings(this.documents, 'settings/store'),
      readSettings(this.documents, 'features/delivery'),
    ]);
    const pricing = this.products.pricingContext();
    const item = product && createSubscriptionItem(product, subData, settings, pricing);
    if (!isOffered || !item || !isOrderable(item)) return 'CREATE_SUBSCRIPTION.not_offered';
    const line = priceLine(item, product, pricing, isTaxed({ payment: payments.info }));
    const modes = listDirectPaymentModes(payments, line);
    return { subData, line, modes, settings: { store, delivery } };
  }

  private async onCreated(): Promise<void> {
    this.isCreated.set(true);
    await this.store.remove('subData');
    await this.choices.end([this.checkout()!.subData.product]);
    const message = this.labels.labels.SUBSCRIPTION_SUMMARY.subscription_created_success_msg;
    await this.dialogs.presentResult(message, 'success');
  }

  private async onFailed(error?: ApiError): Promise<void> {
    const { PAYMENT, SUBSCRIPTION_SUMMARY } = this.labels.labels;
    const rejection = findRejection(error);
    if (rejection === 'shop-closed') return this.shopStatus.showClosed();
    const isModeWithdrawn = isRejectedAs('mode-not-offered', error);
    this.isDeliverable.set(rejection !== 'not-deliverable');
    if (isModeWithdrawn || (rejection && concernsItems(rejection))) await this.load();
    await this.dialogs.presentFailure(
      error,
      isModeWithdrawn ? PAYMENT.mode_not_offered : SUBSCRIPTION_SUMMARY.subscription_failed_msg,
    );
  }
}
