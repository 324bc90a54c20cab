import { isSameProduct } from '#domain/cart/cart-price';
import { productPathOf } from '#domain/cart/product-path';
import type { Listed } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { runningMembership } from '#domain/membership/running-membership';
import { inPieces } from '#domain/order/in-pieces';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { amountsToPay, type AmountsToPay } from '#domain/pricing/amounts-to-pay';
import type { Buyer } from '#domain/pricing/buyer';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { wholeNumber } from '#domain/pricing/delivery-charge';
import { sum } from '#domain/pricing/line-amounts';
import { isTaxed, quoteFor } from '#domain/pricing/quote-for';
import { twoDecimals } from '#domain/pricing/two-decimals';
import type { User } from '#domain/user/user';
import type { Transaction } from '../documents/transaction.ts';
import { forAgreedAmount } from './agreed-amount.ts';
import { obstacleTo } from './coupons.ts';
import { deliveryChoice } from './delivery-choice.ts';
import { linesFrom } from './lines-from.ts';
import { contactsIn, documentsIn, originOf, positionOf } from './order-fields.ts';
import { present } from './present.ts';
import { quotation } from './quotation.ts';
import { findQuote, subjectOf } from './quotes.ts';
import { refuse } from './refuse.ts';
import { readBuyer, readTerms, settingsOfOrders, type OrderTerms } from './shop-terms.ts';
import { soldLine } from './sold-lines.ts';

/**
 * The order as the shop takes it. A phone says what somebody wants, and for how much they have agreed to it: every
 * price, discount and charge is reckoned here once more, and an order for another amount is refused.
 */
export async function placedOrder(sent: Order, id: string, uid: string, tx: Transaction): Promise<Order> {
  const lines = linesFrom(sent.products).filter(({ orderType }) => orderType !== 'free');
  const goods = lines.filter(({ productId }) => productId).map(productPathOf);
  await tx.prepare([`users/${uid}`, `chats/${uid}`, ...settingsOfOrders, ...goods]);
  const user = await tx.read<User>(`users/${uid}`);
  const buyer = await readBuyer(uid, tx.now, tx);
  if (!user || !lines.length) refuse('order-changed');
  const origin = await originOf(sent, id, user, tx);
  const contacts = contactsIn(sent);
  if (sent.orderType === 'quotation')
    return { ...origin, ...contacts, ...(await quotation(lines, buyer, tx)) };

  const found = await findQuote(uid, subjectOf(lines, sent.address), tx);
  if (!found) return refuse('order-changed');
  const terms = await readTerms(tx, found.option);
  if (terms.store.shopInactive) refuse('shop-closed');
  if ((terms.payment.autoConfirmOrder ?? false) !== sent.autoConfirmOrder) refuse('order-changed');

  const taxed = isTaxed(terms);
  const priced: OrderLine[] = [];
  for (const line of lines) priced.push(await soldLine(line, buyer, taxed, tx));
  const kinds = priced.map(({ orderType }) => orderType);
  if (kinds.includes('quotation') || kinds.includes('appointment')) refuse('order-changed');
  // The first one would make the second cheaper.
  if (kinds.filter(kind => kind === 'membership').length > 1) refuse('order-changed');
  if (priced.some(isAboveLimit)) refuse('order-changed');
  const quote = quoteFor(priced, sent.address.pincode, terms, found.kilometres);
  if (quote.delivery.status === 'not_deliverable') refuse('not-deliverable');

  const coupon = await usedCoupon(sent.couponId, quote.totalMrp - quote.discountOnMrp, buyer, tx);
  const { pickupCharges, ...choice } = await deliveryChoice(sent, terms, found, buyer.timeZone, tx);
  const amounts = amountsToPay({
    quote,
    isTaxed: taxed,
    coupon: coupon && withCoupon(coupon, quote, taxed),
    pickupCharges,
    membership: runningMembership(user, tx.now),
  });
  checkSize(amounts, terms, quote.delivery.minAmount);

  const freeProductsAdded = (sent.freeProductsAdded ?? []).slice(0, 1).map(String);
  const presents: OrderLine[] = [];
  for (const offer of freeProductsAdded) presents.push(await present(offer, amounts.worth, buyer, tx));

  const { totalMrp, discountOnMrp, extraCharge } = quote;
  const order: Order = {
    ...origin,
    ...contacts,
    ...positionOf(sent.address),
    ...(await documentsIn(sent, id, tx)),
    ...choice,
    ...(found.option && { deliveryOption: found.option }),
    products: [...amounts.products.map(inPieces), ...presents],
    freeProductsAdded,
    productsPrice: amounts.productsPrice,
    totalMrp,
    discountOnMrp,
    couponId: coupon?.id ?? '',
    couponName: coupon?.name ?? '',
    couponDiscount: amounts.couponDiscount,
    membershipDiscount: amounts.membershipDiscount,
    delivery: amounts.delivery,
    deliveryGstObj: amounts.deliveryGstObj,
    defaultGst: amounts.defaultGst,
    extraChargeOnOrder: { name: terms.store.extraCharge?.chargeName ?? '', charge: extraCharge },
    totalAmountToPaid: amounts.totalAmountToPaid,
  };
  return forAgreedAmount(order, sent, { user, payment: terms.payment, tx });
}

/** The shop's limit holds for a whole order, however many lines it comes in. */
function isAboveLimit(line: OrderLine, _: number, lines: readonly OrderLine[]): boolean {
  const same = lines.filter(other => isSameProduct(other, line) && other.orderType === line.orderType);
  return sum(same.map(({ quantity }) => quantity)) > (line.maxQty || Infinity);
}

async function usedCoupon(
  id: string,
  goods: number,
  buyer: Buyer,
  tx: Transaction,
): Promise<Listed<Coupon> | undefined> {
  if (!id) return undefined;
  if (id.includes('/')) refuse('coupon-not-valid');
  const coupon = await tx.read<Coupon>(`features/coupons/codes/${id}`);
  if (!coupon || (await obstacleTo(coupon, buyer, twoDecimals(goods), tx))) refuse('coupon-not-valid');
  return coupon;
}

/** The shop takes neither very small orders nor very large ones, except for a membership by itself. */
function checkSize(
  { productsPrice, isOnlyMembership }: AmountsToPay,
  { payment }: OrderTerms,
  minAmount = 0,
): void {
  const least = Math.max(wholeNumber(payment.minOrderAmount) ?? 0, minAmount);
  const most = wholeNumber(payment.maxOrderAmount) || Infinity;
  if (!isOnlyMembership && (productsPrice < least || productsPrice > most)) refuse('order-changed');
}
