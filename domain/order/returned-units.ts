import { findPaidPlan } from '../membership/membership.ts';
import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { endsSubscriptions } from '../subscription/ends-subscriptions.ts';
import { unavailableLinePrice } from './edit-order.ts';
import { agreedRefund, refundableAmount } from './order-balance.ts';
import type { OrderLine } from './order-line.ts';
import type { Order } from './order.ts';

/**
 * How many units of each line came back with a returned order. Staff enter only what they pay back: less than the price if the
 * customer keeps a part of the order. Which part that is follows only for a single product. With several, none counts as
 * returned, so that nothing is sold that is not there. Earlier returns that credited nothing took back everything.
 */
export function returnedUnits(order: Order): number[] {
  const { products, unavailable = {}, ledger } = order;
  const delivered = products.map((line, index) =>
    outlastsOrder(line, order) ? 0 : Math.max(0, line.quantity - (unavailable[index] ?? 0)),
  );
  const refund = agreedRefund(order);
  const { onReturn = 0, byHand = 0 } = ledger?.refunded ?? {};
  const price = sum(products.map((line, index) => unavailableLinePrice(line, delivered[index]!)));
  const received = refundableAmount({ ledger }) + onReturn + byHand;
  const isEarlier = ledger?.returnRefund === undefined;
  if ((isEarlier && !refund) || refund >= Math.min(roundMoney(price), received)) return delivered;

  const bought = products.filter((line, index) => line.orderType !== 'free' && delivered[index]);
  return products.map((line, index) =>
    bought.length === 1 && line === bought[0] ? refundedUnits(line, delivered[index]!, refund) : 0,
  );
}

/** Whether a membership or subscription goes on, although its order was returned or called off. */
export function outlastsOrder({ orderType }: OrderLine, order: Order): boolean {
  if (orderType === 'membership') return findPaidPlan(order) !== undefined;
  return orderType === 'subscription' && !endsSubscriptions(order);
}

function refundedUnits(line: OrderLine, delivered: number, refund: number): number {
  let units = 0;
  while (units < delivered && roundMoney(unavailableLinePrice(line, units + 1)) <= refund) units++;
  return units;
}
