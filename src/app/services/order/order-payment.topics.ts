import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import type { PaymentTerms } from '#domain/payment/payment-terms';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { OrderAwaitingPayment } from './order.topics.ts';

/** An order with the terms that the customer chose on a payment page. Only an existing order has an `id`. */
export type OrderToPay = OrderAwaitingPayment & PaymentTerms & { id?: string };

export type UpiManualSettings = NonNullable<PaymentInfo['upiManual']>;
export type CustomPaymentSettings = NonNullable<PaymentInfo['custom']>;

interface CustomPaymentProof {
  textDetails: string;
  /** A data URL, or empty. */
  image: string;
  optionName: string;
}

/** The topics with "ac_" are for an automatically confirmed order, which is stored together with its payment. */
export interface OrderPaymentTopics {
  'order:payWithCash': [order: OrderToPay];
  'order:modeSetToCashSuccess': [];
  'order:completePaymentWithWallet': [order: OrderToPay];
  'order:completePaymentWithWalletSuccess': [];
  'order:payWithRazorPay': [order: OrderToPay, keyId: string, method: RazorpayMethod];
  'order:payWithPaytm': [order: OrderToPay];

  'order:ac_payWithCash': [order: OrderToPay];
  'order:ac_modeSetToCashSuccess': [];
  'order:ac_completePaymentWithWallet': [order: OrderToPay];
  'order:ac_completePaymentWithWalletSuccess': [];
  'order:ac_payWithRazorPay': [order: OrderToPay, keyId: string, method: RazorpayMethod];
  'order:ac_payWithPaytm': [order: OrderToPay];
  /** These two store the order and open the page on which the customer gives the proof. */
  'order:ac_payWithUPIManual': [order: OrderToPay, upiManual: UpiManualSettings];
  'order:ac_payWithCustomOption': [order: OrderToPay, customOption: CustomPaymentSettings];
  /** These two are also used for existing orders. */
  'order:ac_completeUPIManualPayment': [order: OrderToPay, image: string];
  'order:ac_completeCustomOptionPayment': [order: OrderToPay, proof: CustomPaymentProof];

  /** Staff: asks the customer in the chat to pay. */
  'order:sendPaymentRequest': [orderNumber: number, userId: string];
  'order:sendPaymentRequestSuccess': [];
  /** Records a payment: without an `amount`, all that is due. `recorded` is what staff have seen as recorded until then. */
  'order:updatePaymentComplete': [orderNumber: number, amount?: number, recorded?: number];
  'order:updatePaymentCompleteSuccess': [];
}
