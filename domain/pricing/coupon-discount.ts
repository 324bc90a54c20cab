import type { Coupon } from '../coupon/coupon.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { AppliedCoupon, OrderQuote } from '../order/order-quote.ts';
import { costOf, sum, taxOf } from './line-amounts.ts';
import { twoDecimals } from './two-decimals.ts';

type Discount = Pick<
  Coupon,
  'type' | 'amount' | 'maxDiscount' | 'applicableStatus' | 'notApplicableProducts'
>;

/** What a coupon takes off an order, and each line's share of it. The tax goes down with the price. */
export function couponDiscount(
  coupon: Discount,
  lines: readonly OrderLine[],
  isTaxed: boolean,
): { total: number; lines: OrderLine[] } {
  const covered = sum(lines.filter(line => covers(coupon, line)).map(line => costOf(line, isTaxed)));
  const total = twoDecimals(Math.min(covered, worth(coupon, covered)));
  return {
    total,
    lines: lines.map(line => {
      const share = total && covers(coupon, line) ? (total * costOf(line, isTaxed)) / covered : 0;
      return { ...line, couponDiscount: share, gstObj: taxOf(line, isTaxed, share) };
    }),
  };
}

function worth({ type, amount, maxDiscount }: Discount, covered: number): number {
  if (type === 'flat') return Math.max(0, amount);
  const discount = (covered * Math.min(100, Math.max(0, amount))) / 100;
  return maxDiscount > 0 ? Math.min(discount, maxDiscount) : discount;
}

function covers(
  { applicableStatus = 'all', notApplicableProducts }: Discount,
  { productId, parentProductId, orderType }: OrderLine,
): boolean {
  if (orderType && orderType !== 'subscription') return false;
  if (applicableStatus === 'all') return true;
  const isListed = notApplicableProducts.some(({ id }) => id === productId || id === parentProductId);
  return isListed === (applicableStatus === 'applicable');
}

/** The order with this coupon. The delivery costs what it cost before. */
export function withCoupon(
  coupon: Discount,
  quote: Omit<OrderQuote, 'quoteId'>,
  isTaxed: boolean,
): AppliedCoupon['details'] {
  const { total, lines } = couponDiscount(coupon, quote.products, isTaxed);
  const linesTax = twoDecimals(sum(lines.map(({ gstObj }) => gstObj.total)));
  return {
    totalCouponDiscount: total,
    totalGst: twoDecimals(linesTax + quote.deliveryGstObj.total),
    totalAmountToPaid: twoDecimals(quote.totalPayable - total),
    products: lines,
  };
}
