import type { MembershipTerms } from '../cart/cart-item.ts';
import type { GstBreakdown, OrderLine } from '../order/order-line.ts';
import type { FreeProductOffer } from '../order/free-product-offer.ts';
import type { AppliedCoupon, OrderQuote, QuotedAmounts } from '../order/order-quote.ts';
import { includedTax, lineTax, lineTotal, lineSubtotal, sum } from './line-amounts.ts';
import { reachesMinimum } from './reaches-minimum.ts';
import { roundMoney } from './round-money.ts';

/** The server's quote and the customer's choices at checkout. */
interface CheckoutInput {
  quote: QuotedAmounts;
  isTaxed: boolean;
  coupon?: AppliedCoupon['details'];
  /** The pickup charge. Set only for store pickup. */
  pickupCharges?: number;
  /** The benefits of the customer's existing membership. */
  membership?: MembershipTerms;
}

export interface AmountsToPay {
  products: OrderLine[];
  /** The sum of the line subtotals. The minimum and maximum order amounts apply to it. */
  productsPrice: number;
  couponDiscount: number;
  membershipDiscount: number;
  /** The products' total after all discounts. Determines free-product offers. */
  orderValue: number;
  /** 0 for free delivery or store pickup. */
  delivery: number;
  /** The quote's status, except that a membership's free delivery needs no distance. */
  deliverability: OrderQuote['delivery']['status'];
  deliveryGstObj: GstBreakdown;
  defaultGst: number;
  totalAmountToPaid: number;
  /** The order contains only a membership, so there is nothing to deliver. */
  isOnlyMembership: boolean;
  /** The order value from which the membership makes delivery free. */
  freeDeliveryByMembership?: number;
}

/**
 * Calculates the final amounts by applying the coupon, then the delivery method, then the membership. The total is
 * always the list prices minus the product, coupon and membership discounts, plus the extra charge and delivery.
 * The order summary shows this result, and the server rejects an order that differs from it.
 */
export function amountsToPay({
  quote,
  isTaxed,
  coupon,
  pickupCharges,
  membership,
}: CheckoutInput): AmountsToPay {
  const lines = coupon?.products ?? quote.products;
  const productsTotal = roundMoney(quote.totalMrp - quote.discountOnMrp);
  const couponDiscount = coupon?.totalCouponDiscount ?? 0;
  const afterCoupon = roundMoney(productsTotal - couponDiscount);

  const membershipLine = lines.find(({ orderType }) => orderType === 'membership');
  const terms = membership ?? membershipLine?.membershipSettings;
  const isOnlyMembership = membershipLine !== undefined && lines.length === 1;
  const isPickedUp = pickupCharges !== undefined;
  const freeDeliveryByMembership = terms?.isDeliveryFree ? (terms.deliveryFreeAmount ?? 0) : undefined;
  const isFreeForMember = freeDeliveryByMembership !== undefined && afterCoupon >= freeDeliveryByMembership;

  const rate = quote.deliveryGstObj.value;
  const isWaived = isOnlyMembership || isFreeForMember;
  const { status } = quote.delivery;
  const delivery = isPickedUp || isWaived ? 0 : quote.delivery.deliveryCost;
  const deliveryGstObj = isPickedUp
    ? { value: rate, total: roundMoney(includedTax(pickupCharges, rate)) }
    : isWaived
      ? { value: 0, total: 0 }
      : quote.deliveryGstObj;

  // The plan that makes the customer a member is not discounted itself.
  const planLine = membership ? undefined : membershipLine;
  const planPrice = planLine?.price ?? 0;
  const membershipDiscount = terms ? memberDiscount(terms, afterCoupon - planPrice) : 0;
  const total = roundMoney(
    afterCoupon + quote.extraCharge + (pickupCharges ?? delivery) - membershipDiscount,
  );
  const products = lines.map(line =>
    withMembershipDiscount(
      line,
      line === planLine ? 0 : membershipDiscount,
      afterCoupon - planPrice,
      isTaxed,
    ),
  );
  const linesTax = roundMoney(sum(products.map(({ gstObj }) => gstObj?.total ?? 0)));
  return {
    products,
    productsPrice: roundMoney(sum(lines.map(lineSubtotal))),
    couponDiscount,
    membershipDiscount,
    orderValue: roundMoney(afterCoupon - membershipDiscount),
    delivery,
    deliverability: isWaived && status === 'distance_unknown' ? 'deliverable' : status,
    deliveryGstObj,
    defaultGst: roundMoney(linesTax + deliveryGstObj.total),
    totalAmountToPaid: Math.max(0, total),
    isOnlyMembership,
    ...(freeDeliveryByMembership !== undefined && { freeDeliveryByMembership }),
  };
}

function memberDiscount({ discount = 0, maxDiscount }: MembershipTerms, subtotal: number): number {
  const share = (Math.min(discount, 100) / 100) * subtotal;
  return roundMoney(Math.max(0, Math.min(share, maxDiscount ?? share)));
}

/**
 * Shares follow the prices after the coupon, which may cover only some of the lines. Tax is recalculated on the discounted
 * amount.
 */
function withMembershipDiscount(
  line: OrderLine,
  discount: number,
  subtotal: number,
  isTaxed: boolean,
): OrderLine {
  if (!discount || !subtotal) return { ...line, membershipDiscount: 0 };
  const { couponDiscount = 0 } = line;
  const cost = Math.max(0, lineTotal(line, isTaxed) - couponDiscount);
  const membershipDiscount = Math.min((discount * cost) / subtotal, cost);
  return { ...line, membershipDiscount, gstObj: lineTax(line, isTaxed, couponDiscount + membershipDiscount) };
}

/** Returns the highest offer that the order qualifies for. The order value is after discounts, without delivery. */
export const bestFreeProductOffer = (
  offers: readonly FreeProductOffer[],
  orderValue: number,
): FreeProductOffer | undefined =>
  offers
    .filter(({ orderAmount }) => reachesMinimum(orderValue, orderAmount))
    .reduce<FreeProductOffer | undefined>(
      (best, offer) => (best && best.orderAmount >= offer.orderAmount ? best : offer),
      undefined,
    );

/** Builds the order line of a free product. It is excluded from all totals. */
export const toFreeOrderLine = ({ freeProduct }: FreeProductOffer): OrderLine => ({
  ...freeProduct,
  orderType: 'free',
  gstObj: { value: 0, total: 0, cgst: 0, sgst: 0, igst: 0 },
});
