import { countItem } from '#domain/cart/cart-price';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import type { CouponIssue } from '#domain/coupon/eligibility';
import { lacksPincode } from '#domain/delivery/delivers-to';
import { activeMembership } from '#domain/membership/active-membership';
import { toPerPieceLine } from '#domain/order/per-piece-line';
import type { Order } from '#domain/order/order';
import { findOrderIssue } from '#domain/order/order-issue';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { OrderLine } from '#domain/order/order-line';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { parseAmountSetting } from '#domain/pricing/delivery-charge';
import { sum } from '#domain/pricing/line-amounts';
import { isTaxed, calculateQuote } from '#domain/pricing/calculate-quote';
import { roundMoney } from '#domain/pricing/round-money';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import { acceptsOrders, isFeatureOn } from '#domain/settings/shop-offer';
import { isDocumentMandatory } from '#domain/settings/store-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { verifyTotal } from './verify-total.ts';
import { checkCoupon } from '../../coupons/check-coupon.ts';
import { resolveDelivery } from './delivery-choice.ts';
import { isId, parseArgument } from '../../arguments.ts';
import { cartItemsSchema } from './cart-items.schema.ts';
import { parseContacts, verifyAttachments, initialOrderFields, deliveryPosition } from './order-fields.ts';
import { buildFreeProductLine } from './free-product.ts';
import { buildQuotation } from './quotation.ts';
import { resolveRegion } from './order-region.ts';
import { findQuote } from './quotes.ts';
import { rejectIssue, rejectOrder } from './reject-order.ts';
import { loadPricingContext, loadOrderSettings, pricingPaths } from './order-settings.ts';
import { buildOrderLine, readNote } from './build-order-line.ts';

/** On all lines together, because staff load whole orders in their lists. */
const MAX_NOTE_CHARACTERS = 20_000;

/**
 * Builds the order to store from the one a client submitted. The client supplies the selection and the total that the
 * customer agreed to. Every price, discount and charge is recalculated here, and a different total is rejected.
 */
export async function buildOrder(submitted: Order, id: string, uid: string, tx: Transaction): Promise<Order> {
  const lines = parseArgument(cartItemsSchema, submitted.products).filter(
    ({ orderType }) => orderType !== 'free',
  );
  if (sum(lines.map(line => readNote(line).length)) > MAX_NOTE_CHARACTERS)
    throw new ApiError('too-large', 'The notes are too long');
  const messagePaths = isId(submitted.msgId) ? [`chats/${uid}/messages/${submitted.msgId}`] : [];
  await tx.prefetch([...pricingPaths(uid, lines), `chats/${uid}`, ...messagePaths]);
  const user = await tx.read(`users/${uid}`);
  const pricing = await loadPricingContext(uid, tx.now, tx);
  if (!user || !lines.length) rejectOrder('order-changed');
  const contacts = await parseContacts(submitted, user, tx);
  const initialFields = {
    ...(await initialOrderFields(submitted, id, user, tx)),
    ...(await resolveRegion(submitted, tx)),
  };
  if (submitted.orderType === 'quotation')
    return { ...initialFields, ...contacts, ...(await buildQuotation(lines, pricing, tx)) };

  const storedQuote = await findQuote(uid, lines, submitted, tx);
  if (!storedQuote) return rejectOrder('order-changed');
  const settings = await loadOrderSettings(tx, storedQuote.option);
  if (!acceptsOrders(settings.store)) rejectOrder('shop-closed');
  if (settings.payment.autoConfirmOrder !== submitted.autoConfirmOrder) rejectOrder('order-changed');

  const taxed = isTaxed(settings);
  const priced: OrderLine[] = [];
  for (const line of lines) priced.push(await buildOrderLine(line, pricing, taxed, tx));
  const orderTypes = priced.map(({ orderType }) => orderType);
  if (orderTypes.includes('quotation') || orderTypes.includes('appointment')) rejectOrder('order-changed');
  // The first membership would discount the second.
  if (orderTypes.filter(kind => kind === 'membership').length > 1) rejectOrder('order-changed');
  if (priced.some(exceedsMaxQuantity)) rejectOrder('order-changed');
  const quote = calculateQuote(priced, submitted.address.pincode, settings, storedQuote.kilometres);

  const coupon = await loadValidCoupon(submitted.couponId, quote.totalMrp - quote.discountOnMrp, pricing, tx);
  const { pickupCharges, needsSchedule, ...deliveryFields } = await resolveDelivery(
    submitted,
    settings,
    storedQuote,
    pricing.timeZone,
    tx,
  );
  const amounts = amountsToPay({
    quote,
    isTaxed: taxed,
    coupon: coupon && withCoupon(coupon, quote, taxed),
    pickupCharges,
    membership: activeMembership(user, tx.now),
  });

  const [offerId] = (submitted.freeProductsAdded ?? []).slice(0, 1).map(String);
  const freeLine = offerId ? await buildFreeProductLine(offerId, amounts, pricing, tx) : undefined;

  const { totalMrp, discountOnMrp, extraCharge } = quote;
  // The distance was charged to the place that the text names, so the agent must not go to another position.
  const address =
    storedQuote.kilometres === undefined ? contacts.address : { ...contacts.address, lat: null, lng: null };
  const order: Order = {
    ...initialFields,
    ...contacts,
    address,
    ...deliveryPosition(address),
    ...(await verifyAttachments(submitted, id, tx)),
    ...deliveryFields,
    ...(storedQuote.option && { deliveryOption: storedQuote.option }),
    products: [...amounts.products.map(toPerPieceLine), ...(freeLine ? [freeLine] : [])],
    freeProductsAdded: offerId && freeLine ? [offerId] : [],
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
    extraChargeOnOrder: { name: settings.store.extraCharge?.chargeName ?? '', charge: extraCharge },
    totalAmountToPaid: amounts.totalAmountToPaid,
  };
  rejectIssue(
    findOrderIssue({
      isClosed: false,
      lines: priced,
      exclusiveVendors: await findExclusiveVendors(priced, tx),
      isPickup: pickupCharges !== undefined,
      isDeliverable: amounts.deliverability === 'deliverable',
      notInRegion: await findProductsNotInRegion(priced, { address, chosenRegion: submitted.regionId }, tx),
      lacksPincode: lacksPincode(address, settings.delivery),
      productsPrice: amounts.productsPrice,
      isOnlyMembership: amounts.isOnlyMembership,
      minOrderAmount: parseAmountSetting(settings.payment.minOrderAmount),
      maxOrderAmount: parseAmountSetting(settings.payment.maxOrderAmount),
      minPincodeAmnt: quote.delivery.minAmount,
      needsSchedule,
      hasSchedule: !!order.scheduledDate && !!order.scheduledTime,
      needsDocument: isDocumentMandatory(settings.store),
      documents: order.uploadedDoc?.uploads.length ?? 0,
    }),
  );
  return verifyTotal(order, submitted, { user, payment: settings.payment, tx });
}

/** Returns the exclusive vendors among those of the lines. Most orders have one vendor, and need no look-up. */
async function findExclusiveVendors(lines: readonly OrderLine[], tx: Transaction): Promise<string[]> {
  const ids = [...new Set(lines.map(({ vendorId }) => vendorId))];
  if (ids.length < 2 || !(await isFeatureOn('multiVendor', tx))) return [];
  const exclusive: string[] = [];
  for (const id of ids.filter(Boolean))
    if ((await tx.read(`features/multiVendor/vendors/${id}`))?.isExclusive) exclusive.push(id);
  return exclusive;
}

/** A product's maximum quantity applies to the whole order, even if it is split across lines. */
const exceedsMaxQuantity = (line: OrderLine, _: number, lines: readonly OrderLine[]): boolean =>
  countItem(line, lines) > (line.maxQty || Infinity);

const couponRejections: Record<CouponIssue, OrderRejection> = {
  coupon_expired: 'coupon-expired',
  coupon_used_up: 'coupon-used-up',
  coupon_used_by_you: 'coupon-used-up',
  coupon_for_others: 'coupon-not-valid',
  coupon_min_amount: 'coupon-not-valid',
};

/** Rejects an order whose coupon cannot be used, also again when a `placedOrder` is paid. */
export async function loadValidCoupon(
  id: string,
  subtotal: number,
  pricing: PricingContext,
  tx: Transaction,
  placedOrder?: WithId<Order>,
): Promise<WithId<Coupon> | undefined> {
  if (!id) return undefined;
  if (id.includes('/')) rejectOrder('coupon-not-valid');
  const coupon = await tx.read(`features/coupons/codes/${id}`);
  if (!coupon) rejectOrder('coupon-not-valid');
  const issue = await checkCoupon(coupon, pricing, roundMoney(subtotal), tx, placedOrder);
  if (issue) rejectOrder(couponRejections[issue]);
  return coupon;
}
