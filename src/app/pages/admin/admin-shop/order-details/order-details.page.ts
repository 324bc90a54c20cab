import { Component, computed, inject, signal } from '@angular/core';
import { ellipsisVertical } from 'ionicons/icons';
import type { WithId } from '#domain/cloud/values';
import { isActiveAgent } from '#domain/delivery/delivery-agent';
import {
  awaitsNewAgent,
  findAgentTask,
  isAssignedTo,
  isDeliveryInProgress,
} from '#domain/delivery/delivery-status';
import { directionsUrl, isStorePickup } from '#domain/order/destination';
import {
  canChangePieces,
  canMarkUnavailable,
  changePieces,
  maxPieces,
  type LineCounts,
} from '#domain/order/edit-order';
import { hasPaymentFailed } from '#domain/order/failed-payment';
import { priceOfReturns } from '#domain/payment/payment-terms';
import { isPrepaidDelivery } from '#domain/subscription/prepaid-delivery';
import type { Order, OrderStatus } from '#domain/order/order';
import {
  answerableAmounts,
  awaitsPrice,
  canRequestPayment,
  isPayable,
  orderBalance,
  owedByHand,
  recordedByHand,
  type PaymentAnswer,
  type RefundOutcome,
} from '#domain/order/order-balance';
import type { OrderLine } from '#domain/order/order-line';
import { isOpenOrder, isUnderWay, regularSteps, voidedStatuses } from '#domain/order/order-status';
import { canChangeStatus, MAX_ORDER_NOTE_LENGTH, nextStatuses } from '#domain/order/status-transitions';
import type { User } from '#domain/user/user';
import { resoldUnits } from '#domain/order/resold-units';
import {
  canCorrectReturn,
  endsWithReturn,
  findOnlyPiece,
  hasReturnableItems,
  isWhollyReturned,
  newlyReturnedLines,
} from '#domain/order/returned-items';
import { activePageBus } from '#app/bus/screen-bus';
import type { Message } from '#app/components/admin/admin-actions';
import { ADMIN_KIT, AdminActions } from '#app/components/admin/index';
import { ORDER_CARDS } from '#app/components/order/order-cards';
import { OrderStatusComponent } from '#app/components/order/order-status/order-status.component';
import { VendorProgressComponent } from '#app/components/order/vendor-progress/vendor-progress.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { LinkedTextComponent } from '#app/components/ui/linked-text/linked-text.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IsolatePipe } from '#app/components/ui/pipes/isolate.pipe';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { QuantityStepperComponent } from '#app/components/ui/quantity-stepper/quantity-stepper.component';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { ConfigService } from '#app/platform/config/config.service';
import { ignoreSecondTap } from '#app/platform/device/ignore-second-tap';
import { IonBadge, IonButton, IonContent, IonFooter, IonIcon, NavController } from '#app/platform/ionic';
import { IonSelect, IonSelectOption } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { serverValue } from '#app/platform/signals/server-value';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { findRejection, isRejectedAs } from '#app/services/order/find-rejection';
import { followOrder } from '#app/services/order/follow-order';
import { ManagerAccess } from '#app/services/shared/manager-access';
import { OrderAdministration } from '#app/services/user/order-administration';
import { RefundPrompt } from './refund-prompt.ts';

const ORDER_LIST_ROUTE = 'tabs/tabs/admin-orders';

/** The footer button for each status that the shop can set, and what follows its success. */
const STATUS_ACTIONS = {
  Rejected: {
    label: 'ORDER_DETAILS.reject',
    result: 'ORDER_DETAILS.order_rejected_msg',
  },
  Confirmed: {
    label: 'ORDER_DETAILS.confirm',
    result: 'ORDER_DETAILS.order_confirmed_msg',
  },
  Cancelled: {
    label: 'ORDER_DETAILS.cancel',
    result: 'ORDER_DETAILS.order_cancelled_msg',
  },
  Dispatched: {
    label: 'SHARED.dispatched',
    result: 'ORDER_DETAILS.order_dispatched_msg',
  },
  Delivered: {
    label: 'SHARED.delivered',
    result: 'ORDER_DETAILS.order_delivered_msg',
  },
  Returned: {
    label: 'SHARED.returned',
    result: 'ORDER_DETAILS.order_returned_msg',
  },
} as const satisfies Record<Exclude<OrderStatus, 'Pending'>, { label: LabelKey; result: LabelKey }>;

type TargetStatus = keyof typeof STATUS_ACTIONS;

/** One order as staff see it, with the actions that its status allows. */
@Component({
  selector: 'app-order-details',
  imports: [
    ADMIN_KIT,
    ORDER_CARDS,
    EmptyStateComponent,
    FieldErrorComponent,
    IonBadge,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonSelect,
    IonSelectOption,
    IsolatePipe,
    LinkedTextComponent,
    LocalDatePipe,
    OrderStatusComponent,
    PageHeaderComponent,
    QuantityStepperComponent,
    StatusChipComponent,
    TranslatePipe,
    VendorProgressComponent,
  ],
  host: { class: 'wide-page' },
  templateUrl: './order-details.page.html',
  styleUrl: './order-details.page.css',
})
export default class OrderDetailsPage {
  private readonly actions = inject(AdminActions);
  private readonly actionSheets = inject(ActionSheets);
  private readonly bus = activePageBus('order-details-page');
  private readonly dialogs = inject(Dialogs);
  private readonly modalPages = inject(ModalPages);
  private readonly managers = inject(ManagerAccess);
  private readonly navigation = inject(NavController);
  private readonly orders = inject(OrderAdministration);
  private readonly refundPrompt = inject(RefundPrompt);
  private readonly labels = inject(LabelService);
  private isActive = false;
  /** Whether a change is being saved or its result shown. The buttons that change the status are disabled then. */
  protected readonly isBusy = signal(false);

  protected readonly orderListRoute = ORDER_LIST_ROUTE;
  protected readonly optionsIcon = ellipsisVertical;
  protected readonly awaitsNewAgent = awaitsNewAgent;
  protected readonly findAgentTask = findAgentTask;
  protected readonly isDeliveryInProgress = isDeliveryInProgress;
  protected readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  protected readonly orderId = Number(navigationState<'order-details'>()?.orderId ?? routeRecordId()) || 0;

  /** Undefined while loading, and null if no order has this number. */
  protected readonly storedOrder = signal<WithId<Order> | null | undefined>(undefined);
  /** The numbers of pieces that the user has changed. They are stored when the order is confirmed. */
  private readonly pieces = signal<LineCounts>({});
  /** Shown once it is known what the user may do with it, so that no control appears later and moves the others. */
  protected readonly order = computed(() => {
    if (this.canManage() === undefined) return undefined;
    const order = this.storedOrder();
    return order && canChangePieces(order) ? { ...order, ...changePieces(order, this.pieces()) } : order;
  });
  protected readonly message = signal('');
  protected readonly messageError = signal<FieldError | undefined>(undefined);
  /** Undefined while loading. */
  protected readonly allDeliveryAgents = signal<readonly WithId<User>[] | undefined>(undefined);
  /** Empty after the agent has rejected the order, so that the same agent can be chosen again. */
  protected readonly assignedAgentId = computed(() => {
    const { deliveryAgentId = '', deliveryStatus } = this.order() ?? {};
    return isAssignedTo({ deliveryAgentId, deliveryStatus }, deliveryAgentId) ? deliveryAgentId : '';
  });
  /** Why the order's last agent does not deliver it. Missing if the agent is back since, and the order was not rejected. */
  protected readonly refusal = computed((): LabelKey | undefined => {
    const { deliveryAgentId, isAgentUnavailable } = this.order() ?? {};
    const agent = this.allDeliveryAgents()?.find(({ id }) => id === deliveryAgentId);
    if (!agent || this.assignedAgentId()) return undefined;
    if (!isActiveAgent(agent)) return 'ADMIN_ALLUSERS.blocked';
    return isAgentUnavailable ? undefined : 'SHARED.rejected';
  });
  /** False for a manager who came from the chat or the user list without the permission for orders. */
  protected readonly canManage = serverValue<boolean>();

  protected readonly statusButtons = computed(() => {
    const order = this.order();
    const statuses = order && this.canManage() ? (nextStatuses(order, 'admin') as TargetStatus[]) : [];
    const isOffered = (status: TargetStatus) => status !== 'Returned' || hasReturnableItems(order!);
    return statuses.filter(isOffered).map(status => ({
      status,
      label: STATUS_ACTIONS[status].label,
      fill: regularSteps.includes(status) ? 'solid' : 'outline',
    }));
  });
  protected readonly canDispatch = computed(() =>
    this.statusButtons().some(({ status }) => status === 'Dispatched'),
  );

  /** What puts a wrong answer about a payment right, in any status. What the customer has reported is answered first. */
  protected readonly paymentCorrections = computed(() => {
    const order = this.order();
    if (!order || !this.canManage() || order.claim) return [];
    const { record_payment, payment_not_received, enter_refund_amount } = this.labels.labels.ORDER_DETAILS;
    const isOffered = isPayable(order) && order.payment.mode !== 'cash';
    const canRecord = !isOffered && !isPrepaidDelivery(order);
    const amounts = answerableAmounts(order);
    const answer = amounts.notPaidTwice ? 'notPaidTwice' : 'takenBack';
    const takeBack = () => void this.takeBackPayment(amounts[answer], answer);
    return [
      ...(canRecord ? [{ text: record_payment, handler: () => void this.recordPayment(order) }] : []),
      ...(canCorrectReturn(order)
        ? [{ text: enter_refund_amount, handler: () => void this.recordReturn(order, order.returned!) }]
        : []),
      ...(amounts[answer] ? [{ text: payment_not_received, role: 'destructive', handler: takeBack }] : []),
    ];
  });

  protected readonly directionsUrl = directionsUrl;
  protected readonly isOpenOrder = isOpenOrder;
  protected readonly isUnderWay = isUnderWay;
  protected readonly isActiveAgent = isActiveAgent;
  protected readonly isStorePickup = isStorePickup;
  protected readonly canChangePieces = canChangePieces;
  protected readonly canMarkUnavailable = canMarkUnavailable;
  protected readonly isPrepaidDelivery = isPrepaidDelivery;
  protected readonly canRequestPayment = canRequestPayment;
  protected readonly hasPaymentFailed = hasPaymentFailed;
  protected readonly isPayable = isPayable;
  protected readonly owedByHand = owedByHand;
  protected readonly priceOfReturns = priceOfReturns;

  constructor() {
    followOrder(this.orderId, order => this.storedOrder.set(order));
  }

  ionViewWillEnter(): void {
    this.isActive = true;
    this.isBusy.set(false);
    this.pieces.set({});
    this.bus.on('user:publishOrderDetailsWithOrderId', ([order]) => {
      if (!order || order.orderId === this.orderId) this.storedOrder.set(order ?? null);
    });
    this.bus.on('user:publishAllDeliveryAgents', agents => this.allDeliveryAgents.set(agents));
    this.bus.on('user:noDeliveryAgents', () => this.allDeliveryAgents.set([]));
    this.loadOrder();
    void this.checkPermission();
  }

  ionViewWillLeave(): void {
    this.isActive = false;
  }

  private async checkPermission(): Promise<void> {
    this.canManage.set(await this.managers.hasPermission('admin-orders'));
    if (this.canManage()) this.bus.publish('user:getAllDeliveryAgents');
  }

  protected loadOrder(): void {
    this.bus.publish('user:getOrderDetailsWithOrderId', this.orderId);
  }

  protected async changeStatus(order: WithId<Order>, status: TargetStatus): Promise<void> {
    if (status === 'Returned') return this.returnItems(order);
    if (status === 'Confirmed' && awaitsPrice(order)) {
      await this.dialogs.presentAlert(
        this.labels.get('ORDER_DETAILS.enter_price_first'),
        undefined,
        'warning',
      );
      return;
    }
    await this.sendStatus(order, status, await this.buildStatusRequest(order, status));
  }

  /** Asks where a refund goes, and changes the status. Does nothing without a request, because the user has backed out. */
  private async sendStatus(order: Order, status: TargetStatus, request?: Message): Promise<void> {
    if (!request) return;
    // The agent may have collected the cash while the reason was entered.
    const latest = this.storedOrder() ?? order;
    const refund = voidedStatuses.includes(status) ? owedByHand({ ...latest, status }) : 0;
    const creditsRefund = refund > 0 ? await this.refundPrompt.askForWallet(refund) : false;
    if (creditsRefund === undefined || !(await this.send(...request))) return;
    if (creditsRefund) await this.send('user:recordManualRefund', this.orderId, refund, 'toWallet');
    await this.finish(STATUS_ACTIONS[status].result);
  }

  /** Asks staff about a payment that only the customer reports. */
  protected async reviewClaim(order: WithId<Order>): Promise<void> {
    const answer = await this.refundPrompt.askAboutClaim(answerableAmounts(order));
    if (!answer) return;
    if (!(await this.send('user:reviewManualPayment', this.orderId, order.claim!.amount, answer))) return;
    const isUnpaid = orderBalance(order).due > 0;
    if (answer !== 'refused' || !isUnpaid || !canChangeStatus(order, 'admin', 'Cancelled')) return;
    const question = this.labels.get('ORDER_DETAILS.cancel_unpaid_order');
    if (await this.dialogs.presentAlertConfirm(question, { isDestructive: true }))
      await this.sendStatus(order, 'Cancelled', await this.buildCancellation(order));
  }

  protected async settleRefund(order: Order, outcome: RefundOutcome): Promise<void> {
    const owed = owedByHand(order);
    if (await this.refundPrompt.confirmOutcome(outcome, owed))
      await this.send('user:recordManualRefund', this.orderId, owed, outcome);
  }

  /** First records the cash that an agent has collected, because less is due after the return. */
  private async returnItems(order: WithId<Order>): Promise<void> {
    const { cashToCollect } = orderBalance(order);
    const isPaid = cashToCollect > 0 && (await this.refundPrompt.askWhetherPaid(cashToCollect));
    if (isPaid === undefined) return;
    if (isPaid && !(await this.send('order:updatePaymentComplete', this.orderId))) return;
    const returned: LineCounts | undefined =
      findOnlyPiece(order) ?? (await this.modalPages.open('return-items', { componentProps: { order } }));
    if (returned) await this.recordReturn(order, returned);
  }

  /** Asks whether returned goods can be sold again, and how much goes back. The amount for earlier ones can be corrected. */
  private async recordReturn(order: WithId<Order>, returned: LineCounts): Promise<void> {
    const hasGoods = newlyReturnedLines(order, returned).some(line => !endsWithReturn(line));
    const restock = !hasGoods || (await this.refundPrompt.askWhetherSellable());
    // The cash may have been recorded since.
    const latest = this.storedOrder() ?? order;
    const refund = restock === undefined ? undefined : await this.refundPrompt.ask(latest, returned);
    if (!refund) return;
    const { amount, toWallet } = refund;
    const details = { returned, toWallet, restock };
    if (!(await this.send('user:returnOrderByAdmin', this.orderId, amount, order, details))) return;
    if (order.status === 'Delivered' && isWhollyReturned(order, returned))
      await this.finish(STATUS_ACTIONS.Returned.result);
    else this.actions.report(true, 'SHARED.data_saved');
  }

  protected async sendPaymentRequest({ userId }: Order): Promise<void> {
    if (await this.send('order:sendPaymentRequest', this.orderId, userId))
      this.actions.report(true, 'ORDER_DETAILS.payment_request_send_msg');
  }

  /** Records the cash that the customer has agreed to pay, without a question. */
  protected async onClickUpdatePaymentComplete(): Promise<void> {
    if (await this.send('order:updatePaymentComplete', this.orderId))
      await this.finish('ORDER_DETAILS.payment_status_changed_msg');
  }

  protected async recordPayment(order: Order): Promise<void> {
    const amount = await this.refundPrompt.askReceived(orderBalance(order).due);
    if (
      amount &&
      (await this.send('order:updatePaymentComplete', this.orderId, amount, recordedByHand(order)))
    )
      this.actions.report(true, 'SHARED.data_saved');
  }

  protected showPaymentCorrections(): Promise<void> {
    const { ADMIN_CHAT, SHARED } = this.labels.labels;
    return this.actionSheets.present({
      header: ADMIN_CHAT.options,
      buttons: [...this.paymentCorrections(), { text: SHARED.cancel, role: 'cancel' }],
    });
  }

  /** Takes back a payment that staff or an agent have recorded by mistake. */
  private async takeBackPayment(amount: number, answer: PaymentAnswer): Promise<void> {
    if ((await this.refundPrompt.askWhetherArrived(amount)) === false)
      await this.send('user:reviewManualPayment', this.orderId, amount, answer);
  }

  protected async onChangeDeliveryAgent(select: IonSelect): Promise<void> {
    ignoreSecondTap(); // a double tap would hit the button below the list, such as "Dispatched"
    if (await this.send('user:assignDeliveryAgent', select.value, this.orderId))
      this.actions.report(true, 'ORDER_DETAILS.delivery_agent_assigned_msg');
    else select.value = this.assignedAgentId();
  }

  protected onSetupDeliveryAgent(): void {
    void this.navigation.navigateRoot('tabs/tabs/admin-allusers');
  }

  protected async generateInvoice({ id }: WithId<Order>): Promise<void> {
    if (this.isBusy()) return;
    this.isBusy.set(true);
    await this.dialogs.presentLoading(0, this.labels.get('ORDER_DETAILS.generating_invoice'));
    const { status } = await this.orders.generateInvoice(id);
    await this.dialogs.dismissLoading();
    this.isBusy.set(false);
    this.loadOrder();
    this.actions.report(
      status === 'generated',
      'ORDER_DETAILS.invoice_gen_success',
      'ORDER_DETAILS.invoice_gen_failed',
    );
  }

  protected async editOrder(order: Order): Promise<void> {
    if (await this.modalPages.open('edit-order', { componentProps: { order } })) this.loadOrder();
  }

  protected openOrderChat({ id, orderId, userId }: WithId<Order>): void {
    const componentProps = { orderDocId: id, orderId, userId, side: 'admin' } as const;
    void this.modalPages.open('order-chat', { componentProps });
  }

  /** The shown line may contain fewer pieces already. */
  protected maxPieces(index: number): number {
    const order = this.storedOrder()!;
    return maxPieces(order, order.products[index]!);
  }

  protected setPieces(index: number, pieces: number): void {
    this.pieces.update(counts => ({ ...counts, [index]: pieces }));
  }

  protected goToPrdouctDetails({ productId, parentProductId }: OrderLine): void {
    const state = parentProductId
      ? { optionId: productId, productId: parentProductId, isOptionProduct: true }
      : { productId };
    void this.navigation.navigateForward('new-product', { state });
  }

  protected onClickResaleBtn(order: WithId<Order>): void {
    const state = {
      resale: order.resale,
      orderedProducts: order.products,
      units: resoldUnits(order),
      orderId: order.id,
      viewBy: 'admin',
    } as const;
    void this.navigation.navigateForward('resale-order', { state });
  }

  protected onClickTrackOrder({ orderId, deliveryAgentId: agentId, deliveryLatLng }: Order): void {
    void this.navigation.navigateForward('location-map', { state: { orderId, agentId, deliveryLatLng } });
  }

  /** Asks what the change needs. Returns undefined if the user backs out. */
  private async buildStatusRequest(
    order: WithId<Order>,
    status: Exclude<TargetStatus, 'Returned'>,
  ): Promise<Message | undefined> {
    const { orderId } = this;
    switch (status) {
      case 'Confirmed':
        return ['user:confirmOrderByAdmin', order, orderId];
      case 'Dispatched': {
        const message = findExcessLength(this.labels, this.message(), MAX_ORDER_NOTE_LENGTH);
        if (!message) return ['user:dispatchOrderByAdmin', orderId, this.message()];
        this.messageError.set({ field: 'message', message });
        return undefined;
      }
      case 'Delivered':
        return ['user:deliverOrderByAdmin', orderId];
      case 'Rejected':
        return (await this.confirm('ORDER_DETAILS.order_reject_sure_alert_msg'))
          ? ['user:rejectOrderByAdmin', orderId]
          : undefined;
      case 'Cancelled':
        return (await this.confirm('ORDER_DETAILS.order_cancel_sure_alert_msg'))
          ? this.buildCancellation(order)
          : undefined;
    }
  }

  private async buildCancellation({ status }: Order): Promise<Message | undefined> {
    const reason: string | undefined = await this.modalPages.open('cancelled-reason');
    return reason ? ['user:cancelOrderByAdmin', this.orderId, reason, status] : undefined;
  }

  private confirm(question: LabelKey): Promise<boolean> {
    const confirm = this.labels.get('ORDER_DETAILS.yes');
    return this.dialogs.presentAlertConfirm(this.labels.get(question), { confirm, isDestructive: true });
  }

  /** Sends one request at a time, reloads the order and reports a failure. Returns whether to report a success. */
  private async send(...request: Message): Promise<boolean> {
    if (this.isBusy()) return false;
    this.isBusy.set(true);
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.actions.request(...request);
    await this.dialogs.dismissLoading();
    this.isBusy.set(false);
    if (!this.isActive) return false;
    this.loadOrder();
    if (isRejectedAs('already-paid', error))
      await this.dialogs.presentResult(this.labels.get('ORDER_DETAILS.already_paid_msg'), 'warning');
    else if (findRejection(error) === 'not-enough-left')
      await this.dialogs.presentResult(this.labels.get('ORDER_DETAILS.items_sold_out_msg'), 'warning');
    else if (error?.code === 'conflict')
      await this.dialogs.presentResult(this.labels.get('ORDER_DETAILS.status_conflict_msg'), 'warning');
    else if (!succeeded) await this.dialogs.presentFailure(error);
    return succeeded;
  }

  /** Shows the result and leaves the page. Until then, further taps would hit the buttons of the new status. */
  private async finish(result: LabelKey): Promise<void> {
    this.isBusy.set(true);
    await this.dialogs.presentFinalResult(this.labels.get(result), 'success');
    if (this.isActive) await this.navigation.navigateRoot(ORDER_LIST_ROUTE);
  }
}
