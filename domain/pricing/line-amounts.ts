import type { CartItem } from '../cart/cart-item.ts';
import type { GstBreakdown, OrderLine } from '../order/order-line.ts';

type Line = Pick<CartItem, 'price' | 'mrpPrice' | 'quantity' | 'gst' | 'gstExclusive' | 'orderType'> &
  Pick<OrderLine, 'totalPieces'>;

/** The line total without exclusive tax. In a stored order, the `price` of "pieces" already is the line total. */
export const lineSubtotal = ({ price, quantity, totalPieces }: Line): number =>
  totalPieces ? price : price * quantity;

/** The line total including tax. A free product costs nothing, regardless of its list price. */
export const lineTotal = (line: Line, isTaxed: boolean): number =>
  lineSubtotal(line) * taxMultiplier(line, isTaxed);

export function lineListTotal(line: Line, isTaxed: boolean): number {
  if (line.orderType === 'free') return 0;
  return Math.max((line.mrpPrice ?? 0) * line.quantity, lineSubtotal(line)) * taxMultiplier(line, isTaxed);
}

/** The tax included in the line total, after the line's share of the coupon and membership discounts. */
export function lineTax(line: Line, isTaxed: boolean, discount = 0): GstBreakdown {
  const rate = isTaxed ? line.gst : 0;
  return {
    value: rate,
    total: includedTax(lineTotal(line, isTaxed) - discount, rate),
    cgst: rate / 2,
    sgst: rate / 2,
    igst: rate,
  };
}

/** The tax portion of a tax-inclusive amount. `rate` is in percent. */
export const includedTax = (amount: number, rate: number) => amount - amount / (1 + rate / 100);

/** The multiplier that adds tax to a tax-exclusive price. */
const taxMultiplier = ({ gst, gstExclusive }: Line, isTaxed: boolean) =>
  isTaxed && gstExclusive ? 1 + gst / 100 : 1;

export const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);

/** The lowest rate at which the lines are taxed, or 0. It applies to charges that have no rate of their own. */
export function lowestTaxRate(lines: readonly Pick<CartItem, 'gst'>[]): number {
  const rates = lines.map(({ gst }) => Number(gst)).filter(rate => rate > 0);
  return rates.length ? Math.min(...rates) : 0;
}
