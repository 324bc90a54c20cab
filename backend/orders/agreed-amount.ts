import type { Order } from '#domain/order/order';
import { refuse } from './refuse.ts';

/** Amounts that differ by less are the same. */
const aRounding = 0.011;

/**
 * The order, when it costs what the shopper has agreed to. Where people pay at once, the way to pay was chosen already:
 * what it costs on top, and what comes out of the wallet, is looked at when the money arrives.
 */
export function forAgreedAmount(order: Order, sent: Order): Order {
  const { walletAmount, cashbackAmount, partialPayment, extraChargeOnPayment } = sent;
  const charge = order.autoConfirmOrder ? Math.max(0, Number(extraChargeOnPayment?.charge) || 0) : 0;
  const total = order.totalAmountToPaid + charge;
  if (!(Math.abs(total - sent.totalAmountToPaid) < aRounding)) refuse('order-changed');
  if (!order.autoConfirmOrder) return order;
  const tax = Math.min(Math.max(0, sent.defaultGst - order.defaultGst), charge);
  return {
    ...order,
    totalAmountToPaid: total,
    defaultGst: order.defaultGst + tax,
    ...(extraChargeOnPayment && {
      extraChargeOnPayment: { name: String(extraChargeOnPayment.name), charge },
    }),
    walletAmount: Math.max(0, Number(walletAmount) || 0),
    cashbackAmount: Math.max(0, Number(cashbackAmount) || 0),
    ...(partialPayment && {
      partialPayment: {
        status: partialPayment.status === true,
        cod: Number(partialPayment.cod) || 0,
        online: { amount: Number(partialPayment.online?.amount) || 0, completed: false },
      },
    }),
  };
}
