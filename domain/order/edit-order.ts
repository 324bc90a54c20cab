import { lineSubtotal, lineTax, lineTotal, sum } from '../pricing/line-amounts.ts';
import { piecesPerPack } from '../pricing/pack.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { awaitsPurchasePayment } from '../subscription/prepaid-delivery.ts';
import type { OrderLine } from './order-line.ts';
import type { Order } from './order.ts';
import { toPerPieceLine } from './per-piece-line.ts';
import { isOpenOrder } from './order-status.ts';

/** A number per order line, keyed by the line's index in `products`. */
export type LineCounts = Readonly<Record<string, number>>;

export const MAX_PIECES_PER_LINE = 100_000;

/** The most pieces of a line that staff can enter. Nobody would collect the price of those added to a paid order. */
export const maxPieces = (
  { payment }: Pick<Order, 'payment'>,
  { totalPieces }: Pick<OrderLine, 'totalPieces'>,
): number => (payment.completed && totalPieces) || MAX_PIECES_PER_LINE;

const isTaxed = ({ gstObj }: OrderLine) => Boolean(gstObj?.value);

/** What a line of a placed order costs before the coupon and membership discounts, with tax. */
export const orderLineTotal = (line: OrderLine): number => lineTotal(line, isTaxed(line));

/** What the customer is charged for `count` of a line's units or packs. Discounts are spread evenly. */
export function unavailableLinePrice(line: OrderLine, count: number): number {
  const { couponDiscount = 0, membershipDiscount = 0, quantity } = line;
  return Math.max(0, ((orderLineTotal(line) - couponDiscount - membershipDiscount) / quantity) * count);
}

/** What the customer is not charged if these items are unavailable. */
export const calcUnavailablePrice = (order: OrderCharges, unavailable: LineCounts): number =>
  roundMoney(
    sum(order.products.map((line, index) => unavailableLinePrice(line, unavailable[index] ?? 0))) +
      droppedCharges(order, unavailable),
  );

type OrderCharges = Pick<
  Order,
  'products' | 'unavailable' | 'delivery' | 'storePickupObj' | 'extraChargeOnOrder'
>;

/** The charges on the order that are dropped because a membership is all that is left of it, and needs no delivery. */
export function droppedCharges(
  order: OrderCharges,
  unavailable: LineCounts = order.unavailable ?? {},
): number {
  const { products, delivery = 0, storePickupObj, extraChargeOnOrder } = order;
  if (!isOnlyMembershipLeft({ products, unavailable })) return 0;
  return roundMoney(delivery + (storePickupObj.charges ?? 0) + (extraChargeOnOrder?.charge ?? 0));
}

/** Whether none of the goods that were ordered with a membership can be supplied. Free products come only with others. */
export function isOnlyMembershipLeft(order: Pick<Order, 'products' | 'unavailable'>): boolean {
  const supplied = order.products.filter((_, index) => !isLineUnavailable(order, index));
  return (
    supplied.length < order.products.length &&
    supplied.some(isMembership) &&
    supplied.every(line => isMembership(line) || line.orderType === 'free')
  );
}

const isMembership = ({ orderType }: OrderLine) => orderType === 'membership';

export const canMarkUnavailable = (order: Pick<Order, 'status'>): boolean => isOpenOrder(order);

/** Whether nothing of a line can be supplied. */
export const isLineUnavailable = (
  { products, unavailable }: Pick<Order, 'products' | 'unavailable'>,
  index: number,
): boolean => (unavailable?.[index] ?? 0) >= (products[index]?.quantity ?? 0);

/** Whether none of the ordered items can be supplied. Free products come only with others. */
export function isWhollyUnavailable(order: Order): boolean {
  const { products } = order;
  return (
    products.some((_, index) => isLineUnavailable(order, index)) &&
    products.every((line, index) => line.orderType === 'free' || isLineUnavailable(order, index))
  );
}

/**
 * Returns the fields that change when items are marked unavailable. Only the price that is new since the last call is
 * applied, so a repeated call changes nothing. A prepaid order keeps its total, and the price is refunded on delivery.
 */
export function markUnavailable(order: Order, counts: LineCounts) {
  const { products, payment, autoConfirmOrder, totalAmountToPaid, unavailableRefund = 0 } = order;
  const unavailable = Object.fromEntries(products.map((_, index) => [index, counts[index] ?? 0]));
  const unavailablePrice = calcUnavailablePrice(order, unavailable);
  const added = roundMoney(unavailablePrice - (order.unavailablePrice ?? 0));
  const changes: Partial<Order> =
    autoConfirmOrder && payment.completed && !awaitsPurchasePayment(order)
      ? { unavailableRefund: roundMoney(unavailableRefund + added) }
      : {
          totalAmountToPaid: added ? Math.max(0, roundMoney(totalAmountToPaid - added)) : totalAmountToPaid,
          payment: reduceCashDue(payment, added),
        };
  return { ...changes, unavailable, unavailablePrice };
}

function reduceCashDue(payment: Order['payment'], reduction: number): Order['payment'] {
  const amount = payment.details?.['amount'];
  return payment.mode === 'cash' && typeof amount === 'number' && amount
    ? { ...payment, details: { ...payment.details, amount: Math.max(0, roundMoney(amount - reduction)) } }
    : payment;
}

/** Whether staff can still change the numbers of pieces. They are fixed when the order is confirmed. */
export const canChangePieces = ({ status }: Pick<Order, 'status'>): boolean => status === 'Pending';

/** Whether `pieces` differs from the order. Lines that are not sold by the piece are ignored. */
export const changesPieces = ({ products }: Pick<Order, 'products'>, pieces: LineCounts): boolean =>
  products.some(({ totalPieces }, index) => totalPieces && (pieces[index] ?? totalPieces) !== totalPieces);

export const exceedsMaxPieces = (order: Pick<Order, 'products' | 'payment'>, pieces: LineCounts): boolean =>
  order.products.some((line, index) => (pieces[index] ?? 0) > maxPieces(order, line));

/**
 * Returns the fields that change when the shop supplies another number of pieces. List price, offer discount and tax
 * follow, so that the price rows still add up to the total. Charges and the other discounts stay as they were agreed,
 * except that a discount never exceeds the price of its line.
 */
export function changePieces(order: Order, pieces: LineCounts): Partial<Order> {
  if (!changesPieces(order, pieces)) return {};
  const products = order.products.map((line, index) =>
    withPieces(line, Math.min(pieces[index] ?? 0, maxPieces(order, line))),
  );
  const change = (amountOf: (line: OrderLine) => number) =>
    roundMoney(sum(products.map(amountOf)) - sum(order.products.map(amountOf)));
  const price = change(orderLineTotal);
  const listPrice = change(piecesListTotal);
  const coupon = change(({ couponDiscount = 0 }) => couponDiscount);
  const membership = change(({ membershipDiscount = 0 }) => membershipDiscount);
  const added = price - coupon - membership;
  const changes = {
    products,
    productsPrice: roundMoney(sum(products.map(lineSubtotal))),
    totalMrp: roundMoney(order.totalMrp + listPrice),
    discountOnMrp: roundMoney(order.discountOnMrp + listPrice - price),
    couponDiscount: roundMoney(order.couponDiscount + coupon),
    membershipDiscount: roundMoney(order.membershipDiscount + membership),
    defaultGst: roundMoney(order.defaultGst + change(({ gstObj }) => gstObj?.total ?? 0)),
    totalAmountToPaid: roundMoney(order.totalAmountToPaid + added),
    payment: reduceCashDue(order.payment, -added),
  };
  return {
    ...changes,
    ...(order.unavailable && markUnavailable({ ...order, ...changes }, order.unavailable)),
  };
}

function withPieces(line: OrderLine, totalPieces: number): OrderLine {
  if (!line.totalPieces || !totalPieces || totalPieces === line.totalPieces) return line;
  const changed = toPerPieceLine({ ...line, totalPieces });
  const total = orderLineTotal(changed);
  const couponDiscount = Math.min(line.couponDiscount ?? 0, total);
  const membershipDiscount = Math.min(line.membershipDiscount ?? 0, total - couponDiscount);
  const gstObj = lineTax(changed, isTaxed(line), couponDiscount + membershipDiscount);
  return { ...changed, couponDiscount, membershipDiscount, gstObj };
}

/** `mrpPrice` is the list price of a whole pack. */
function piecesListTotal(line: OrderLine): number {
  const { pack, totalPieces, mrpPrice = 0, price } = line;
  if (!pack || !totalPieces) return 0;
  const listPrice = (mrpPrice / piecesPerPack(pack.weight)) * totalPieces;
  return orderLineTotal({ ...line, price: Math.max(listPrice, price) });
}

/**
 * The units or packs that a line takes from stock, for `count` of those that were ordered. If staff have changed the number
 * of pieces, these are the packs that the pieces need. A pack that is opened for some of its pieces counts in full.
 */
export const unitsFromStock = ({ pack, totalPieces, quantity }: OrderLine, count = quantity): number =>
  pack && totalPieces ? Math.ceil((totalPieces * count) / (piecesPerPack(pack.weight) * quantity)) : count;
