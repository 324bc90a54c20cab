import type { Coupon } from '../coupon/coupon.ts';
import type { OrderLine } from '../order/order-line.ts';
import type { AppliedCoupon, QuotedAmounts } from '../order/order-quote.ts';
import { lineTotal, sum, lineTax } from './line-amounts.ts';
import { roundMoney } from './round-money.ts';

type Discount = Pick<
  Coupon,
  'type' | 'amount' | 'maxDiscount' | 'applicableStatus' | 'notApplicableProducts'
>;

/** Calculates a coupon's discount and each line's share of it. Tax is recalculated on the discounted amount. */
export function couponDiscount(
  coupon: Discount,
  lines: readonly OrderLine[],
  isTaxed: boolean,
): { total: number; lines: OrderLine[] } {
  const eligibleTotal = sum(
    lines.filter(line => appliesTo(coupon, line)).map(line => lineTotal(line, isTaxed)),
  );
  const total = roundMoney(Math.min(eligibleTotal, discountAmount(coupon, eligibleTotal)));
  return {
    total,
    lines: lines.map(line => {
      const share = total && appliesTo(coupon, line) ? (total * lineTotal(line, isTaxed)) / eligibleTotal : 0;
      return { ...line, couponDiscount: share, gstObj: lineTax(line, isTaxed, share) };
    }),
  };
}

function discountAmount({ type, amount, maxDiscount }: Discount, eligibleTotal: number): number {
  if (type === 'flat') return Math.max(0, amount || 0);
  // Without its type, the 100 of an imported coupon could be an amount or 100 percent.
  if (type !== 'percentage') return 0;
  const discount = (eligibleTotal * Math.min(100, Math.max(0, amount || 0))) / 100;
  return maxDiscount > 0 ? Math.min(discount, maxDiscount) : discount;
}

function appliesTo(
  { applicableStatus = 'all', notApplicableProducts }: Discount,
  { productId, parentProductId, orderType }: OrderLine,
): boolean {
  if (orderType && orderType !== 'subscription') return false;
  if (applicableStatus === 'all') return true;
  const isListed = (notApplicableProducts ?? []).some(({ id }) => id === productId || id === parentProductId);
  return isListed === (applicableStatus === 'applicable');
}

/** Applies a coupon to a quote. The delivery charge does not change. */
export function withCoupon(
  coupon: Discount,
  quote: QuotedAmounts,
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
