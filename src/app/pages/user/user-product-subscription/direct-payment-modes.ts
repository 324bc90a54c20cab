import { listPaymentModes, type PaymentModeRow } from '#app/components/payment/payment-modes';
import type { OfferedPayments } from '#app/services/payment/payment-options';

/** The modes in which a subscription can be paid without the cart. */
export const listDirectPaymentModes = (
  { gateways: { paytm, razorpay } }: OfferedPayments,
  allowsCash: boolean,
): PaymentModeRow[] => listPaymentModes({ gateways: { paytm, razorpay } }, { allowsCash, isPartial: false });
