import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { isLineUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { toCartItem } from '#domain/order/to-cart-item';
import { isPayable } from '#domain/order/order-balance';
import { findNewDeliveryTime } from '#domain/order/new-delivery-time';
import { findBrokenPromise, hasPromise } from '#domain/order/order-obstacles';
import { activePageBus } from '#app/bus/screen-bus';
import { DeliveryPromiseComponent } from '#app/components/order/delivery-promise/delivery-promise.component';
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
import { DeliverySettingsService } from '#app/services/delivery-settings/delivery-settings.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followPendingPayments } from '#app/services/order/follow-pending-payments';
import { followShop } from '#app/services/order/follow-shop';
import type { OrderToPay } from '#app/services/order/order-payment.topics';
import { ORDER_HISTORY_ROUTE } from '#app/services/order/order-payment-results';
import { UserService } from '#app/services/user/user.service';

/** Takes the payment of a stored order. Open it with the order's number: `{ state: { orderId } }`. */
@Component({
  selector: 'app-order-payment',
  imports: [
    DeliveryPromiseComponent,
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
    .heading {
      display: flex;
      align-items: center;
      justify-content: space-between;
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
  private readonly config = inject(ConfigService);
  private readonly content = viewChild(IonContent);
  private readonly coupons = inject(CouponCodesService);
  private readonly deliveries = inject(DeliverySettingsService);
  private readonly errors = inject(ErrorLog);
  private readonly flow = inject(PaymentFlow);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly users = inject(UserService);
  private readonly readState = navigationStateReader<'order-payment'>();
  private readonly dialogs = inject(Dialogs);
  protected readonly shop = followShop();
  private readonly orderId = signal(this.readState()?.orderId ?? (Number(routeRecordId()) || undefined));
  private readonly pendingPayments = followPendingPayments();

  protected readonly state = inject(PaymentState);
  protected readonly awaitsBank = computed(() =>
    this.pendingPayments()?.some(id => id === this.state.order()?.id),
  );
  protected readonly hasNothingToPay = signal(false);
  protected readonly delivery = serverValue<DeliverySettings>();
  protected readonly time = signal<DeliveryTime>({});
  protected readonly orderNumber = computed(
    () => `${this.config.environment.orderIdPrefix}${this.orderId() ?? ''}`,
  );
  protected readonly newTime = computed(() => {
    const [order, delivery, managedDays] = [this.state.order(), this.delivery(), this.shop.managedDays()];
    return (
      order &&
      delivery &&
      managedDays &&
      findNewDeliveryTime(order, { ...this.shop.nowFor(order), delivery, managedDays })
    );
  });
  /** Why the promised time cannot be kept. The customer then has to choose another, if there is any. */
  protected readonly timeObstacle = computed(() => {
    const order = this.state.order();
    return order && findBrokenPromise(order, this.shop.nowFor(order));
  });
  /** What the customer is promised unless they choose another time. */
  protected readonly promise = computed(() => {
    const agreed = { ...this.state.order()!, ...(this.timeObstacle() && this.newTime()?.renewed) };
    return hasPromise(agreed) ? agreed : undefined;
  });
  protected readonly hasToChooseTime = computed(
    () => !!this.timeObstacle() && !!this.newTime()?.dates.days.length,
  );
  protected readonly isChoosingTime = signal(false);
  protected readonly timeLabels = timeLabels;

  constructor() {
    // What is left to pay depends on how the payment ends.
    effect(onCleanup => {
      if (this.awaitsBank()) onCleanup(() => this.load());
    });
  }

  ionViewWillEnter(): void {
    this.bus.on('user:publishOrderDetailsWithOrderId', ([order]) => this.showOrder(order));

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
  }

  protected chooseTime(isChoosing: boolean): void {
    this.isChoosingTime.set(isChoosing);
    this.time.set({});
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
    // A customer who has reported a payment must not pay twice.
    if (!order || !isPayable(order) || order.claim) {
      this.state.order.set(undefined);
      return this.hasNothingToPay.set(true);
    }
    if (order.id !== this.state.order()?.id) this.chooseTime(false);
    this.delivery.set(await this.deliveries.getSettingsOf(order));
    const { couponId } = order;
    this.state.isCodAvailableForCoupon.set(
      !couponId || (await this.coupons.checkCODAvailabilityOfCoupon(couponId)),
    );
    await this.state.open(order);
  }

  /** Without a new choice the order keeps its delivery time. */
  private withSchedule(order: OrderToPay): OrderToPay | undefined {
    const { day, slot } = this.time();
    if (!day && !this.hasToChooseTime()) return { ...order, scheduledDate: '', scheduledTime: '' };
    if (day && slot) return { ...order, scheduledDate: day, scheduledTime: slot };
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
