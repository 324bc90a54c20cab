import { inject, Service } from '@angular/core';
import type { Order, PaymentMode } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { GatewayName } from '#domain/payment/gateways';
import type { OrderPaymentChoices, PaymentResult, RazorpayMethod } from '#domain/payment/payment-attempt';
import { amountDue } from '#domain/payment/payment-terms';
import { readSettings } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import type { AppPath, NavigationArguments } from '#app/platform/navigation/page-navigation';
import type { DialogTone } from '../dialogs/dialog-options.ts';
import { Dialogs } from '../dialogs/dialogs.ts';
import { GatewayCheckout, type CheckoutRequest, type PaymentOutcome } from '../payment/gateway-checkout.ts';
import { concernsItems, findRejection, isRejectedAs } from './find-rejection.ts';
import type { OrderToPay } from './order-payment.topics.ts';
import { OrderSubmitter, type OrderWriter } from './order-submitter.ts';
import type { OrderAwaitingPayment } from './order.topics.ts';
import { rejectionMessage } from './rejection-message.ts';

export const ORDER_HISTORY_ROUTE = 'tabs/tabs/user-order-history';

const PROOF_FOLDERS = { upiManual: 'upiManualPayment', custom: 'customPayment' };

/** The customer cannot change the items of a stored order, but learns for these reasons why it cannot be paid now. */
const explainedRejections: readonly OrderRejection[] = [
  'delivery-time-taken',
  'shop-closed',
  'coupon-expired',
  'coupon-used-up',
  'coupon-not-valid',
  'too-many-orders',
  'too-much-unpaid',
];

/** Pays new and existing orders in every mode, and tells the customer the outcome. */
@Service()
export class OrderPayments {
  private readonly bus = serviceBus('order-service');
  private readonly checkout = inject(GatewayCheckout);
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly orders = inject(OrderSubmitter);
  /** From the start of a payment until the customer has left its page. */
  isPaying = false;

  initializeSubscriptions(): void {
    const { bus } = this;
    for (const prefix of ['', 'ac_'] as const) {
      bus.on(`order:${prefix}payWithCash`, order => this.payWithCash(order));
      bus.on(`order:${prefix}completePaymentWithWallet`, order => this.payWithWallet(order));
      bus.on(`order:${prefix}payWithPaytm`, order => this.payWithGateway(order, 'paytm'));
      bus.on(`order:${prefix}payWithRazorPay`, (order, _, method) =>
        this.payWithGateway(order, 'razorpay', method),
      );
    }
    bus.on('order:ac_payWithUPIManual', (order, upiManual) =>
      this.openProofPage(order, () =>
        this.leavePaymentPage('upi-manual-payment', { state: { order, upiManual } }),
      ),
    );
    bus.on('order:ac_payWithCustomOption', (order, customOption) =>
      this.openProofPage(order, () =>
        this.leavePaymentPage('custom-payment-option', { state: { order, customOption } }),
      ),
    );
    bus.on('order:ac_completeUPIManualPayment', (order, image) =>
      this.submitProof(order, 'upiManual', image),
    );
    bus.on('order:ac_completeCustomOptionPayment', (order, { image, textDetails }) =>
      this.submitProof(order, 'custom', image, textDetails),
    );
    for (const action of ['sendPaymentRequest', 'updatePaymentComplete'] as const)
      bus.on(`order:${action}`, async (...[orderId]) => {
        await this.functions.call(`payments-${action}`, { orderId });
        bus.publish(`order:${action}Success`);
      });
  }

  payWithGateway(order: OrderToPay, gateway: GatewayName, method?: RazorpayMethod): Promise<void> {
    const amount = amountDue(order, order);
    const prepare = async (): Promise<CheckoutRequest> => {
      const purpose = { type: 'order', order: await this.ac_prepareOrderForPayment(order) } as const;
      return { gateway, purpose, amount, method, isNewOrder: !order.id };
    };
    return this.run('payWithGateway', order, async () => {
      if (gateway !== 'stripe') await this.dialogs.presentLoading();
      const outcome = await (gateway === 'stripe'
        ? this.checkout.payByCard(amount, prepare)
        : this.checkout.pay(prepare));
      if (outcome) await this.presentOutcome(order, gateway, outcome);
    });
  }

  /** Shows the result of a payment. However the dialog is closed, the customer goes on to their orders. */
  async presentResult(message: string, tone: DialogTone): Promise<void> {
    await this.dialogs.presentFinalResult(message, tone);
    await this.leavePaymentPage(ORDER_HISTORY_ROUTE);
  }

  /** Says why a new order cannot be paid as it is, and has the customer review its products in the cart. */
  async presentCartChange(message: string): Promise<void> {
    await this.dialogs.presentFinalResult(message, 'warning');
    await this.leavePaymentPage('user-cart', { state: { view: 'cart' } });
  }

  /**
   * Returns the number of an order that is already stored, although the payment page holds it as a new one. This
   * happens when the page is reloaded during a payment, as phones do with a tab that was in the background.
   */
  async findOrderNumber({ userId, msgId }: OrderAwaitingPayment): Promise<number | undefined> {
    const message = await this.errors.guard('order-service:findOrderNumber', () =>
      this.documents.read(`chats/${userId}/messages/${msgId}`),
    );
    return message?.type === 'order' ? message.orderId : undefined;
  }

  /** Replaces the page in the browser's history, so that going back does not ask for the same payment again. */
  async leavePaymentPage<Path extends AppPath>(
    path: Path,
    ...[options]: NavigationArguments<Path>
  ): Promise<void> {
    // The added options leave the state as it was, which the compiler cannot tell for any `Path`.
    const target = [{ ...options, replaceUrl: true, animationDirection: 'forward' }] as unknown;
    await this.navigation.navigateRoot(path, ...(target as NavigationArguments<Path>));
  }

  private payWithCash(order: OrderToPay): Promise<void> {
    return this.run('payWithCash', order, async () => {
      await this.dialogs.presentLoading();
      if (order.id) {
        await this.settle(order, 'cash', choices => this.functions.call('payments-paymentWithCash', choices));
        this.bus.publish('order:modeSetToCashSuccess');
        return this.presentResult(this.labels.labels.ORDER_PAYMENT.payment_mode_to_cash_msg, 'success');
      }
      await this.ac_prepareOrderForPayment(order, (id, newOrder) =>
        this.functions.call('payments-ac_paymentWithCash', { ...newOrder, id }),
      );
      this.bus.publish('order:ac_modeSetToCashSuccess');
      await this.presentPaid(order);
    });
  }

  private payWithWallet(order: OrderToPay): Promise<void> {
    return this.run('completePaymentWithWallet', order, async () => {
      await this.dialogs.presentLoading();
      const name = order.id ? 'payments-completePaymentWithWallet' : 'wallet-orderPaymentWithWallet';
      await this.settle(order, 'wallet', choices => this.functions.call(name, choices));
      this.bus.publish(`order:${order.id ? '' : 'ac_'}completePaymentWithWalletSuccess`);
      await this.presentPaid(order);
    });
  }

  private openProofPage(order: OrderToPay, open: () => Promise<void>): Promise<void> {
    return this.run('openProofPage', order, async () => {
      await this.dialogs.presentLoading();
      await this.ac_prepareOrderForPayment(order);
      await this.dialogs.dismissLoading();
      await open();
    });
  }

  private submitProof(
    order: OrderToPay,
    mode: 'upiManual' | 'custom',
    image: string,
    textDetails = '',
  ): Promise<void> {
    const submit = async () => {
      await this.dialogs.presentLoading();
      const path = `${PROOF_FOLDERS[mode]}/${order.id ?? order.orderDocId!}/image/${Date.now()}.png`;
      const screenshot = image && (await this.files.upload(path, image));
      const result = await this.settle(order, mode, choices =>
        this.functions.call('payments-completeManualPayment', {
          order: choices,
          mode,
          screenshot,
          textDetails,
        }),
      );
      const { ORDER_SERVICE, PAYMENT } = this.labels.labels;
      if (result?.status === 'pending') await this.presentResult(PAYMENT.proof_received, 'info');
      else await this.presentResult(ORDER_SERVICE.order_has_been_placed_successfully, 'success');
    };
    return this.run('completeManualPayment', order, submit, error => this.handleProofFailure(order, error));
  }

  /** Stores a new order, once, and returns what the server needs to know of the customer's choices. */
  private async ac_prepareOrderForPayment(
    order: OrderToPay,
    write?: OrderWriter,
  ): Promise<OrderPaymentChoices> {
    if (!order.id && !order.orderDocId) {
      const { listOfCommentImages = {}, ...fields } = order;
      const id = await this.orders.submit(fields, write).catch((error: unknown) => {
        if (!findRejection(error)) void this.orders.recoverUnconfirmed(listOfCommentImages);
        throw error;
      });
      order.orderDocId = id;
      delete order.listOfCommentImages;
      void this.orders.finish({ id, products: order.products }, listOfCommentImages);
    }
    const { totalAmountToPaid, walletAmount, cashbackAmount, partialPayment, scheduledDate, scheduledTime } =
      order;
    return {
      id: order.id ?? order.orderDocId!,
      ...{ totalAmountToPaid, walletAmount, cashbackAmount, partialPayment },
      ...(order.id && { scheduledDate, scheduledTime }),
    };
  }

  /**
   * Calls a function that records a payment at once. If only its response was lost, the payment counts, and the result is
   * undefined.
   */
  private async settle(
    order: OrderToPay,
    mode: PaymentMode,
    pay: (choices: OrderPaymentChoices) => Promise<PaymentResult>,
  ): Promise<PaymentResult | undefined> {
    const choices = await this.ac_prepareOrderForPayment(order);
    try {
      return await pay(choices);
    } catch (error) {
      const stored =
        order.payment.mode === mode ? undefined : await this.documents.read(`orders/${choices.id}`);
      if (stored?.payment.mode !== mode) throw error;
      return undefined;
    }
  }

  private presentPaid({ id }: OrderToPay): Promise<void> {
    const { payment_is_successful, order_has_been_placed_successfully } = this.labels.labels.ORDER_SERVICE;
    return this.presentResult(id ? payment_is_successful : order_has_been_placed_successfully, 'success');
  }

  private async presentOutcome(
    order: OrderToPay,
    gateway: GatewayName,
    outcome: PaymentOutcome,
  ): Promise<void> {
    const { ORDER_SERVICE, PAYMENT } = this.labels.labels;
    if (outcome === 'pending') return this.presentResult(PAYMENT.not_confirmed_yet, 'info');
    if (outcome === 'paid') return this.presentPaid(order);
    const isQuietExit = outcome === 'abandoned' && (gateway === 'razorpay' || gateway === 'paypal');
    if (!isQuietExit) await this.presentResult(ORDER_SERVICE.payment_failed_msg, 'failure');
    else if (!order.id) await this.leavePaymentPage(ORDER_HISTORY_ROUTE);
  }

  /** Runs one payment at a time. `name` identifies it in the error log. */
  private async run(
    name: string,
    order: OrderToPay,
    payment: () => Promise<void>,
    handleFailure = (error: unknown) => this.handlePaymentFailure(order, error),
  ): Promise<void> {
    if (this.isPaying) return;
    this.isPaying = true;
    try {
      await payment();
    } catch (error) {
      this.errors.log(error, `order-service:${name}`);
      await handleFailure(error);
    } finally {
      this.isPaying = false;
    }
  }

  private async handlePaymentFailure(order: OrderToPay, error: unknown): Promise<void> {
    if (order.orderDocId) void this.paymentFailedUpdate(order.orderDocId);
    // Paid on another device, or cancelled by the shop. Nothing has been taken now.
    if (isRejectedAs('not-payable', error))
      await this.presentResult(this.labels.labels.PAYMENT.nothing_to_pay, 'info');
    else await this.presentFailureAlert(order, error);
  }

  /** The order stays pending, because the customer may already have transferred the money. */
  private async handleProofFailure(order: OrderToPay, error: unknown): Promise<void> {
    const isRejected = isRejectedAs('not-payable', error) || findRejection(error) !== undefined;
    if (isRejected) await this.presentFailureAlert(order, error);
    else await this.dialogs.presentFailure(); // the proof stays on its page to be sent again
  }

  private async presentFailureAlert({ id, orderDocId }: OrderToPay, error: unknown): Promise<void> {
    const { ORDER_DETAILS, ORDER_SERVICE, ORDER_SUMMARY, PAYMENT, SHARED } = this.labels.labels;
    // The payment may have gone through, which the orders show once they load.
    if (this.connectivity.isOffline()) return this.presentResult(SHARED.offline, 'failure');
    const rejection = findRejection(error);
    // Staff have changed what is due while the payment page was open, for example because items are missing.
    if (id && rejection === 'order-changed')
      return this.presentResult(ORDER_DETAILS.status_conflict_msg, 'warning');
    // Sold to somebody else just now. When the payment page is opened again, it offers to cancel the order.
    if (id && rejection === 'not-enough-left')
      return this.presentResult(rejectionMessage(rejection, this.labels), 'warning');
    if (id && rejection === 'not-in-region')
      return this.presentResult(ORDER_SUMMARY.order_not_deliverable, 'warning');
    const isModeWithdrawn = isRejectedAs('mode-not-offered', error);
    const isExplained = rejection && explainedRejections.includes(rejection);
    const isAnswered = isModeWithdrawn || isExplained || (rejection && !id);
    if (!isAnswered || orderDocId) return this.presentResult(ORDER_SERVICE.payment_failed_msg, 'failure');
    if (rejection && concernsItems(rejection))
      return this.presentCartChange(rejectionMessage(rejection, this.labels));

    const message = rejection
      ? rejectionMessage(rejection, this.labels, await this.readStore())
      : PAYMENT.mode_not_offered;
    await this.dialogs.presentResult(message, 'warning');
    // Its next "Place order" opens the payment page with the current modes.
    if (!id) await this.navigation.navigateBack('order-summary');
  }

  private readStore(): Promise<StoreSettings | undefined> {
    return this.errors.guard('order-service:readStore', () => readSettings(this.documents, 'settings/store'));
  }

  /** Releases the stock of a new order. The server refuses this once anything has been paid. */
  private paymentFailedUpdate(id: string): Promise<void> {
    const payment: Order['payment'] = { completed: false, mode: null, details: null, status: 'failed' };
    return this.errors.guard('order-service:paymentFailedUpdate', () =>
      this.documents.update(`orders/${id}`, { payment }),
    );
  }
}
