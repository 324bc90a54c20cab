import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { MAX_NOTE_LENGTH } from '#domain/cart/cart-item';
import type { ApiError } from '#domain/cloud/api-error';
import { findOrderIssue, type OrderIssue } from '#domain/order/order-issue';
import { parseAmountSetting } from '#domain/pricing/delivery-charge';
import { acceptsOrders } from '#domain/settings/shop-offer';
import { isDocumentMandatory } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import { activePageBus } from '#app/bus/screen-bus';
import { CartChangeNoteComponent } from '#app/components/cart/cart-change-note.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import type { FieldError } from '#app/components/ui/field-error/field-error.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ImageAttachmentsComponent } from '#app/components/ui/images/image-attachments.component';
import { PriceDetailsComponent } from '#app/components/order/price-details/price-details.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { SafeHtmlPipe } from '#app/components/ui/rich-text/safe-html.pipe';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { ConfigService } from '#app/platform/config/config.service';
import {
  AlertController,
  IonButton,
  IonContent,
  IonFooter,
  IonLabel,
  IonSpinner,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonCard, IonCardContent, IonInput, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartRefresh } from '#app/services/cart/cart-refresh';
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { concernsItems, findRejection } from '#app/services/order/find-rejection';
import type { CheckoutFields } from '#app/services/order/order.topics';
import { issueMessage } from '#app/services/order/rejection-message';
import { ImagePicker } from '#app/services/shared/image-picker';
import { UserAddresses } from '#app/services/user/user-addresses';
import { VendorService } from '#app/services/vendor/vendor.service';
import { AddressChoiceComponent } from './address-choice.component.ts';
import { CheckoutState, STANDARD_DELIVERY } from './checkout.state.ts';
import { CouponChoiceComponent } from './coupon-choice.component.ts';
import { DeliveryChoiceComponent } from './delivery-choice.component.ts';
import { OrderedLinesComponent } from './ordered-lines.component.ts';

/** The free-delivery banner is shown only if the threshold is above this amount. */
const FREE_DELIVERY_BANNER_MIN_AMOUNT = 5000;

/** Selector of the section in which the customer can fix each issue. */
const ISSUE_SECTIONS: Partial<Record<OrderIssue['reason'], string>> = {
  'not-enough-left': 'app-ordered-lines',
  'not-deliverable': 'app-address-choice',
  'not-in-region': 'app-ordered-lines',
  'no-pincode': 'app-address-choice',
  'too-small-for-pincode': 'app-address-choice',
  'delivery-time-taken': 'app-delivery-choice',
  'no-schedule': 'app-delivery-choice',
  'no-document': '.documents',
  'coupon-expired': 'app-coupon-choice',
  'coupon-used-up': 'app-coupon-choice',
  'coupon-not-valid': 'app-coupon-choice',
};

/** Checkout page: the customer reviews the order and places it. */
@Component({
  selector: 'app-order-summary',
  imports: [
    AddressChoiceComponent,
    CartChangeNoteComponent,
    ImageAttachmentsComponent,
    CouponChoiceComponent,
    CurrencyPipe,
    DeliveryChoiceComponent,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonInput,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToolbar,
    OfflineNoteComponent,
    OrderedLinesComponent,
    PageHeaderComponent,
    PriceDetailsComponent,
    RichLabelComponent,
    SafeHtmlPipe,
    TranslatePipe,
    LoadingStateComponent,
  ],
  providers: [CheckoutState],
  templateUrl: './order-summary.page.html',
  styleUrl: './order-summary.page.css',
})
export default class OrderSummaryPage {
  protected readonly checkout = inject(CheckoutState);
  protected readonly connectivity = inject(Connectivity);
  protected readonly freeDeliveryAmt = computed(() => {
    const [quote, amounts] = [this.checkout.quote(), this.checkout.amounts()];
    if (!quote || !amounts || this.checkout.isOnlyMembership()) return 0;
    const threshold = Math.min(
      quote.delivery.freeDeliveryAmount,
      amounts.freeDeliveryByMembership ?? Number.MAX_VALUE,
    );
    return threshold > FREE_DELIVERY_BANNER_MIN_AMOUNT && threshold < Number.MAX_VALUE ? threshold : 0;
  });
  protected readonly accountType = computed(() => this.checkout.choices.current().accountType ?? 'personal');
  protected readonly documents = computed(() => this.checkout.choices.current().documents ?? []);
  protected readonly canAddDocument = computed(() => this.documents().length < this.documentsLimit);
  /** True once the cart and addresses have been read from local storage. */
  protected readonly isRestored = signal(false);
  protected readonly isPlacing = signal(false);
  /** Whether something that the order depends on could not be read. */
  protected readonly isIncomplete = signal(false);
  /** The catalog has changed since the customer saw the cart, so the total may be another one. */
  protected readonly hasCartChanged = signal(false);

  private readonly addresses = inject(UserAddresses);
  private readonly alerts = inject(AlertController);
  private readonly bus = activePageBus('order-summary-page');
  private readonly cart = inject(CartRefresh);
  private readonly config = inject(ConfigService);
  private readonly content = viewChild(IonContent);
  /** Loading state of the quote. */
  protected readonly quoteLoading = viewChild(LoadingStateComponent);
  private readonly deliveries = inject(DeliverySettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);
  private readonly navigation = inject(NavController);
  private readonly imagePicker = inject(ImagePicker);
  private readonly store = inject(LocalStore);
  private readonly vendors = inject(VendorService);
  /** The page stays open until the customer has closed the message and the next page has loaded. */
  private isPlaced = false;
  private optionsLoaded: Promise<void> | undefined;
  private readonly documentsLimit = this.config.environment.orderUploadedDocImgsLimit;

  protected get taxTypePlaceholder(): string {
    return this.labels.get('ORDER_SUMMARY.enter', { tax: this.config.environment.taxType });
  }

  async ionViewWillEnter(): Promise<void> {
    const { checkout } = this;
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings =>
      checkout.deliverySettings.set(settings),
    );
    this.bus.on('delivery-settings:publishManageSlots', days => checkout.managedSlots.set(days));
    this.bus.on('admin-settings:publishPaymentInfoData', info => {
      const isFirstResponse = !checkout.payment(); // other screens request the payment info too
      checkout.payment.set(info);
      if (isFirstResponse) void this.getOrderPaymentDetails();
    });
    this.bus.on('admin-settings:storeInfo', store => checkout.store.set(store));
    this.bus.on('delivery-settings:publishOrderPaymentDetails', quote => checkout.quote.set(quote));
    this.bus.on('order:orderSuccessfullyPlaced', () => this.orderPlacedAlert());

    checkout.clearServerData();
    await this.restoreFromStorage();
    if (!checkout.lines().length) return;
    this.load();
    if (!(await this.addresses.refreshCheckout())) return;
    await this.restoreAddresses();
    await this.getOrderPaymentDetails();
  }

  /** Requests all the data that the order depends on. */
  protected load(): void {
    this.checkout.clearServerData();
    this.isIncomplete.set(false);
    this.bus.publish('delivery-settings:getDeliverySettingsData');
    this.bus.publish('delivery-settings:getManageSlots');
    this.bus.publish('admin-settings:getPaymentInfoData');
    this.bus.publish('admin-settings:getSubscribedStoreInfo'); // a document may have become mandatory
    this.optionsLoaded = this.deliveries.getCustomDelivery().then(options => {
      // After a failure, the earlier options stay: the customer may have chosen one of them.
      this.checkout.customOptions.update(known => options ?? known);
      if (!this.checkout.customOptions()) this.isIncomplete.set(true);
    });
    void this.vendors.getExclusiveVendors().then(ids => this.checkout.exclusiveVendors.set(ids));
    void this.cart.getFreeProductLimits().then(offers => {
      this.checkout.offers.set(offers);
      if (!offers) this.isIncomplete.set(true);
    });
    void this.cart
      .compareCartWithUpdatedCart(this.checkout.lines())
      .then(compared => this.hasCartChanged.set(compared?.cartUpdated ?? false));
  }

  /** Waits for the delivery options, because each has its own charge, and the customer may have chosen one earlier. */
  protected async getOrderPaymentDetails(): Promise<void> {
    const { checkout } = this;
    checkout.quote.set(undefined);
    await this.optionsLoaded;
    const [address, option] = [checkout.address(), checkout.chosenOption()];
    if (!address) return;
    this.bus.publish(
      'delivery-settings:getOrderPaymentDetails',
      address,
      checkout.lines(),
      checkout.payment()?.isGstApplicable ?? true,
      option.id === STANDARD_DELIVERY ? undefined : option,
    );
  }

  protected onClickChangeOrAddAddress(type: 'shipping' | 'billing'): void {
    void this.navigation.navigateForward('select-address', { state: { type } });
  }

  protected changePersonalType(accountType: 'personal' | 'business'): void {
    this.checkout.choices.update({ accountType, ...(accountType === 'personal' && { customerGstNo: '' }) });
  }

  protected addDocuments(): void {
    void this.imagePicker.imageActionSheet(chosen => {
      const documents = [...this.documents(), ...chosen].slice(0, this.documentsLimit);
      this.checkout.choices.update({ documents });
      if (this.canAddDocument()) return;
      const text = this.labels.get('SHARED.max_upload_limit_msg', { count: this.documentsLimit });
      void this.dialogs.presentToast(text, 2000, 'above-footer');
    });
  }

  protected removeUploadedDocImg(index: number): void {
    this.checkout.choices.update({ documents: this.documents().filter((_, i) => i !== index) });
  }

  protected scrollToBottom(): void {
    void this.content()?.scrollToBottom(500);
  }

  protected async onClickPlaceOrder(): Promise<void> {
    const { checkout } = this;
    const [order, address] = [checkout.order(), checkout.address()];
    if (!order || !address || this.isPlacing() || this.isPlaced) return;
    const lostChoice = checkout.lostChoice();
    if (lostChoice) {
      checkout.chooseDelivery();
      return this.showIssue({ reason: 'delivery-time-taken' }, lostChoice);
    }
    const issue = this.findIssue();
    if (issue) return this.showIssue(issue);
    checkout.noteError.set(this.findNoteError());
    if (checkout.noteError()) return;

    this.isPlacing.set(true);
    await this.placeOrder(order, address);
    this.isPlacing.set(false);
  }

  private async placeOrder(order: CheckoutFields, address: Address): Promise<void> {
    const { checkout } = this;
    const orderArgs = [
      checkout.products(),
      checkout.choices.current().commentImages ?? {},
      address,
      order,
    ] as const;
    if (order.autoConfirmOrder) {
      const isCodAvailable = checkout.coupon()?.data.codAvailable ?? true;
      const request = this.bus.request('order:autoConfirmPlaceOrder', ...orderArgs, isCodAvailable);
      return (await request).succeeded ? undefined : this.handleFailure();
    }
    await this.dialogs.presentLoading();
    const compared = await this.cart.compareCartWithUpdatedCart(checkout.products(), 'order-summary');
    if (!compared) return this.handleFailure();
    if (compared.cartUpdated) return this.reviewCart({ reason: 'order-changed' });
    const { succeeded, error } = await this.bus.request('order:placeOrder', ...orderArgs);
    if (!succeeded) await this.handleFailure(error);
  }

  private async restoreFromStorage(): Promise<void> {
    const [lines, store] = await Promise.all([this.store.get('productsInCart'), this.store.get('storeInfo')]);
    await this.checkout.choices.open(lines ?? []);
    await this.restoreAddresses();
    this.checkout.items.set(lines ?? []);
    this.checkout.store.set(store);
    this.isRestored.set(true);
  }

  private async restoreAddresses(): Promise<void> {
    this.checkout.addresses.set(await this.addresses.getCheckoutAddresses());
  }

  private findIssue(): OrderIssue | undefined {
    const { checkout } = this;
    const payment = checkout.payment();
    const { day, slot } = checkout.schedule();
    return findOrderIssue({
      isClosed: !acceptsOrders(checkout.store()),
      // The free product is left out, because it can be added to an order from any vendor.
      lines: checkout.amounts()?.products ?? [],
      exclusiveVendors: checkout.exclusiveVendors() ?? [],
      isPickup: checkout.method() === 'pickup',
      isDeliverable: !checkout.deliveryProblem(),
      notInRegion: checkout.notInRegion(),
      lacksPincode: checkout.lacksPincode(),
      productsPrice: checkout.amounts()?.productsPrice ?? 0,
      isOnlyMembership: checkout.isOnlyMembership(),
      minOrderAmount: parseAmountSetting(payment?.minOrderAmount),
      maxOrderAmount: parseAmountSetting(payment?.maxOrderAmount),
      minPincodeAmnt: checkout.quote()?.delivery.minAmount,
      needsSchedule:
        checkout.method() === 'delivery' &&
        checkout.canChooseDelivery() &&
        checkout.delivery().isScheduleMandatory,
      hasSchedule: !!day && !!slot,
      needsDocument: isDocumentMandatory(checkout.store() ?? {}),
      documents: this.documents().length,
    });
  }

  private findNoteError(): FieldError | undefined {
    for (const [index, { commentMsg }] of this.checkout.products().entries()) {
      const message = findExcessLength(this.labels, commentMsg ?? '', MAX_NOTE_LENGTH);
      if (message) return { field: `note${index}`, message };
    }
    return undefined;
  }

  private issueMessage(issue: OrderIssue): string {
    const { id: option } = this.checkout.chosenOption();
    if (issue.reason === 'not-deliverable' && this.checkout.isDistanceUnknown())
      return this.labels.labels.ORDER_SUMMARY.delivery_distance_unknown;
    if (issue.reason === 'not-deliverable' && this.checkout.deliveryProblem() && option !== STANDARD_DELIVERY)
      return this.labels.get('ORDER_SUMMARY.delivery_type_not_available', { type: option });
    return issueMessage(issue, this.labels, this.money, this.checkout.store());
  }

  private async showIssue(issue: OrderIssue, message = this.issueMessage(issue)): Promise<void> {
    await this.dialogs.presentResult(message, 'warning');
    const selector = ISSUE_SECTIONS[issue.reason];
    const page = selector && (await this.content()?.getScrollElement());
    if (page) page.querySelector(selector)?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  /** Reloads the prices: the server's data may have changed, and the customer must see it before trying again. */
  private async handleFailure(error?: ApiError): Promise<void> {
    const reason = findRejection(error);
    if (reason && concernsItems(reason)) return this.reviewCart({ reason });
    this.load();
    if (reason) await this.showIssue({ reason });
    else await this.dialogs.presentFailure(error, this.labels.labels.USER_SERVICE.placing_order_error_msg);
  }

  private async reviewCart(issue: OrderIssue): Promise<void> {
    void this.dialogs.presentResult(this.issueMessage(issue), 'warning');
    await this.navigation.navigateForward('user-cart', { state: { view: 'cart' } });
  }

  private async orderPlacedAlert(): Promise<void> {
    const { ORDER_SUMMARY, SHARED } = this.labels.labels;
    this.isPlaced = true;
    // A failure alert may still be open if the first response was lost.
    await (await this.alerts.getTop())?.dismiss();
    await this.dialogs.presentDialog({
      tone: 'success',
      header: ORDER_SUMMARY.order_placed_alert_header,
      message: ORDER_SUMMARY.order_placed_alert_message,
      backdropDismiss: false,
      buttons: [SHARED.ok],
    });
    await this.navigation.navigateRoot('tabs');
    this.isPlaced = false;
  }
}
