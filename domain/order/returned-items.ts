import { roundMoney } from '../pricing/round-money.ts';
import { sum } from '../pricing/line-amounts.ts';
import { calcUnavailablePrice, unavailableLinePrice, type LineCounts } from './edit-order.ts';
import { receivedAmount, suppliedPrice } from './order-balance.ts';
import type { Order } from './order.ts';

/**
 * How many items of each line can come back in all, those that have come back included. A membership or a subscription is one
 * item.
 */
export const returnableCounts = (order: Order): LineCounts =>
  Object.fromEntries(
    order.products.map(({ orderType }, index) => {
      const units = returnableUnits(order, index);
      return [index, orderType === 'subscription' ? Math.min(1, units) : units];
    }),
  );

/** Of a subscription, these are the days without an order. The others are returned on their own orders. */
function returnableUnits({ products, unavailable, ledger }: Order, index: number): number {
  const { orderType, quantity } = products[index]!;
  const gone = orderType === 'subscription' ? ledger?.ordered : unavailable;
  return Math.max(0, quantity - (gone?.[index] ?? 0));
}

/** How many units of each line came back: of a returned subscription, those of all days without an order. */
export const returnedUnits = (order: Order, returned: LineCounts = order.returned ?? {}): number[] =>
  order.products.map(({ orderType }, index) => {
    const count = returned[index] ?? 0;
    return orderType === 'subscription' && count ? returnableUnits(order, index) : count;
  });

/** Whether the customer keeps nothing but free products. Delivered days of a subscription count as kept. */
export function isWhollyReturned(order: Order, returned: LineCounts): boolean {
  const units = returnedUnits(order, returned);
  return order.products.every(
    ({ orderType, quantity }, index) =>
      orderType === 'free' || units[index]! + (order.unavailable?.[index] ?? 0) >= quantity,
  );
}

/**
 * Returns the price that staff are offered for all items that have come back: all that the order costs if nothing is left of it.
 * Otherwise, what they have entered for earlier ones stays.
 */
export function calcReturnPrice(order: Order, returned: LineCounts): number {
  const { min, max } = returnPriceLimits(order);
  const added = itemsPrice(order, returned) - itemsPrice(order, order.returned);
  const price = isWhollyReturned(order, returned) ? max : (order.returnedPrice ?? 0) + added;
  return Math.min(max, Math.max(min, roundMoney(price)));
}

/** What the customer would not have been charged if the returned items had been unavailable, too. */
const itemsPrice = (order: Order, returned?: LineCounts): number =>
  calcUnavailablePrice(
    order,
    Object.fromEntries(
      returnedUnits(order, returned).map((units, index) => [
        index,
        units + (order.unavailable?.[index] ?? 0),
      ]),
    ),
  );

/**
 * What staff can enter for all items that have come back: at least what has gone back to the customer for them, and at most what
 * the order costs without the subscriptions' days that have orders of their own.
 */
export function returnPriceLimits(order: Order): { min: number; max: number } {
  const { products, unavailable, ledger, returnedPrice = 0 } = order;
  const { onReturn, byHand } = ledger?.refunded ?? {};
  const price = suppliedPrice(order);
  const daysPrice = sum(
    products.map((line, index) =>
      unavailableLinePrice(line, Math.max(0, (ledger?.ordered?.[index] ?? 0) - (unavailable?.[index] ?? 0))),
    ),
  );
  return {
    min:
      onReturn || byHand
        ? Math.min(returnedPrice, Math.max(0, roundMoney(price - receivedAmount(order))))
        : 0,
    max: Math.max(0, roundMoney(price - daysPrice)),
  };
}

/** Whether staff can record that something has come back, or correct the price of what has. */
export function canReturnItems(order: Order): boolean {
  const { status, products, returned } = order;
  if (status !== 'Delivered' && status !== 'Returned') return false;
  const returnable = returnableCounts(order);
  const isLeft = products.some(
    ({ orderType }, index) => orderType !== 'free' && (returned?.[index] ?? 0) < returnable[index]!,
  );
  const { min, max } = returnPriceLimits(order);
  return isLeft || (returned !== undefined && min < max);
}
