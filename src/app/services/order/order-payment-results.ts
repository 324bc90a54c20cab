import { inject, Service } from '@angular/core';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { GatewayName } from '#domain/payment/gateways';
import { readSettings } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import type { AppPath, NavigationArguments } from '#app/platform/navigation/page-navigation';
import type { DialogTone } from '../dialogs/dialog-options.ts';
import { Dialogs } from '../dialogs/dialogs.ts';
import type { PaymentOutcome } from '../payment/gateway-checkout.ts';
import { concernsItems, findRejection, isRejectedAs } from './find-rejection.ts';
import type { OrderToPay } from './order-payment.topics.ts';
import { rejectionMessage } from './rejection-message.ts';

export const ORDER_HISTORY_ROUTE = 'tabs/tabs/user-order-history';

/** The customer cannot change the items of a stored order, but learns for these reasons why it cannot be paid now. */
const explainedRejections: readonly OrderRejection[] = [
  'delivery-time-taken',
  'shop-closed',
  'coupon-expired',
  'coupon-used-up',
  'coupon-not-valid',
  'too-many-orders',
];

/** Tells the customer how the payment of an order ended, and takes them on from its page. */
@Service()
export class OrderPaymentResults {
  private readonly connectivity = inject(Connectivity);
  private readonly dialogs = inject(Dialogs);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);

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

  presentPaid({ id }: OrderToPay): Promise<void> {
    const { payment_is_successful, order_has_been_placed_successfully } = this.labels.labels.ORDER_SERVICE;
    return this.presentResult(id ? payment_is_successful : order_has_been_placed_successfully, 'success');
  }

  async presentOutcome(order: OrderToPay, gateway: GatewayName, outcome: PaymentOutcome): Promise<void> {
    const { ORDER_SERVICE, PAYMENT } = this.labels.labels;
    if (outcome === 'pending') return this.presentResult(PAYMENT.not_confirmed_yet, 'info');
    if (outcome === 'paid') return this.presentPaid(order);
    const isQuietExit = outcome === 'abandoned' && (gateway === 'razorpay' || gateway === 'paypal');
    if (!isQuietExit) await this.presentResult(ORDER_SERVICE.payment_failed_msg, 'failure');
    else if (!order.id) await this.leavePaymentPage(ORDER_HISTORY_ROUTE);
  }

  async presentFailure(order: OrderToPay, error: unknown): Promise<void> {
    // Paid on another device, or cancelled by the shop. Nothing has been taken now.
    if (isRejectedAs('not-payable', error))
      await this.presentResult(this.labels.labels.PAYMENT.nothing_to_pay, 'info');
    else await this.explainFailure(order, error);
  }

  /** The order stays pending, because the customer may already have transferred the money. */
  async presentProofFailure(order: OrderToPay, error: unknown): Promise<void> {
    const isRejected = isRejectedAs('not-payable', error) || findRejection(error) !== undefined;
    if (isRejected) await this.explainFailure(order, error);
    else await this.dialogs.presentFailure(error); // the proof stays on its page to be sent again
  }

  private async explainFailure({ id, orderDocId }: OrderToPay, error: unknown): Promise<void> {
    const { ORDER_DETAILS, ORDER_SERVICE, ORDER_SUMMARY, PAYMENT, SHARED } = this.labels.labels;
    // The payment may have gone through, which the orders show once they load.
    const reason = this.connectivity.explainFailure(error);
    if (reason) return this.presentResult(SHARED[reason], reason === 'not_answered' ? 'warning' : 'failure');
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

  /** Replaces the page in the browser's history, so that going back does not ask for the same payment again. */
  async leavePaymentPage<Path extends AppPath>(
    path: Path,
    ...[options]: NavigationArguments<Path>
  ): Promise<void> {
    // The added options leave the state as it was, which the compiler cannot tell for any `Path`.
    const target = [{ ...options, replaceUrl: true, animationDirection: 'forward' }] as unknown;
    await this.navigation.navigateRoot(path, ...(target as NavigationArguments<Path>));
  }
}
