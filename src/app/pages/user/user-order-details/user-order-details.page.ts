import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { awaitsDelivery } from '#domain/delivery/delivery-status';
import { cancelDeadline, isCancellableByCustomer } from '#domain/order/cancel-window';
import { hasPaymentFailed } from '#domain/order/failed-payment';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { awaitsPrice, isBillable, isPayableByCustomer } from '#domain/order/order-balance';
import { resoldUnits } from '#domain/order/resold-units';
import { invitesReview, isLineReceived } from '#domain/order/review';
import type { StoreSettings } from '#domain/settings/store-settings';
import { activePageBus } from '#app/bus/screen-bus';
import { ORDER_CARDS } from '#app/components/order/order-cards';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LinkedTextComponent } from '#app/components/ui/linked-text/linked-text.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { StarRatingComponent } from '#app/components/ui/rating/star-rating.component';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import {
  IonBadge,
  IonButton,
  IonContent,
  IonFooter,
  IonIcon,
  IonSpinner,
  IonToolbar,
  NavController,
} from '#app/platform/ionic';
import { IonRefresher, IonRefresherContent } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import type { AppPath, NavigationArguments } from '#app/platform/navigation/page-navigation';
import { serverValue, whenKnown } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { Reorder } from '#app/services/cart/reorder';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followOrder } from '#app/services/order/follow-order';
import { followPendingPayments } from '#app/services/order/follow-pending-payments';
import { OrderExtras } from '#app/services/order/order-extras';
import { ORDER_HISTORY_ROUTE } from '#app/services/order/order-payment-results';
import { DeliveryProgressComponent } from './delivery-progress.component.ts';
import { OrderSignatureComponent } from './order-signature.component.ts';

/** The longest delay that `setTimeout` supports. */
const MAX_TIMEOUT_MS = 2 ** 31 - 1;

/** One order with all the customer's actions on it. Open it with the order's number: `{ state: { orderId } }`. */
@Component({
  selector: 'app-user-order-details',
  imports: [
    DeliveryProgressComponent,
    EmptyStateComponent,
    IonBadge,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    IonToolbar,
    LinkedTextComponent,
    LoadingStateComponent,
    ORDER_CARDS,
    OrderSignatureComponent,
    PageHeaderComponent,
    StarRatingComponent,
    TranslatePipe,
  ],
  templateUrl: './user-order-details.page.html',
  styleUrl: './user-order-details.page.css',
})
export default class UserOrderDetailsPage {
  private readonly bus = activePageBus('user-order-details-page');
  private readonly clock = inject(ServerClock);
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly extras = inject(OrderExtras);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly navigation = inject(NavController);
  private readonly reorders = inject(Reorder);
  private readonly settings = inject(AdminSettingsService);
  private readonly store = inject(LocalStore);
  private readonly refresher = viewChild(IonRefresher);
  private readonly orderId = Number(navigationState<'user-order-details'>()?.orderId ?? routeRecordId());
  /** Whether the user has gone on to another page, which a late result must not replace. */
  private isLeft = false;
  private readonly storeInfo = serverValue<StoreSettings>();
  private readonly hasAutomaticInvoices = signal(false);
  /** False until the time limit is known, so that no button is offered and withdrawn. */
  private readonly isCancelTimeAvailable = signal(false);
  private readonly isReseller = signal(false);

  protected readonly environment = inject(ConfigService).environment;
  protected readonly historyRoute = ORDER_HISTORY_ROUTE;
  protected readonly orderNumber = this.orderId ? `${this.environment.orderIdPrefix}${this.orderId}` : '';
  /** Undefined until the first response. Null: the customer has no order with this number. */
  protected readonly order = signal<WithId<Order> | null | undefined>(undefined);
  protected readonly isReordering = signal(false);
  /** Stars that were tapped but are not stored yet, by line index. */
  protected readonly chosenStars = signal<Readonly<Record<number, number | undefined>>>({});

  protected readonly hasPaymentFailed = hasPaymentFailed;
  protected readonly invitesReview = invitesReview;
  protected readonly isLineReceived = isLineReceived;
  protected readonly canPay = this.orderHolds(isPayableByCustomer);
  protected readonly canCancel = this.orderHolds(
    order => isCancellableByCustomer(order) && this.isCancelTimeAvailable(),
  );
  protected readonly canReorder = this.orderHolds(
    ({ orderType, products }) =>
      orderType !== 'subscription' && products.some(line => line.orderType !== 'membership'),
  );
  /** A saved resale record keeps the purchase prices, so it has to wait for them. */
  protected readonly canResale = this.orderHolds(order => this.isReseller() && !awaitsPrice(order));
  /** Whether the goods are on their way is shown with the agent. */
  protected readonly deliveryProgress = computed((): LabelKey | undefined => {
    const order = this.order();
    if (!order) return undefined;
    if (awaitsDelivery(order)) return 'USER_ORDER_DETAILS.delivery_not_started';
    const isDelivered = order.status === 'Delivered' && order.deliveryStatus === 'delivered';
    return isDelivered ? 'SHARED.delivered' : undefined;
  });
  protected readonly awaitsInvoice = this.orderHolds(
    order => this.hasAutomaticInvoices() && isBillable(order) && !order.subscription?.purchaseOrderId,
  );

  private readonly pendingPayments = followPendingPayments();
  /** Undefined until it is known, so that nobody is asked to repeat a payment that is still under way. */
  protected readonly awaitsBank = whenKnown(
    this.pendingPayments,
    ids => this.canPay() && ids.includes(this.order()!.id),
  );

  constructor() {
    followOrder(this.orderId, order => this.order.set(order));
    effect(onCleanup => {
      const [order, store] = [this.order(), this.storeInfo()];
      if (!order || !store) return;
      const deadline = cancelDeadline(order.createdAt, store.cancelTimeForUser);
      const remainingMs = deadline - this.clock.now().getTime();
      this.isCancelTimeAvailable.set(remainingMs > 0);
      if (remainingMs <= 0 || remainingMs > MAX_TIMEOUT_MS) return;
      const timer = setTimeout(() => this.isCancelTimeAvailable.set(false), remainingMs);
      onCleanup(() => clearTimeout(timer));
    });
  }

  ionViewWillLeave(): void {
    this.isLeft = true;
  }

  ionViewWillEnter(): void {
    const { bus } = this;
    this.isLeft = false;
    bus.on('user:publishOrderDetailsWithOrderId', ([order]) => {
      if (order && order.orderId !== this.orderId) return; // a response for another page
      this.order.set(order ?? null);
      void this.refresher()?.complete();
    });
    bus.onFailure('user:getOrderDetailsWithOrderId', () => this.refresher()?.complete());
    this.loadOrder();
    void this.errors.guard('user-order-details-page:loadSettings', () => this.loadSettings());
  }

  protected loadOrder(): void {
    if (this.orderId) this.bus.publish('user:getOrderDetailsWithOrderId', this.orderId);
    else this.order.set(null);
  }

  protected open<Path extends AppPath>(path: Path, ...options: NavigationArguments<Path>): void {
    void this.navigation.navigateForward(path, ...options);
  }

  protected openOrderHistory(): void {
    void this.navigation.navigateRoot(ORDER_HISTORY_ROUTE);
  }

  protected goToPrdouctDetails({ parentProductId, productId }: OrderLine): void {
    this.open('product-details', { state: { productId: parentProductId || productId } });
  }

  protected onClickResaleBtn(order: WithId<Order>): void {
    const { id, resale, products } = order;
    this.open('resale-order', {
      state: {
        resale: resale ?? {},
        orderedProducts: products,
        units: resoldUnits(order),
        orderId: id,
        viewBy: 'reseller',
      },
    });
  }

  protected openOrderChatModal({ id, orderId, userId }: WithId<Order>): void {
    void this.modalPages.open('order-chat', { componentProps: { orderDocId: id, orderId, userId } });
  }

  protected async onClickCancelOrder({ status }: Order): Promise<void> {
    const { USER_ORDER_DETAILS, ORDER_DETAILS } = this.labels.labels;
    if (!(await this.dialogs.presentAlertConfirm(USER_ORDER_DETAILS.cancel_sure_alert_msg))) return;
    const reason: string | undefined = await this.modalPages.open('cancelled-reason');
    if (!reason) return;
    await this.dialogs.presentLoading(0, USER_ORDER_DETAILS.cancelling_the_order);
    const { succeeded, error } = await this.bus.request(
      'user:cancelOrderByUser',
      this.orderId,
      reason,
      status,
    );
    if (!succeeded && error.code !== 'conflict') return this.dialogs.presentFailure(error);
    this.loadOrder();
    if (!succeeded) return this.dialogs.presentResult(ORDER_DETAILS.status_conflict_msg, 'warning');
    await this.dialogs.presentAlert(USER_ORDER_DETAILS.order_cancelled_msg, ORDER_HISTORY_ROUTE, 'success');
  }

  /** Shows no loading indicator, which would cover the questions that the cart may ask. */
  protected async reorder({ orderType, products }: Order): Promise<void> {
    if (this.isReordering()) return;
    this.isReordering.set(true);
    const isAdded = await this.reorders.addToCart(products);
    this.isReordering.set(false);
    if (isAdded && !this.isLeft)
      this.open('user-cart', { state: { view: orderType === 'quotation' ? 'quotation' : 'cart' } });
    else if (!isAdded) await this.dialogs.presentFailure();
  }

  protected async reviewOrder({ id }: WithId<Order>): Promise<void> {
    const rating: Order['rating'] | undefined = await this.modalPages.open('rate-order', {
      componentProps: { orderId: id },
    });
    if (rating) this.order.update(order => order && { ...order, rating });
  }

  protected async logRatingChange(
    { id, products }: WithId<Order>,
    index: number,
    rating: number,
  ): Promise<void> {
    const { name, img, productId, parentProductId } = products[index]!;
    this.chosenStars.update(stars => ({ ...stars, [index]: rating }));
    const result: string | undefined = await this.modalPages.open('rate-product', {
      componentProps: {
        parentProductId: parentProductId || productId,
        product: { prodName: name, coverPic: img },
        rating,
        productIndex: index,
        orderId: id,
      },
    });
    if (result === 'order-product') this.loadOrder();
    else this.chosenStars.update(stars => ({ ...stars, [index]: undefined }));
  }

  private async loadSettings(): Promise<void> {
    const subRole = await this.store.get('userSubRole');
    this.isReseller.set(this.environment.resellingFeature && subRole === 'reseller');
    this.storeInfo.set(await this.store.get('storeInfo'));
    const [store, hasInvoices] = await Promise.all([
      this.settings.getStoreInfo(),
      this.extras.hasAutomaticInvoices(),
    ]);
    if (store) this.storeInfo.set(store);
    this.hasAutomaticInvoices.set(hasInvoices);
  }

  /** Returns a signal that is true while an order is shown that meets the condition. */
  private orderHolds(condition: (order: Order) => boolean) {
    return computed(() => {
      const order = this.order();
      return !!order && condition(order);
    });
  }
}
