import type { Order } from '#domain/order/order';
import { isOpenOrder } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { countUnbilled } from '../subscriptions/purchased-deliveries.ts';

/**
 * Returns a subscription's day as its purchase has invoiced it: with all units. Those that could not be supplied count as returned.
 * What was missing before the purchase was paid has left its invoice. Any other order is returned as it is, because its own invoice
 * leaves out what is missing.
 */
export function asInvoiced(order: Order): Order {
  const { subscription, unavailablePrice = 0, unavailableRefund = 0, returnedPrice = 0, ledger } = order;
  if (!subscription?.purchaseOrderId || !unavailableRefund || isOpenOrder(order)) return order;
  const unbilled = countUnbilled(order);
  const missing = order.unavailable![0]! - unbilled;
  const { onDelivery = 0, onReturn = 0 } = ledger?.refunded ?? {};
  return {
    ...order,
    unavailable: { 0: unbilled },
    unavailableRefund: 0,
    unavailablePrice: roundMoney(unavailablePrice - unavailableRefund),
    returned: { 0: (order.returned?.[0] ?? 0) + missing },
    returnedPrice: roundMoney(returnedPrice + unavailableRefund),
    ledger: {
      ...ledger!,
      refunded: { ...ledger?.refunded, onDelivery: 0, onReturn: roundMoney(onReturn + onDelivery) },
    },
  };
}
