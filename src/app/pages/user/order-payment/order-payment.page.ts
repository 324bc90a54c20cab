import { Component, computed, inject, signal, viewChild } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { scheduledDates } from '#domain/delivery/delivery-dates';
import { canReschedule } from '#domain/delivery/delivery-methods';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { withOpenDays } from '#domain/delivery/delivery-slots';
import { isLineUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { toCartItem } from '#domain/order/to-cart-item';
import { isPayable } from '#domain/order/order-balance';
import { findBrokenPromise } from '#domain/order/order-obstacles';
import { activePageBus } from '#app/bus/screen-bus';
import {
  DeliverySlotComponent,
  type DeliveryTime,
} from '#app/components/order/delivery-slot/delivery-slot.component';
import { timeLabels } from '#app/components/order/order-obstacles/time-labels';
import { PaymentFlow } from '#app/components/payment/payment-flow';
import { PaymentFormComponent } from '#app/components/payment/payment-form.component';
import type { PaymentModeRow } from '#app/components/payment/payment-modes';
import { PaymentState } from '#app/components/payment/payment.state';
import { WalletFooterComponent } from '#app/components/payment/wallet-footer.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, NavController } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { navigationStateReader, routeRecordId } from '#app/platform/navigation/navigation-state';
import { serverValue } from '#app/platform/signals/server-value';
import { CartService } from '#app/services/cart/cart.service';
import { CouponCodesService } from '#app/services/coupon-codes/coupon-codes.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followShop } from '#app/services/order/follow-shop';
import type { OrderToPay } from '#app/services/order/order-payment.topics';
import { ORDER_HISTORY_ROUTE } from '#app/services/order/order-payment-results';
import { UserService } from '#app/services/user/user.service';

/** Takes the payment of a stored order. Open it with the order's number: `{ state: { orderId } }`. */
@Component({
  selector: 'app-order-payment',
  imports: [
    DeliverySlotComponent,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    PaymentFormComponent,
    TranslatePipe,
    WalletFooterComponent,
  ],
  providers: [PaymentFlow, PaymentState],
  templateUrl: './order-payment.page.html',
  styles: `
    ion-card {
      margin-block-start: 0;
    }
    h2 {
      margin: 0;
      font-size: var(--text-l);
      font-weight: 700;
    }
    .broken-promise {
      margin: var(--space-xs) 0 0;
      color: var(--bad);
    }
  `,
})
export default class OrderPaymentPage {
  private readonly bus = activePageBus('order-payment-page');
  private readonly cart = inject(CartService);
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly content = viewChild(IonContent);
  private readonly coupons = inject(CouponCodesService);
  private readonly errors = inject(ErrorLog);
  private readonly flow = inject(PaymentFlow);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly users = inject(UserService);
  private readonly readState = navigationStateReader<'order-payment'>();
  private readonly dialogs = inject(Dialogs);
  private readonly shop = followShop();
  private readonly orderId = signal(this.readState()?.orderId ?? (Number(routeRecordId()) || undefined));

  protected readonly state = inject(PaymentState);
  protected readonly hasNothingToPay = signal(false);
  protected readonly delivery = serverValue<DeliverySettings>();
  protected readonly time = signal<DeliveryTime>({});
  protected readonly orderNumber = computed(
    () => `${this.config.environment.orderIdPrefix}${this.orderId() ?? ''}`,
  );
  protected readonly dates = computed(() =>
    scheduledDates(this.delivery() ?? {}, this.clock.now(), this.config.environment.timeZone),
  );
  protected readonly managedSlots = this.shop.managedDays;
  protected readonly offersSchedule = computed(() => {
    const order = this.state.order();
    const slots = this.delivery()?.timeSchedules ?? [];
    const { days } = withOpenDays(
      this.dates(),
      slots,
      this.managedSlots() ?? [],
      this.config.environment.timeZone,
    );
    return days.length > 0 && !!order && canReschedule(order);
  });
  /** Why the order cannot keep its delivery time, so that the customer has to choose another. */
  protected readonly brokenPromise = computed(() => {
    const order = this.state.order();
    const reason = order && findBrokenPromise(order, this.shop.nowFor(order));
    return reason && timeLabels[reason];
  });

  ionViewWillEnter(): void {
    this.bus.on('user:publishOrderDetailsWithOrderId', ([order]) => this.showOrder(order));
    this.bus.on('delivery-settings:publishDeliverySettingsData', settings => {
      this.delivery.set(settings);
      this.time.set({}); // the picker identifies a day by its object in the list
    });

    const orderId = this.readState()?.orderId ?? this.orderId();
    if (orderId !== this.orderId()) this.state.order.set(undefined);
    this.orderId.set(orderId);
    this.load();
  }

  protected load(): void {
    const orderId = this.orderId();
    this.hasNothingToPay.set(orderId === undefined);
    if (orderId === undefined) return;
    this.bus.publish('user:getOrderDetailsWithOrderId', orderId);
    if (!this.state.order() || !this.delivery())
      this.bus.publish('delivery-settings:getDeliverySettingsData');
  }

  protected onClickPaymentMode(row: PaymentModeRow): Promise<void> {
    return this.flow.pay(row, {
      onOrderChanged: lines => this.cancelOrderAlert(lines),
      complete: order => this.withSchedule(order),
    });
  }

  protected async openOrderHistory(): Promise<void> {
    await this.navigation.navigateRoot(ORDER_HISTORY_ROUTE);
  }

  private async showOrder(order: WithId<Order> | undefined): Promise<void> {
    if (order && order.orderId !== this.orderId()) return; // a response for another page
    if (!order || !isPayable(order)) {
      this.state.order.set(undefined);
      return this.hasNothingToPay.set(true);
    }
    const { couponId } = order;
    this.state.isCodAvailableForCoupon.set(
      !couponId || (await this.coupons.checkCODAvailabilityOfCoupon(couponId)),
    );
    await this.state.open(order);
  }

  /**
   * Without a new choice the order keeps its delivery time, unless that has passed or was closed. A time is required only if the
   * page offers one.
   */
  private withSchedule(order: OrderToPay): OrderToPay | undefined {
    const { day, slot } = this.time();
    const isRequired =
      this.offersSchedule() && (this.delivery()?.isDeliveryScheduleMandatory || this.brokenPromise());
    if (!isRequired || (day && slot))
      return { ...order, scheduledDate: day ?? '', scheduledTime: slot ?? '' };
    void this.dialogs.presentAlert(this.labels.labels.ORDER_PAYMENT.select_delivery_date_time);
    void this.content()?.scrollToTop(500);
    return undefined;
  }

  private async cancelOrderAlert(lines: readonly OrderLine[]): Promise<void> {
    const { ORDER_PAYMENT } = this.labels.labels;
    const { role } = await this.dialogs.presentDialog({
      message: ORDER_PAYMENT.cart_updated_alert,
      tone: 'warning',
      buttons: [
        { text: ORDER_PAYMENT.cancel_order, role: 'discard' },
        { text: ORDER_PAYMENT.cancel_and_create_new, role: 'reorder' },
      ],
    });
    if (role !== 'discard' && role !== 'reorder') return;

    await this.dialogs.presentLoading();
    const order = this.state.order()!;
    const { orderId, status, products, unavailable } = order;
    const isCancelled = await this.users.cancelOrderByUser(orderId!, ORDER_PAYMENT.cancelled_reason, status);
    if (isCancelled === undefined) return this.dialogs.presentFailure();
    if (!isCancelled) {
      this.load();
      return this.dialogs.presentResult(this.labels.labels.ORDER_DETAILS.status_conflict_msg, 'warning');
    }
    await this.dialogs.dismissLoading();
    if (role === 'discard') return this.openOrderHistory();
    // `lines` does not contain these products. The cart compares them with the catalog.
    const partlyUnavailable = products.filter(
      (line, index) => unavailable?.[index] && !isLineUnavailable(order, index) && line.orderType !== 'free',
    );
    for (const line of [...lines, ...partlyUnavailable])
      await this.errors.guard('order-payment-page:reorder', () =>
        this.cart.addProductToCart(toCartItem(line)),
      );
    await this.navigation.navigateRoot('user-cart', { state: { view: 'cart' } });
  }
}
