import { isSameProduct } from '#domain/cart/cart-price';
import { productPathOf } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { activeMembership } from '#domain/membership/active-membership';
import { inPieces } from '#domain/order/in-pieces';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { amountsToPay, type AmountsToPay } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { parseIntSetting } from '#domain/pricing/delivery-charge';
import { sum } from '#domain/pricing/line-amounts';
import { isTaxed, calculateQuote } from '#domain/pricing/calculate-quote';
import { roundMoney } from '#domain/pricing/round-money';
import type { User } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { verifyTotal } from './verify-total.ts';
import { checkCoupon } from '../../coupons/check-coupon.ts';
import { resolveDelivery } from './delivery-choice.ts';
import { parseCartItems } from './parse-cart-items.ts';
import { parseContacts, verifyAttachments, initialOrderFields, deliveryPosition } from './order-fields.ts';
import { buildFreeProductLine } from './free-product.ts';
import { buildQuotation } from './quotation.ts';
import { findQuote, quoteFingerprint } from './quotes.ts';
import { rejectOrder } from './reject-order.ts';
import {
  loadPricingContext,
  loadOrderSettings,
  orderSettingsPaths,
  type OrderSettings,
} from './order-settings.ts';
import { buildOrderLine } from './build-order-line.ts';

/**
 * The order as the shop takes it. A phone says what somebody wants, and for how much they have agreed to it: every
 * price, discount and charge is reckoned here once more, and an order for another amount is refused.
 */
export async function buildOrder(sent: Order, id: string, uid: string, tx: Transaction): Promise<Order> {
  const lines = parseCartItems(sent.products).filter(({ orderType }) => orderType !== 'free');
  const goods = lines.filter(({ productId }) => productId).map(productPathOf);
  await tx.prefetch([`users/${uid}`, `chats/${uid}`, ...orderSettingsPaths, ...goods]);
  const user = await tx.read<User>(`users/${uid}`);
  const buyer = await loadPricingContext(uid, tx.now, tx);
  if (!user || !lines.length) rejectOrder('order-changed');
  const origin = await initialOrderFields(sent, id, user, tx);
  const contacts = parseContacts(sent);
  if (sent.orderType === 'quotation')
    return { ...origin, ...contacts, ...(await buildQuotation(lines, buyer, tx)) };

  const found = await findQuote(uid, quoteFingerprint(lines, sent.address), tx);
  if (!found) return rejectOrder('order-changed');
  const terms = await loadOrderSettings(tx, found.option);
  if (terms.store.shopInactive) rejectOrder('shop-closed');
  if ((terms.payment.autoConfirmOrder ?? false) !== sent.autoConfirmOrder) rejectOrder('order-changed');

  const taxed = isTaxed(terms);
  const priced: OrderLine[] = [];
  for (const line of lines) priced.push(await buildOrderLine(line, buyer, taxed, tx));
  const kinds = priced.map(({ orderType }) => orderType);
  if (kinds.includes('quotation') || kinds.includes('appointment')) rejectOrder('order-changed');
  // The first one would make the second cheaper.
  if (kinds.filter(kind => kind === 'membership').length > 1) rejectOrder('order-changed');
  if (priced.some(isAboveLimit)) rejectOrder('order-changed');
  const quote = calculateQuote(priced, sent.address.pincode, terms, found.kilometres);
  if (quote.delivery.status === 'not_deliverable') rejectOrder('not-deliverable');

  const coupon = await usedCoupon(sent.couponId, quote.totalMrp - quote.discountOnMrp, buyer, tx);
  const { pickupCharges, ...choice } = await resolveDelivery(sent, terms, found, buyer.timeZone, tx);
  const amounts = amountsToPay({
    quote,
    isTaxed: taxed,
    coupon: coupon && withCoupon(coupon, quote, taxed),
    pickupCharges,
    membership: activeMembership(user, tx.now),
  });
  checkSize(amounts, terms, quote.delivery.minAmount);

  const freeProductsAdded = (sent.freeProductsAdded ?? []).slice(0, 1).map(String);
  const presents: OrderLine[] = [];
  for (const offer of freeProductsAdded)
    presents.push(await buildFreeProductLine(offer, amounts.worth, buyer, tx));

  const { totalMrp, discountOnMrp, extraCharge } = quote;
  const order: Order = {
    ...origin,
    ...contacts,
    ...deliveryPosition(sent.address),
    ...(await verifyAttachments(sent, id, tx)),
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
  return verifyTotal(order, sent, { user, payment: terms.payment, tx });
}

/** The shop's limit holds for a whole order, however many lines it comes in. */
function isAboveLimit(line: OrderLine, _: number, lines: readonly OrderLine[]): boolean {
  const same = lines.filter(other => isSameProduct(other, line) && other.orderType === line.orderType);
  return sum(same.map(({ quantity }) => quantity)) > (line.maxQty || Infinity);
}

async function usedCoupon(
  id: string,
  goods: number,
  buyer: PricingContext,
  tx: Transaction,
): Promise<WithId<Coupon> | undefined> {
  if (!id) return undefined;
  if (id.includes('/')) rejectOrder('coupon-not-valid');
  const coupon = await tx.read<Coupon>(`features/coupons/codes/${id}`);
  if (!coupon || (await checkCoupon(coupon, buyer, roundMoney(goods), tx))) rejectOrder('coupon-not-valid');
  return coupon;
}

/** The shop takes neither very small orders nor very large ones, except for a membership by itself. */
function checkSize(
  { productsPrice, isOnlyMembership }: AmountsToPay,
  { payment }: OrderSettings,
  minAmount = 0,
): void {
  const least = Math.max(parseIntSetting(payment.minOrderAmount) ?? 0, minAmount);
  const most = parseIntSetting(payment.maxOrderAmount) || Infinity;
  if (!isOnlyMembership && (productsPrice < least || productsPrice > most)) rejectOrder('order-changed');
}
