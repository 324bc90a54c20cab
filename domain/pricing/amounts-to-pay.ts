import type { MembershipTerms } from '../cart/cart-item.ts';
import type { GstBreakdown, OrderLine } from '../order/order-line.ts';
import type { FreeProductOffer } from '../order/free-product-offer.ts';
import type { AppliedCoupon, OrderQuote } from '../order/order-quote.ts';
import { lineTotal, lineSubtotal, sum } from './line-amounts.ts';
import { roundMoney } from './round-money.ts';

/** What somebody has settled at the checkout, after the backend has priced the order. */
export interface CheckoutInput {
  quote: Omit<OrderQuote, 'quoteId'>;
  isTaxed: boolean;
  coupon?: AppliedCoupon['details'];
  /** When the order is fetched at the store: what that costs. */
  pickupCharges?: number;
  /** Of somebody who is a member already. */
  membership?: MembershipTerms;
}

export interface AmountsToPay {
  products: OrderLine[];
  /** What they cost by themselves; the shop's smallest and largest orders go by it. */
  productsPrice: number;
  couponDiscount: number;
  membershipDiscount: number;
  /** What is left of the goods after all discounts; presents go by it. */
  worth: number;
  /** 0 when it is free or picked up. */
  delivery: number;
  deliveryGstObj: GstBreakdown;
  defaultGst: number;
  totalAmountToPaid: number;
  /** Nothing but a membership is bought: there is nothing to deliver. */
  isOnlyMembership: boolean;
  /** By membership, delivery is free from this value on. */
  freeDeliveryByMembership?: number;
}

/**
 * The summary shows this, and the backend takes no order that differs: the coupon, then the way of delivery, then the
 * membership. So the total is always the list prices, less the three discounts, with the shop's charge and delivery.
 */
export function amountsToPay({
  quote,
  isTaxed,
  coupon,
  pickupCharges,
  membership,
}: CheckoutInput): AmountsToPay {
  const lines = coupon?.products ?? quote.products;
  const goods = roundMoney(quote.totalMrp - quote.discountOnMrp);
  const couponDiscount = coupon?.totalCouponDiscount ?? 0;
  const afterCoupon = roundMoney(goods - couponDiscount);

  const bought = lines.find(({ orderType }) => orderType === 'membership');
  const terms = membership ?? bought?.membershipSettings;
  const isOnlyMembership = !membership && bought !== undefined && lines.length === 1;
  const isPickedUp = pickupCharges !== undefined;
  const freeDeliveryByMembership = terms?.isDeliveryFree ? (terms.deliveryFreeAmount ?? 0) : undefined;
  const isFreeForMember = freeDeliveryByMembership !== undefined && afterCoupon >= freeDeliveryByMembership;

  const rate = quote.deliveryGstObj.value;
  const linesTax = roundMoney(sum(lines.map(({ gstObj }) => gstObj?.total ?? 0)));
  const isWaived = isOnlyMembership || isFreeForMember;
  const delivery = isPickedUp || isWaived ? 0 : quote.delivery.deliveryCost;
  const deliveryGstObj = isPickedUp
    ? { value: rate, total: roundMoney((pickupCharges * rate) / 100) }
    : isWaived
      ? { value: 0, total: 0 }
      : quote.deliveryGstObj;

  const membershipDiscount =
    terms && !isOnlyMembership
      ? memberDiscount(terms, afterCoupon, membership ? 0 : (bought?.price ?? 0))
      : 0;
  const total = roundMoney(
    afterCoupon + quote.extraCharge + (pickupCharges ?? delivery) - membershipDiscount,
  );
  return {
    products: lines.map(line => withMembersShare(line, membershipDiscount, goods, isTaxed)),
    productsPrice: roundMoney(sum(lines.map(lineSubtotal))),
    couponDiscount,
    membershipDiscount,
    worth: roundMoney(afterCoupon - membershipDiscount),
    delivery,
    deliveryGstObj,
    defaultGst: roundMoney(linesTax + deliveryGstObj.total),
    totalAmountToPaid: Math.max(0, total),
    isOnlyMembership,
    ...(freeDeliveryByMembership !== undefined && { freeDeliveryByMembership }),
  };
}

/** The plan that is bought with this order is not reduced itself. */
function memberDiscount({ discount = 0, maxDiscount }: MembershipTerms, worth: number, plan: number): number {
  const share = (discount / 100) * (worth - plan);
  return roundMoney(Math.max(0, Math.min(share, maxDiscount ?? share)));
}

function withMembersShare(line: OrderLine, discount: number, goods: number, isTaxed: boolean): OrderLine {
  if (!discount || !goods) return { ...line, membershipDiscount: 0 };
  const cost = lineTotal(line, isTaxed);
  return { ...line, membershipDiscount: Math.min((discount * cost) / goods, cost) };
}

/** The best present that an order of this value has earned; the value is that after all discounts, without delivery. */
export const bestFreeProductOffer = (
  offers: readonly FreeProductOffer[],
  worth: number,
): FreeProductOffer | undefined =>
  offers
    .filter(({ orderAmount }) => orderAmount <= worth)
    .reduce<FreeProductOffer | undefined>(
      (best, offer) => (best && best.orderAmount >= offer.orderAmount ? best : offer),
      undefined,
    );

/** It costs nothing and counts in no total. */
export const freeLine = ({ freeProduct }: FreeProductOffer): OrderLine => ({
  ...freeProduct,
  orderType: 'free',
  gstObj: { value: 0, total: 0, cgst: 0, sgst: 0, igst: 0 },
});
