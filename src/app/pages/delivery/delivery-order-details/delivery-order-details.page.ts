import { Component, computed, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import { canStartDelivery, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import { directionsUrl } from '#domain/order/destination';
import { canMarkUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { orderBalance } from '#domain/order/order-balance';
import type { OrderLine } from '#domain/order/order-line';
import { awaitsDispatch } from '#domain/order/order-status';
import { canChangeStatus } from '#domain/order/status-transitions';
import { priceOfReturns } from '#domain/payment/payment-terms';
import { isPrepaidDelivery } from '#domain/subscription/prepaid-delivery';
import { isReportedByVendor } from '#domain/vendor/vendor-order';
import { activePageBus } from '#app/bus/screen-bus';
import { ORDER_CARDS } from '#app/components/order/order-cards';
import { VendorProgressComponent } from '#app/components/order/vendor-progress/vendor-progress.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { OfflineNoteComponent } from '#app/components/ui/offline-note/offline-note.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent, IonFooter, IonIcon, IonToolbar, NavController } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { followOrder } from '#app/services/order/follow-order';
import { DeliveryActions } from '../delivery-actions.ts';
import { DeliveryStatusComponent } from '../delivery-status.component.ts';

const ORDER_LIST_ROUTE = 'tabs/tabs/delivery-orders';

/** The requests that end in a message and lead back to the list. */
const UPDATES = {
  collectCash: {
    request: 'order:updatePaymentComplete',
    result: 'DELIVERY_ORDER_DETAILS.payment_status_changed_successfully',
  },
  dispatch: {
    request: 'delivery:dispacthOrderByAgent',
    result: 'ORDER_DETAILS.order_dispatched_msg',
  },
  deliver: {
    request: 'delivery:deliverOrderByAgent',
    result: 'ORDER_DETAILS.order_delivered_msg',
  },
} as const;

/** One order as a delivery agent sees it, with the agent's next step in the footer. */
@Component({
  selector: 'app-delivery-order-details',
  imports: [
    ORDER_CARDS,
    DeliveryStatusComponent,
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    LoadingStateComponent,
    LocalDatePipe,
    OfflineNoteComponent,
    PageHeaderComponent,
    TranslatePipe,
    VendorProgressComponent,
  ],
  templateUrl: './delivery-order-details.page.html',
  styleUrl: './delivery-order-details.page.css',
})
export default class DeliveryOrderDetailsPage {
  private readonly actions = inject(DeliveryActions);
  private readonly bus = activePageBus('delivery-order-details-page');
  private readonly dialogs = inject(Dialogs);
  private readonly modalPages = inject(ModalPages);
  private readonly money = inject(MoneyFormat);
  private readonly navigation = inject(NavController);
  private readonly labels = inject(LabelService);
  private isActive = false;
  /** Whether a change is being saved or its result shown. Further taps would hit the order's next step. */
  protected readonly isBusy = signal(false);

  protected readonly environment = inject(ConfigService).environment;
  protected readonly orderListRoute = ORDER_LIST_ROUTE;
  protected readonly orderId =
    Number(navigationState<'delivery-order-details'>()?.orderId ?? routeRecordId()) || 0;
  protected readonly canMarkUnavailable = canMarkUnavailable;
  protected readonly isPrepaidDelivery = isPrepaidDelivery;
  protected readonly isReportedByVendor = isReportedByVendor;
  protected readonly orderBalance = orderBalance;
  protected readonly directionsUrl = directionsUrl;

  /** Undefined while loading, and null if no order has this number. */
  protected readonly order = signal<WithId<Order> | null | undefined>(undefined);
  protected readonly isOwn = computed(() => {
    const order = this.order();
    return !!order && this.actions.isOwn(order);
  });
  protected readonly nextStep = computed(() => {
    const order = this.order();
    return order && this.isOwn() ? this.findNextStep(order) : undefined;
  });

  constructor() {
    followOrder(this.orderId, order => this.order.set(order));
  }

  ionViewWillEnter(): void {
    this.isActive = true;
    this.isBusy.set(false);
    this.bus.on('user:publishOrderDetailsWithOrderId', ([order]) => {
      if (!order || order.orderId === this.orderId) this.order.set(order ?? null);
    });
    this.loadOrder();
  }

  ionViewWillLeave(): void {
    this.isActive = false;
  }

  protected loadOrder(): void {
    if (this.isActive) this.bus.publish('user:getOrderDetailsWithOrderId', this.orderId);
  }

  protected async update(kind: keyof typeof UPDATES): Promise<void> {
    const { request, result } = UPDATES[kind];
    this.isBusy.set(true);
    const outcome = await this.actions.request(request, this.orderId);
    this.loadOrder();
    if (!outcome?.succeeded) return this.isBusy.set(false);
    await this.dialogs.presentFinalResult(this.labels.get(result), 'success');
    if (this.isActive) await this.navigation.navigateRoot(ORDER_LIST_ROUTE);
  }

  /**
   * A customer who has reported a payment may have paid at the door, but not in cash. One who has returned items may have paid more
   * before.
   */
  protected async collectCash(order: Order): Promise<void> {
    const amount = this.money.format(orderBalance(order).cashToCollect)!;
    const question = this.labels.get('DELIVERY_ORDER_DETAILS.has_received_cash', { amount });
    const isCertain = !order.claim && !priceOfReturns(order);
    if (isCertain || (await this.dialogs.presentAlertConfirm(question))) await this.update('collectCash');
  }

  protected async editOrder(order: Order): Promise<void> {
    if (await this.modalPages.open('edit-order', { componentProps: { order } })) this.loadOrder();
  }

  protected goToPrdouctDetails({ productId, parentProductId }: OrderLine): void {
    void this.navigation.navigateForward('product-details', {
      state: { productId: parentProductId || productId },
    });
  }

  private findNextStep(order: Order): { label: LabelKey; run: () => Promise<void> } | undefined {
    const hasNavigation = this.actions.hasNavigation();
    if (hasNavigation) {
      const run = () => this.actions.navigate(order).then(() => this.loadOrder());
      if (canStartDelivery(order)) return { label: 'DELIVERY_ORDER_DETAILS.start_navigation', run };
      if (isDeliveryInProgress(order)) return { label: 'DELIVERY_ORDER_DETAILS.continue_navigation', run };
    } else if (hasNavigation === false) {
      if (awaitsDispatch(order) && canChangeStatus(order, 'deliveryAgent', 'Dispatched'))
        return { label: 'SHARED.dispatched', run: () => this.update('dispatch') };
      if (canChangeStatus(order, 'deliveryAgent', 'Delivered'))
        return { label: 'SHARED.delivered', run: () => this.update('deliver') };
    }
    return undefined;
  }
}
