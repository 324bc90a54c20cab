import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { unavailableLinePrice } from './edit-order.ts';
import { refundableAmount } from './order-balance.ts';
import type { Order } from './order.ts';

/**
 * How many units of each line came back with a returned order. Staff enter only the refund: none if the money is
 * returned in another way, or less than the price if the customer keeps a part of the order. Which part that is follows only
 * for a single product. With several, none counts as returned, so that nothing is sold that is not there.
 */
export function returnedUnits({ products, unavailable = {}, ledger }: Order): number[] {
  const delivered = products.map((line, index) => Math.max(0, line.quantity - (unavailable[index] ?? 0)));
  const refund = ledger?.refunded?.onReturn ?? 0;
  const price = sum(products.map((line, index) => unavailableLinePrice(line, delivered[index]!)));
  const received = refundableAmount({ ledger }) + refund;
  if (!refund || refund >= Math.min(roundMoney(price), received)) return delivered;

  const bought = products.filter(({ orderType }) => orderType !== 'free');
  return products.map((line, index) =>
    bought.length === 1 && line === bought[0] ? refundedUnits(line, delivered[index]!, refund) : 0,
  );
}

function refundedUnits(line: Order['products'][number], delivered: number, refund: number): number {
  let units = 0;
  while (units < delivered && roundMoney(unavailableLinePrice(line, units + 1)) <= refund) units++;
  return units;
}
