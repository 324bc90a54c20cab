import { Component, computed, inject, input, linkedSignal, signal, type WritableSignal } from '@angular/core';
import { deliveryWeekdays } from '#domain/delivery/delivery-days';
import { makesDeliveries } from '#domain/delivery/delivers-to';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { imageUrl } from '#domain/product/image';
import type { Product } from '#domain/product/product';
import { isBeforeCutoff } from '#domain/subscription/delivery-schedule';
import { isDocumentMandatory } from '#domain/settings/store-settings';
import { createSubscriptionItem } from '#domain/subscription/subscription-item';
import {
  createPlan,
  getLengthRange,
  MAX_QTY_PER_DAY,
  monthDates,
  planTypes,
  type SubscriptionPlan,
} from '#domain/subscription/subscription-plan';
import type { SubscriptionDraft } from '#domain/subscription/subscription-request';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';
import type { TimeSlot } from '#domain/time/time-slot';
import { weekdays } from '#domain/time/weekdays';
import { screenBus } from '#app/bus/screen-bus';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { screenWidth } from '#app/components/ui/images/screen-width';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { DayTimePipe } from '#app/components/ui/pipes/day-time.pipe';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { PriceComponent } from '#app/components/ui/price/price.component';
import { QuantityPrompt } from '#app/components/ui/quantity-stepper/quantity-prompt';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { Documents } from '#app/platform/cloud/documents';
import { ServerClock } from '#app/platform/cloud/server-clock';
import {
  IonButton,
  IonContent,
  IonFooter,
  IonLabel,
  IonSpinner,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonChip, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import type { StatelessPath } from '#app/platform/navigation/page-navigation';
import { asyncComputed } from '#app/platform/signals/async-computed';
import { hasSameJson } from '#app/platform/signals/has-same-json';
import { serverValue, whenKnown } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '#app/services/cart/cart.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PaymentOptions, type OfferedPayments } from '#app/services/payment/payment-options';
import { SharedProducts } from '#app/services/shared/shared-products';
import { ShopStatus } from '#app/services/shared/shop-status';
import { listDirectPaymentModes } from '../direct-payment-modes.ts';

const LENGTH_LABELS = {
  daily: 'CREATE_SUBSCRIPTION.total_deliveries',
  weekly: 'CREATE_SUBSCRIPTION.total_weeks',
  monthly: 'CREATE_SUBSCRIPTION.total_months',
} as const;

/** Modal in which a customer turns a product into a plan, and puts it into the cart or pays it directly. */
@Component({
  selector: 'app-create-subscription',
  imports: [
    CurrencyPipe,
    DayTimePipe,
    FieldErrorComponent,
    ImagePreloaderDirective,
    IonButton,
    IonChip,
    IonContent,
    IonFooter,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    IonToolbar,
    LoadingStateComponent,
    LocalDatePipe,
    ModalHeaderComponent,
    PriceComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
  templateUrl: './create-subscription.page.html',
  styleUrl: './create-subscription.page.css',
})
export default class CreateSubscriptionPage {
  /** `variantValue` is the chosen pack of a product with a price list. */
  readonly product = input<{
    id: string;
    data: Product & { variantValue?: string };
    parentProductId?: string;
  }>();
  readonly subSettings = input<SubscriptionSettings>();

  private readonly bus = screenBus('create-subscription-page');
  private readonly cart = inject(CartService);
  private readonly clock = inject(ServerClock);
  private readonly close = modalCloser();
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly paymentOptions = inject(PaymentOptions);
  private readonly products = inject(SharedProducts);
  private readonly prompt = inject(QuantityPrompt);
  private readonly shopStatus = inject(ShopStatus);
  private readonly store = inject(LocalStore);
  private isSubmitting = false;

  protected readonly planTypes = planTypes;
  protected readonly dates = monthDates;
  protected readonly maxQtyPerDay = MAX_QTY_PER_DAY;
  private readonly delivery = serverValue<DeliverySettings>({ equal: hasSameJson });
  /** The weekdays on which the shop delivers. */
  protected readonly days = whenKnown(this.delivery, deliveryWeekdays);
  protected readonly timeSchedules = whenKnown(this.delivery, ({ timeSchedules }) => timeSchedules);
  private readonly storeInfo = asyncComputed(async () => (await this.store.get('storeInfo')) ?? {});
  /** Null if the payment modes could not be read. The summary asks for them again. */
  private readonly payments = serverValue<OfferedPayments | null>();

  protected readonly type = signal<SubscriptionPlan['type']>('daily');
  protected readonly range = computed(() => {
    const settings = this.subSettings();
    return settings ? getLengthRange(this.type(), settings) : { min: 1, max: 1 };
  });
  /** The number of days, weeks or months. */
  protected readonly length = linkedSignal(() => this.range().min);
  protected readonly lengthLabel = computed(() => LENGTH_LABELS[this.type()]);
  protected readonly qtyPerDay = signal(1);
  /** All weekdays, without those that the customer has switched off. */
  protected readonly deliveryDays = linkedSignal<readonly string[] | undefined, readonly string[]>({
    source: this.days,
    computation: (days = [], previous) =>
      previous?.source ? previous.value.filter(day => days.includes(day)) : days,
  });
  protected readonly deliveryDates = signal<readonly string[]>([]);
  protected readonly deliveryTime = signal<TimeSlot | undefined>(undefined);
  protected readonly error = signal<FieldError | undefined>(undefined);

  private readonly subData = computed((): SubscriptionDraft | undefined => {
    const product = this.product();
    if (!product) return undefined;
    const { id: productId, parentProductId, data } = product;
    const plan = createPlan({
      type: this.type(),
      length: this.length(),
      qtyPerDay: this.qtyPerDay(),
      deliveryDays: this.deliveryDays(),
      deliveryDates: this.deliveryDates(),
      deliverySlot: this.deliveryTime(),
    });
    return { ...plan, product: { productId, parentProductId, variantValue: data.variantValue } };
  });
  /** Undefined if the page was opened by its URL. */
  protected readonly item = computed(() => {
    const [product, plan, pricing] = [this.product(), this.subData(), this.products.pricingContext()];
    if (!product || !plan) return undefined;
    return createSubscriptionItem({ ...product.data, id: product.id }, plan, this.subSettings(), pricing);
  });
  protected readonly image = computed(() => imageUrl(this.item()?.img, screenWidth));
  /** Undefined until it is known. */
  protected readonly canPayDirectly = computed(() => {
    const [store, delivery, payments, item] = [
      this.storeInfo(),
      this.delivery(),
      this.payments(),
      this.item(),
    ];
    if (!store || !delivery) return undefined;
    // Only the cart's checkout asks for a document and offers pickup.
    if (isDocumentMandatory(store) || !makesDeliveries(delivery)) return false;
    if (payments === undefined) return undefined;
    return !payments || (!!item && listDirectPaymentModes(payments, item).length > 0);
  });

  constructor() {
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings => this.delivery.set(settings));
    this.loadDelivery();
    void this.errors
      .guard('create-subscription-page:loadPayments', () => this.paymentOptions.load())
      .then(payments => this.payments.set(payments ?? null));
  }

  protected loadDelivery(): void {
    this.bus.publish('delivery-settings:getDeliverySettingsData');
  }

  /** Any date on this weekday, for showing its name in the app's language. 1 January 2023 was a Sunday. */
  protected dateOn(weekday: string): Date {
    return new Date(2023, 0, 1 + weekdays.indexOf(weekday), 12);
  }

  protected setSubType(type: SubscriptionPlan['type']): void {
    this.type.set(type);
    this.error.set(undefined);
  }

  protected toggle(selection: WritableSignal<readonly string[]>, value: string): void {
    selection.update(all => (all.includes(value) ? all.filter(other => other !== value) : [...all, value]));
    this.error.set(undefined);
  }

  protected selectTime(slot: TimeSlot): void {
    this.deliveryTime.update(selected => (selected === slot ? undefined : slot));
  }

  protected stepLength(length: number): void {
    const { min, max } = this.range();
    const isIncrease = length > this.length();
    this.length.set(Math.min(Math.max(length, min), max));
    if (isIncrease && length >= max) this.showLimit('max');
    else if (length <= min) this.showLimit('min');
  }

  protected async onClickTotalDeliveries(): Promise<void> {
    const { enter_value, enter_value_here, enter_valid_value } = this.labels.labels.CREATE_SUBSCRIPTION;
    const length = await this.prompt.ask({
      title: enter_value,
      placeholder: enter_value_here,
      invalid: enter_valid_value,
    });
    if (!length) return;
    const { min, max } = this.range();
    const isInRange = min <= length && length <= max;
    this.length.set(isInRange ? length : min);
    if (!isInRange) this.showLimit(length > max ? 'max' : 'min');
  }

  protected async onClickQtyPerDay(): Promise<void> {
    const { enter_qty, enter_qty_here, enter_valid_qty } = this.labels.labels.CREATE_SUBSCRIPTION;
    const quantity = await this.prompt.ask({
      title: enter_qty,
      placeholder: enter_qty_here,
      invalid: enter_valid_qty,
    });
    if (quantity) this.qtyPerDay.set(Math.min(quantity, MAX_QTY_PER_DAY));
  }

  protected subscribe(): Promise<void> {
    return this.submit('user-cart', async () => {
      const message = this.labels.labels.CREATE_SUBSCRIPTION.creating_subscription_loading_msg;
      await this.dialogs.presentLoading(0, message);
      await this.cart.addProductToCart(this.item()!);
      await this.dialogs.dismissLoading();
    });
  }

  protected async buyNow(): Promise<void> {
    if (!(await this.shopStatus.checkIsOpen())) return;
    await this.submit('subscription-summary', () =>
      this.store.set('subData', { ...this.subData()!, requestId: this.documents.newId() }),
    );
  }

  /** Checks the plan, has its start date confirmed, stores it with `save` and goes on to `route`. */
  private async submit(route: StatelessPath, save: () => Promise<unknown>): Promise<void> {
    if (this.isSubmitting || !this.validate()) return;
    this.isSubmitting = true;
    try {
      if (!(await this.confirmStart())) return;
      if (!(await this.errors.succeeds('create-subscription-page:subscribe', save)))
        return await this.dialogs.presentFailure();
      await this.close();
      await this.navigation.navigateForward(route);
    } finally {
      this.isSubmitting = false;
    }
  }

  private validate(): boolean {
    if (this.subData()?.totalDeliveries) return true;
    const { select_some_days_of_week, select_any_date_of_month } = this.labels.labels.CREATE_SUBSCRIPTION;
    const message = this.type() === 'weekly' ? select_some_days_of_week : select_any_date_of_month;
    this.error.set({ field: 'days', message });
    return false;
  }

  private async confirmStart(): Promise<boolean> {
    const labels = this.labels.labels.CREATE_SUBSCRIPTION;
    const { role } = await this.dialogs.presentDialog({
      message: isBeforeCutoff(this.clock.now(), this.products.pricingContext().timeZone)
        ? labels.subscription_active_msg_before_8
        : labels.subscription_active_msg_after_8,
      buttons: [{ text: labels.continue, role: 'confirm' }],
    });
    return role === 'confirm';
  }

  private showLimit(limit: 'min' | 'max'): void {
    const message = this.labels.get(`CREATE_SUBSCRIPTION.${limit}_value_check`, {
      limit: this.range()[limit],
    });
    void this.dialogs.presentToast(message, 2000, 'above-footer');
  }
}
