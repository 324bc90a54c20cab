import { CurrencyPipe } from '@angular/common';
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import {
  IonButton,
  IonCard,
  IonCardContent,
  IonContent,
  IonFooter,
  IonIcon,
  IonInput,
  IonLabel,
  IonSegment,
  IonSegmentButton,
  IonSpinner,
  IonToolbar,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppliedCoupon } from '#domain/order/order-quote';
import { wholeNumber } from '#domain/pricing/delivery-charge';
import { visitBus } from '../../../bus/screen-bus.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component.ts';
import { AttachedPicturesComponent } from '../../../components/pictures/attached-pictures.component.ts';
import { PriceDetailsComponent } from '../../../components/price-details/price-details.component.ts';
import { WaitingComponent } from '../../../components/waiting/waiting.component.ts';
import { SafeHtmlPipe } from '../../../components/written-text/safe-html.pipe.ts';
import { ConfigService } from '../../../platform/config/config.service.ts';
import { LabelService } from '../../../platform/labels/label.service.ts';
import { ModalPages } from '../../../platform/navigation/modal-pages.ts';
import { Store } from '../../../platform/store/store.ts';
import { CartRefresh } from '../../../services/cart/cart-refresh.ts';
import { DeliverySettingsService } from '../../../services/delivery-settings/delivery-settings.service.ts';
import { PictureChoice } from '../../../services/shared/picture-choice.ts';
import { SharedService } from '../../../services/shared/shared.service.ts';
import { UserService } from '../../../services/user/user.service.ts';
import { Checkout, standard } from './checkout.ts';
import { DeliveryChoiceComponent } from './delivery-choice.component.ts';
import { obstacleTo, type Obstacle } from './order-obstacle.ts';
import { OrderedLinesComponent } from './ordered-lines.component.ts';

/** Milliseconds for which the screen stays covered; what takes longer goes on. */
const patience = { order: 20_000, coupon: 30_000 };

/** From this value on, free delivery is worth a line on top. */
const worthTelling = 5000;

/** Where mending begins. */
const placeOf: Record<Obstacle['why'], string> = {
  unavailable: 'app-ordered-lines',
  undeliverable: '.address',
  'too-small': 'app-ordered-lines',
  'too-large': 'app-ordered-lines',
  'too-small-for-pincode': '.address',
  'no-schedule': 'app-delivery-choice',
  'no-document': '.documents',
};

/** The last look at an order before it is placed. */
@Component({
  selector: 'app-order-summary',
  imports: [
    AttachedPicturesComponent,
    CurrencyPipe,
    DeliveryChoiceComponent,
    EmptyStateComponent,
    FormsModule,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToolbar,
    OrderedLinesComponent,
    PageHeaderComponent,
    PriceDetailsComponent,
    SafeHtmlPipe,
    TranslatePipe,
    WaitingComponent,
  ],
  providers: [Checkout],
  templateUrl: './order-summary.page.html',
  styleUrl: './order-summary.page.css',
})
export default class OrderSummaryPage {
  protected readonly checkout = inject(Checkout);
  protected readonly addressType = signal<'shipping' | 'billing'>('shipping');
  protected readonly shownAddress = computed(() =>
    this.addressType() === 'shipping' ? this.checkout.address() : this.checkout.billingAddress(),
  );
  protected readonly isShippingAndBillingSame = computed(
    () => this.checkout.address()?.id === this.checkout.billingAddress()?.id,
  );
  protected readonly isDeliverable = computed(
    () => this.checkout.quote()?.delivery.status !== 'not_deliverable',
  );
  protected readonly freeDeliveryAmt = computed(() => {
    const [quote, amounts] = [this.checkout.quote(), this.checkout.amounts()];
    if (!quote || !amounts || this.checkout.isOnlyMembership()) return 0;
    const from = Math.min(
      quote.delivery.freeDeliveryAmount,
      amounts.freeDeliveryByMembership ?? Number.MAX_VALUE,
    );
    return from > worthTelling && from < Number.MAX_VALUE ? from : 0;
  });
  protected readonly canAddDocument = computed(() => this.checkout.documents().length < this.documentsLimit);
  /** What the phone remembers has been read. */
  protected readonly isOpen = signal(false);
  protected readonly isPlacing = signal(false);

  private readonly bus = visitBus('order-summary-page');
  private readonly cart = inject(CartRefresh);
  private readonly config = inject(ConfigService);
  private readonly content = viewChild(IonContent);
  private readonly deliveries = inject(DeliverySettingsService);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly pictures = inject(PictureChoice);
  private readonly shared = inject(SharedService);
  private readonly store = inject(Store);
  private readonly users = inject(UserService);
  private readonly documentsLimit = this.config.environment.orderUploadedDocImgsLimit;
  /** The code that the shop is looking at. */
  private couponCode = '';

  protected get taxTypePlaceholder(): string {
    const { enter, number } = this.labels.labels.ORDER_SUMMARY;
    return `${enter} ${this.config.environment.taxType} ${number}`;
  }

  async ionViewWillEnter(): Promise<void> {
    const { checkout } = this;
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings =>
      checkout.deliverySettings.set(settings ?? {}),
    );
    this.bus.on('delivery-settings:publishManageSlots', days => checkout.managedSlots.set(days));
    this.bus.on('admin-settings:publishPaymentInfoData', info => {
      checkout.payment.set(info ?? {});
      this.getOrderPaymentDetails();
    });
    this.bus.on('delivery-settings:publishOrderPaymentDetails', quote => checkout.quote.set(quote));
    this.bus.on('coupon-codes:couponCodeApplied', answer => this.couponCodeApplied(answer));
    this.bus.on('coupon-codes:couponCodeNotApplied', why => this.shared.tellResult(why));
    this.bus.onFailure('coupon-codes:verifyCouponCode', () => this.shared.tellFailure());
    this.bus.on('order:orderSuccessfullyPlaced', () => this.orderPlacedAlert());
    this.bus.onFailure('order:placeOrder', () => this.tellFailure());
    this.bus.onFailure('order:autoConfirmPlaceOrder', () => this.tellFailure());

    this.isPlacing.set(false);
    checkout.forgetAnswers();
    await this.recall();
    if (checkout.lines().length) this.load();
  }

  /** Asks the shop for everything that the order hangs on. */
  protected load(): void {
    this.checkout.forgetAnswers();
    this.bus.publish('delivery-settings:getDeliverySettingsData');
    this.bus.publish('delivery-settings:getManageSlots');
    this.bus.publish('admin-settings:getPaymentInfoData');
    void this.deliveries.getCustomDelivery().then(options => this.checkout.customOptions.set(options));
    void this.cart.getFreeProductLimits().then(offers => this.checkout.offers.set(offers));
  }

  protected getOrderPaymentDetails(): void {
    const { checkout } = this;
    const [address, option] = [checkout.address(), checkout.chosenOption()];
    checkout.quote.set(undefined);
    if (!address) return;
    this.bus.publish(
      'delivery-settings:getOrderPaymentDetails',
      address,
      checkout.lines(),
      checkout.payment()?.isGstApplicable ?? true,
      option?.id === standard ? undefined : option,
    );
  }

  protected async onClickChangeOrAddAddress(): Promise<void> {
    await this.store.set('productsInCart', this.checkout.lines()); // with the notes that were typed
    await this.navigation.navigateForward('select-address', { state: { type: this.addressType() } });
  }

  protected changePersonalType(type: 'personal' | 'business'): void {
    this.checkout.accountType.set(type);
    if (type === 'personal') this.checkout.customerGstNo.set('');
  }

  protected addDocuments(): void {
    void this.pictures.imageActionSheet(chosen => {
      this.checkout.documents.update(documents => [...documents, ...chosen].slice(0, this.documentsLimit));
      if (this.canAddDocument()) return;
      const { max_upload_limit_msg } = this.labels.labels.SHARED;
      void this.shared.presentToast(`${max_upload_limit_msg} ${this.documentsLimit}`, 2000, 'above-footer');
    });
  }

  protected removeUploadedDocImg(place: number): void {
    this.checkout.documents.update(documents => documents.filter((_, at) => at !== place));
  }

  protected async openCouponsModal(): Promise<void> {
    const choice = await this.modalPages.ask<{ couponName: string }>('apply-coupons', {
      cssClass: 'apply-coupons-modal',
    });
    const quote = this.checkout.quote();
    if (!choice || !quote) return;
    this.couponCode = choice.couponName;
    await this.shared.presentLoading(patience.coupon, this.labels.labels.ORDER_SUMMARY.verifying_coupon_code);
    this.bus.publish('coupon-codes:verifyCouponCode', {
      code: this.couponCode,
      paymentDetails: quote,
      isGstApplicable: this.checkout.payment()?.isGstApplicable ?? true,
    });
  }

  protected removeCouponCode(): void {
    this.checkout.coupon.set(undefined);
  }

  protected scrollToBottom(): void {
    void this.content()?.scrollToBottom(500);
  }

  protected async onClickPlaceOrder(): Promise<void> {
    const { checkout } = this;
    const [order, address] = [checkout.order(), checkout.address()];
    if (!order || !address || this.isPlacing()) return;
    const obstacle = this.obstacle();
    if (obstacle) return this.explain(obstacle);

    const placed = [checkout.products(), checkout.commentImages(), address, order] as const;
    if (order.autoConfirmOrder) {
      const isCodAvailable = checkout.coupon()?.data.codAvailable ?? true;
      return this.bus.publish('order:autoConfirmPlaceOrder', ...placed, isCodAvailable);
    }
    this.isPlacing.set(true);
    await this.shared.presentLoading(patience.order);
    const compared = await this.cart.compareCartWithUpdatedCart(checkout.products(), 'order-summary');
    if (!compared) await this.tellFailure();
    else if (compared.cartUpdated) await this.reviewCart();
    else this.bus.publish('order:placeOrder', ...placed);
  }

  private async recall(): Promise<void> {
    const [lines, address, billingAddress, store, user] = await Promise.all([
      this.store.get('productsInCart'),
      this.store.get('userDefaultAddress'),
      this.store.get('userBillingAddress'),
      this.store.get('storeInfo'),
      this.users.getUserDetails(),
    ]);
    this.checkout.lines.set(lines ?? []);
    this.checkout.address.set(address ?? undefined);
    this.checkout.billingAddress.set(billingAddress ?? address ?? undefined);
    this.checkout.store.set(store ?? {});
    this.checkout.user.set(user ?? {});
    this.checkout.customerGstNo.set(user?.customerGstNo ?? '');
    this.isOpen.set(true);
  }

  private async couponCodeApplied(answer: AppliedCoupon): Promise<void> {
    if (!answer.details.totalCouponDiscount)
      return this.shared.tellResult(this.labels.labels.ORDER_SUMMARY.coupon_not_applicable);
    this.checkout.coupon.set({ ...answer, code: this.couponCode });
    await this.shared.endLoading();
  }

  private obstacle(): Obstacle | undefined {
    const { checkout } = this;
    const payment = checkout.payment();
    const document = checkout.store().allowImageUpload;
    return obstacleTo({
      lines: checkout.products(),
      isDeliverable: this.isDeliverable(),
      productsPrice: checkout.amounts()?.productsPrice ?? 0,
      isOnlyMembership: checkout.isOnlyMembership(),
      minOrderAmount: wholeNumber(payment?.minOrderAmount),
      maxOrderAmount: wholeNumber(payment?.maxOrderAmount),
      minPincodeAmnt: checkout.quote()?.delivery.minAmount,
      needsSchedule:
        checkout.way() === 'delivery' &&
        checkout.canChooseDelivery() &&
        checkout.delivery().isScheduleMandatory,
      schedule: checkout.schedule(),
      needsDocument: !!document?.isActive && document.isMandatory,
      documents: checkout.documents().length,
    });
  }

  private async explain(obstacle: Obstacle): Promise<void> {
    const { ORDER_SUMMARY: words, SHARED } = this.labels.labels;
    const option = this.checkout.deliveryOption();
    const messages: Record<Obstacle['why'], string> = {
      unavailable: SHARED.remove_ofs_products,
      undeliverable:
        option === standard ? words.order_not_deliverable : `${option} ${words.delivery_type_not_available}`,
      'too-small': words.min_amount_for_placing_order,
      'too-large': words.max_amount_for_placing_order,
      'too-small-for-pincode': words.min_amount_for_placing_order_on_pincode,
      'no-schedule': words.select_delivery_date_time,
      'no-document': `${words.please_upload_doc} ${this.checkout.store().allowImageUpload?.name}`,
    };
    const limit = 'limit' in obstacle ? ` ${this.config.environment.currencyCode} ${obstacle.limit}` : '';
    await this.shared.presentAlert(messages[obstacle.why] + limit);
    const content = await this.content()?.getScrollElement();
    content?.querySelector(placeOf[obstacle.why])?.scrollIntoView({ behavior: 'smooth', block: 'center' });
  }

  /** Something is gone or costs something else since the price was asked for. */
  private async reviewCart(): Promise<void> {
    await this.shared.tellResult(this.labels.labels.SHARED.cart_updated_alert);
    await this.navigation.navigateForward('user-cart');
  }

  private async orderPlacedAlert(): Promise<void> {
    const { ORDER_SUMMARY, SHARED } = this.labels.labels;
    await this.shared.endLoading();
    await this.shared.ask({
      header: ORDER_SUMMARY.order_placed_alert_header,
      message: ORDER_SUMMARY.order_placed_alert_message,
      backdropDismiss: false,
      buttons: [SHARED.ok],
    });
    await this.navigation.navigateRoot('tabs');
  }

  /** With fresh prices, in case the shop refused the old ones. */
  private async tellFailure(): Promise<void> {
    this.isPlacing.set(false);
    await this.shared.tellResult(this.labels.labels.USER_SERVICE.placing_order_error_msg);
    this.load();
  }
}
