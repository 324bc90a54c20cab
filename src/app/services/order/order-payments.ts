import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { ManualPaymentMode, Order } from '#domain/order/order';
import type { GatewayName } from '#domain/payment/gateways';
import type { OrderPaymentChoices, RazorpayMethod } from '#domain/payment/payment-attempt';
import { amountDue } from '#domain/payment/payment-terms';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { UnconfirmedRequests } from '#app/platform/cloud/unconfirmed-requests';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { Dialogs } from '../dialogs/dialogs.ts';
import { GatewayCheckout, type CheckoutRequest } from '../payment/gateway-checkout.ts';
import { findRejection } from './find-rejection.ts';
import { ORDER_HISTORY_ROUTE, OrderPaymentResults } from './order-payment-results.ts';
import type { OrderToPay } from './order-payment.topics.ts';
import { OrderSubmitter, type OrderWriter } from './order-submitter.ts';
import type { OrderAwaitingPayment } from './order.topics.ts';

const PROOF_FOLDERS = { upiManual: 'upiManualPayment', custom: 'customPayment' };

/** Pays new and existing orders in every mode. */
@Service()
export class OrderPayments {
  private readonly bus = serviceBus('order-service');
  private readonly checkout = inject(GatewayCheckout);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly files = inject(Files);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);
  private readonly orders = inject(OrderSubmitter);
  private readonly results = inject(OrderPaymentResults);
  private readonly unconfirmed = new UnconfirmedRequests();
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
        this.navigation.navigateForward('upi-manual-payment', { state: { order, upiManual } }),
      ),
    );
    bus.on('order:ac_payWithCustomOption', (order, customOption) =>
      this.openProofPage(order, () =>
        this.navigation.navigateForward('custom-payment-option', { state: { order, customOption } }),
      ),
    );
    bus.on('order:ac_completeUPIManualPayment', (order, image) =>
      this.submitProof(order, 'upiManual', image),
    );
    bus.on('order:ac_completeCustomOptionPayment', (order, { image, textDetails }) =>
      this.submitProof(order, 'custom', image, textDetails),
    );
    bus.on('order:sendPaymentRequest', async orderId => {
      await this.unconfirmed.send([orderId], requestId =>
        this.functions.call('payments-sendPaymentRequest', { orderId, requestId }),
      );
      bus.publish('order:sendPaymentRequestSuccess');
    });
    bus.on('order:updatePaymentComplete', async (orderId, amount, recorded) => {
      const payment = amount === undefined ? {} : { amount, recorded };
      const { status } = await this.functions.call('payments-updatePaymentComplete', { orderId, ...payment });
      if (status === 'failed') throw new ApiError('conflict', 'Another payment was recorded meanwhile');
      bus.publish('order:updatePaymentCompleteSuccess');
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
      if (outcome) await this.results.presentOutcome(order, gateway, outcome);
    });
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

  private payWithCash(order: OrderToPay): Promise<void> {
    return this.run('payWithCash', order, async () => {
      await this.dialogs.presentLoading();
      if (order.id) {
        await this.functions.call('payments-paymentWithCash', await this.ac_prepareOrderForPayment(order));
        this.bus.publish('order:modeSetToCashSuccess');
        return this.results.presentResult(
          this.labels.labels.ORDER_PAYMENT.payment_mode_to_cash_msg,
          'success',
        );
      }
      await this.ac_prepareOrderForPayment(order, (id, newOrder) =>
        this.functions.call('payments-ac_paymentWithCash', { ...newOrder, id }),
      );
      this.bus.publish('order:ac_modeSetToCashSuccess');
      await this.results.presentPaid(order);
    });
  }

  private payWithWallet(order: OrderToPay): Promise<void> {
    return this.run('completePaymentWithWallet', order, async () => {
      await this.dialogs.presentLoading();
      const name = order.id ? 'payments-completePaymentWithWallet' : 'wallet-orderPaymentWithWallet';
      await this.functions.call(name, await this.ac_prepareOrderForPayment(order));
      this.bus.publish(`order:${order.id ? '' : 'ac_'}completePaymentWithWalletSuccess`);
      await this.results.presentPaid(order);
    });
  }

  private openProofPage(order: OrderToPay, open: () => Promise<unknown>): Promise<void> {
    return this.run('openProofPage', order, async () => {
      await this.dialogs.presentLoading();
      await this.ac_prepareOrderForPayment(order);
      // The way back leads to the stored order, because its items have left the cart.
      await this.results.leavePaymentPage(ORDER_HISTORY_ROUTE);
      await open();
      await this.dialogs.dismissLoading();
    });
  }

  private submitProof(
    order: OrderToPay,
    mode: ManualPaymentMode,
    image: string,
    textDetails = '',
  ): Promise<void> {
    const submit = async () => {
      await this.dialogs.presentLoading();
      const path = `${PROOF_FOLDERS[mode]}/${order.id ?? order.orderDocId!}/image/${Date.now()}.png`;
      const screenshot = image && (await this.files.upload(path, image));
      const { status } = await this.functions.call('payments-completeManualPayment', {
        order: await this.ac_prepareOrderForPayment(order),
        mode,
        screenshot,
        textDetails,
      });
      const { ORDER_SERVICE, PAYMENT } = this.labels.labels;
      if (status === 'pending') await this.results.presentResult(PAYMENT.proof_received, 'info');
      else await this.results.presentResult(ORDER_SERVICE.order_has_been_placed_successfully, 'success');
    };
    return this.run('completeManualPayment', order, submit, error =>
      this.results.presentProofFailure(order, error),
    );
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
      totalAmountToPaid,
      walletAmount,
      cashbackAmount,
      partialPayment,
      ...(order.id && { scheduledDate, scheduledTime }),
    };
  }

  /** Runs one payment at a time. `name` identifies it in the error log. */
  private async run(
    name: string,
    order: OrderToPay,
    payment: () => Promise<void>,
    handleFailure = (error: unknown) => {
      if (order.orderDocId) void this.paymentFailedUpdate(order.orderDocId);
      return this.results.presentFailure(order, error);
    },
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

  /** Releases the stock of a new order. The server refuses this once anything has been paid. */
  private paymentFailedUpdate(id: string): Promise<void> {
    const payment: Order['payment'] = { completed: false, mode: null, details: null, status: 'failed' };
    return this.errors.guard('order-service:paymentFailedUpdate', () =>
      this.documents.update(`orders/${id}`, { payment }),
    );
  }
}
