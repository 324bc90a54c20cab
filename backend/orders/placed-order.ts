import type { CartItem } from '#domain/cart/cart-item';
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
import { isTaxed, quoteFor } from '#domain/pricing/quote-for';
import { twoDecimals } from '#domain/pricing/two-decimals';
import type { User } from '#domain/user/user';
import type { Transaction } from '../documents/transaction.ts';
import { linesFrom } from './lines-from.ts';
import { obstacleTo } from './coupons.ts';
import { deliveryChoice } from './delivery-choice.ts';
import { contactsIn, documentsIn, originOf, positionOf } from './order-fields.ts';
import { present } from './present.ts';
import { productPathOf } from './price-lines.ts';
import { findQuote, subjectOf } from './quotes.ts';
import { refuse } from './refuse.ts';
import { readBuyer, readTerms, settingsOfOrders, type OrderTerms } from './shop-terms.ts';
import { soldLine } from './sold-lines.ts';

/** Amounts that differ by less are the same. */
const aRounding = 0.011;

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
  const origin = await originOf(sent, user, tx);
  const contacts = contactsIn(sent);
  if (sent.orderType === 'quotation')
    return { ...origin, ...contacts, ...(await askedForPrices(lines, buyer, tx)) };

  const found = await findQuote(uid, subjectOf(lines, sent.address), tx);
  if (!found) return refuse('order-changed');
  const terms = await readTerms(tx, found.option);
  if (terms.store.shopInactive) refuse('shop-closed');
  if ((terms.payment.autoConfirmOrder ?? false) !== sent.autoConfirmOrder) refuse('order-changed');

  const taxed = isTaxed(terms);
  const priced: OrderLine[] = [];
  for (const line of lines) priced.push(await soldLine(line, buyer, taxed, tx));
  if (priced.some(({ orderType }) => orderType === 'quotation' || orderType === 'appointment'))
    refuse('order-changed');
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

  const worth = quote.totalMrp - quote.discountOnMrp - amounts.couponDiscount - amounts.membershipDiscount;
  const freeProductsAdded = (sent.freeProductsAdded ?? []).slice(0, 1).map(String);
  const presents: OrderLine[] = [];
  for (const offer of freeProductsAdded) presents.push(await present(offer, worth, buyer, tx));

  const { totalMrp, discountOnMrp, extraCharge } = quote;
  const order: Order = {
    ...origin,
    ...contacts,
    ...positionOf(sent.address),
    ...documentsIn(sent, id),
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
  return agreed(order, sent);
}

async function usedCoupon(
  id: string,
  goods: number,
  buyer: Buyer,
  tx: Transaction,
): Promise<Listed<Coupon> | undefined> {
  if (!id) return undefined;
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

/** With what the chosen way to pay costs on top, which is looked at when it is paid. */
function agreed(order: Order, sent: Order): Order {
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

/** The shop names its prices when it confirms. */
async function askedForPrices(lines: readonly CartItem[], buyer: Buyer, tx: Transaction) {
  const products: OrderLine[] = [];
  for (const line of lines) products.push(await soldLine(line, buyer, false, tx));
  if (products.some(({ orderType }) => orderType !== 'quotation')) refuse('order-changed');
  return { ...unpriced, products };
}

const unpriced = {
  orderType: 'quotation',
  productsPrice: 0,
  totalMrp: 0,
  discountOnMrp: 0,
  couponId: '',
  couponName: '',
  couponDiscount: 0,
  membershipDiscount: 0,
  defaultGst: 0,
  deliveryGstObj: { value: 0, total: 0 },
  totalAmountToPaid: 0,
  walletAmount: 0,
  cashbackAmount: 0,
  scheduledDate: '',
  scheduledTime: '',
  estimatedDeliveryTime: '',
  storePickupObj: {},
  instantDelivery: { selected: false },
} as const satisfies Partial<Order>;
