import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { awaitsPurchasePayment } from '../subscription/prepaid-delivery.ts';
import { calcUnavailablePrice, unavailableLinePrice, type LineCounts } from './edit-order.ts';
import { receivedAmount, suppliedPrice } from './order-balance.ts';
import type { OrderLine } from './order-line.ts';
import type { Order } from './order.ts';

export interface ReturnDetails {
  /** How many items of each line have come back in all. Missing: all that can. See `returnableCounts`. */
  returned?: LineCounts;
  /** Whether what the customer has paid beyond the new price goes to the wallet, as by default, or is returned by hand. */
  toWallet?: boolean;
  /** Whether the items that this request adds can be sold again, as by default. */
  restock?: boolean;
}

/** Whether the line is a membership or a subscription, which ends when it is returned. */
export const endsWithReturn = ({ orderType }: OrderLine): boolean =>
  orderType === 'membership' || orderType === 'subscription';

/**
 * How many items of each line can come back in all, those that have come back included. A membership or a subscription is one
 * item.
 */
export const returnableCounts = (order: Order): LineCounts =>
  Object.fromEntries(
    returnableUnits(order).map((units, index) => [
      index,
      order.products[index]!.orderType === 'subscription' ? Math.min(1, units) : units,
    ]),
  );

/** The units of each line that were supplied, and of a subscription those without an order of their own, which returns them. */
export const returnableUnits = ({ products, unavailable, ledger }: Order): number[] =>
  products.map(({ orderType, quantity }, index) => {
    const excluded = orderType === 'subscription' ? ledger?.ordered : unavailable;
    return Math.max(0, quantity - (excluded?.[index] ?? 0));
  });

/** The units of each line that have come back. A returned subscription counts with all that can. */
export function returnedUnits(order: Order, returned: LineCounts = order.returned ?? {}): number[] {
  const returnable = returnableUnits(order);
  return order.products.map(({ orderType }, index) =>
    orderType === 'subscription' && returned[index] ? returnable[index]! : (returned[index] ?? 0),
  );
}

/** The units of each line that the customer does not have, because they were unavailable or have come back. */
export const missingUnits = (order: Order, returned?: LineCounts): LineCounts =>
  Object.fromEntries(
    returnedUnits(order, returned).map((units, index) => [index, units + (order.unavailable?.[index] ?? 0)]),
  );

/** Whether the customer keeps nothing but free products. Delivered days of a subscription count as kept. */
export function isWhollyReturned(order: Order, returned?: LineCounts): boolean {
  const missing = missingUnits(order, returned);
  return order.products.every(
    ({ orderType, quantity }, index) => orderType === 'free' || missing[index]! >= quantity,
  );
}

/**
 * Returns the price that staff are offered for all items that have come back: all that the order costs if nothing is left of it.
 * Otherwise, what they have entered for earlier ones stays.
 */
export function calcReturnPrice(order: Order, returned: LineCounts): number {
  const { min, max } = returnPriceLimits(order);
  const priceOf = (counts?: LineCounts) => calcUnavailablePrice(order, missingUnits(order, counts));
  const price = (order.returnedPrice ?? 0) + priceOf(returned) - priceOf();
  return isWhollyReturned(order, returned) ? max : Math.min(max, Math.max(min, roundMoney(price)));
}

/**
 * What staff can enter for all items that have come back: at least what has gone back to the customer for them, or was not collected
 * any more, and at most what the order costs without the days of its subscriptions that have orders of their own.
 */
export function returnPriceLimits(order: Order): { min: number; max: number } {
  const { products, unavailable, ledger, returnedPrice = 0 } = order;
  const { onReturn, byHand } = ledger?.refunded ?? {};
  const price = suppliedPrice(order);
  const isPaid = order.payment.completed && !awaitsPurchasePayment(order);
  const missing = Math.max(0, roundMoney(price - (ledger?.notDue ?? 0) - receivedAmount(order)));
  const gone = isPaid || onReturn || byHand ? missing : 0;
  const orderedUnits = (index: number) => (ledger?.ordered?.[index] ?? 0) - (unavailable?.[index] ?? 0);
  const daysPrice = sum(
    products.map((line, index) => roundMoney(unavailableLinePrice(line, Math.max(0, orderedUnits(index))))),
  );
  return { min: Math.min(returnedPrice, gone), max: Math.max(0, roundMoney(price - daysPrice)) };
}

/** Whether staff can record these totals. Neither items nor money that have gone back can be taken off them again. */
export function acceptsReturn(order: Order, returned: LineCounts, price: number): boolean {
  const returnable = returnableCounts(order);
  const { min, max } = returnPriceLimits(order);
  return (
    isDelivered(order) &&
    sum(Object.values(returned)) > 0 &&
    Object.entries(returned).every(([index, count]) => count <= (returnable[index] ?? 0)) &&
    Object.entries(order.returned ?? {}).every(([index, count]) => count <= (returned[index] ?? 0)) &&
    price === roundMoney(price) &&
    price >= min &&
    price <= max
  );
}

/** Whether the customer has more than free products that can come back. */
export function hasReturnableItems(order: Order): boolean {
  const returnable = returnableCounts(order);
  return (
    isDelivered(order) &&
    order.products.some(
      ({ orderType }, index) => orderType !== 'free' && (order.returned?.[index] ?? 0) < returnable[index]!,
    )
  );
}

/** The lines of which more items have come back than are recorded. */
export const newlyReturnedLines = (
  { products, returned: earlier }: Order,
  returned: LineCounts,
): OrderLine[] => products.filter((_, index) => (returned[index] ?? 0) > (earlier?.[index] ?? 0));

/** Returns the counts of an order of which only a single piece of goods can come back, so that staff need not choose it. */
export function findOnlyPiece(order: Order): LineCounts | undefined {
  const returnable = returnableCounts(order);
  const isOnlyPiece = sum(Object.values(returnable)) === 1;
  return isOnlyPiece && !order.products.some((line, index) => returnable[index] && endsWithReturn(line))
    ? returnable
    : undefined;
}

/** Whether staff can correct the price of what has come back. */
export function canCorrectReturn(order: Order): boolean {
  const { min, max } = returnPriceLimits(order);
  return isDelivered(order) && order.returned !== undefined && min < max;
}

const isDelivered = ({ status }: Order): boolean => status === 'Delivered' || status === 'Returned';
