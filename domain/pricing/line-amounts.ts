import type { CartItem } from '../cart/cart-item.ts';
import type { GstBreakdown, OrderLine } from '../order/order-line.ts';

type Line = Pick<CartItem, 'price' | 'mrpPrice' | 'quantity' | 'gst' | 'gstExclusive' | 'orderType'> &
  Pick<OrderLine, 'totalPieces'>;

/** Without tax that comes on top. In a stored order the price of "pieces" is that of them all. */
export const lineSubtotal = ({ price, quantity, totalPieces }: Line): number =>
  totalPieces ? price : price * quantity;

/** What the line costs with its tax; a free one costs nothing, whatever its list price is. */
export const lineTotal = (line: Line, isTaxed: boolean): number => lineSubtotal(line) * onTop(line, isTaxed);

export function lineListTotal(line: Line, isTaxed: boolean): number {
  if (line.orderType === 'free') return 0;
  return Math.max((line.mrpPrice ?? 0) * line.quantity, lineSubtotal(line)) * onTop(line, isTaxed);
}

/** The tax in what is paid for the line; a coupon lowers it. */
export function lineTax(line: Line, isTaxed: boolean, couponDiscount = 0): GstBreakdown {
  const rate = isTaxed ? line.gst : 0;
  return {
    value: rate,
    total: includedTax(lineTotal(line, isTaxed) - couponDiscount, rate),
    cgst: rate / 2,
    sgst: rate / 2,
    igst: rate,
  };
}

/** The part of an amount that is tax, at a rate in percent. */
export const includedTax = (amount: number, rate: number) => amount - amount / (1 + rate / 100);

/** Tax that the price does not have in it yet. */
const onTop = ({ gst, gstExclusive }: Line, isTaxed: boolean) =>
  isTaxed && gstExclusive ? 1 + gst / 100 : 1;

export const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
