import type { CartItem } from '#domain/cart/cart-item';
import { canPayCash } from '#domain/payment/cash-on-delivery';
import { listPaymentModes, type PaymentModeRow } from '#app/components/payment/payment-modes';
import type { OfferedPayments } from '#app/services/payment/payment-options';

/** The modes in which this subscription can be paid without the cart. */
export const listDirectPaymentModes = (
  { info, gateways: { paytm, razorpay } }: OfferedPayments,
  line: Pick<CartItem, 'orderType' | 'isCod'>,
): PaymentModeRow[] =>
  listPaymentModes(
    { gateways: { paytm, razorpay } },
    { allowsCash: canPayCash({ products: [line] }, info, true), isPartial: false },
  );
