import type { Coupon } from '../coupon/coupon.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { AppliedCoupon, OrderQuote } from '../order/order-quote.ts';
import { lineTotal, sum, lineTax } from './line-amounts.ts';
import { roundMoney } from './round-money.ts';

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
  const covered = sum(lines.filter(line => covers(coupon, line)).map(line => lineTotal(line, isTaxed)));
  const total = roundMoney(Math.min(covered, worth(coupon, covered)));
  return {
    total,
    lines: lines.map(line => {
      const share = total && covers(coupon, line) ? (total * lineTotal(line, isTaxed)) / covered : 0;
      return { ...line, couponDiscount: share, gstObj: lineTax(line, isTaxed, share) };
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
  const linesTax = roundMoney(sum(lines.map(({ gstObj }) => gstObj.total)));
  return {
    totalCouponDiscount: total,
    totalGst: roundMoney(linesTax + quote.deliveryGstObj.total),
    totalAmountToPaid: roundMoney(quote.totalPayable - total),
    products: lines,
  };
}
