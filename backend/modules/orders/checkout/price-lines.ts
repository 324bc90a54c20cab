import type { CartItem } from '#domain/cart/cart-item';
import { getProductPath } from '#domain/cart/product-path';
import type { OrderLine } from '#domain/order/order-line';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { lineTax } from '#domain/pricing/line-amounts';
import { priceLine, priceMembership } from '#domain/pricing/price-line';
import { readSettings } from '#domain/settings/read-settings';
import type { Reader } from './order-settings.ts';

/** Prices cart items from the catalog, ignoring the prices sent by the client. */
export async function priceLines(
  lines: readonly CartItem[],
  pricing: PricingContext,
  isTaxed: boolean,
  reader: Reader,
): Promise<OrderLine[]> {
  const priced: OrderLine[] = [];
  for (const line of lines) {
    if (line.orderType === 'membership') {
      const settings = await readSettings(reader, 'features/membership');
      priced.push(priceMembership(line, settings, isTaxed));
    } else {
      const product = await reader.read(getProductPath(line));
      priced.push(product ? priceLine(line, product, pricing, isTaxed) : keepClientPrice(line, isTaxed));
    }
  }
  return priced;
}

/** An item that is no longer in the catalog keeps its price in the quote, and is rejected when it is ordered. */
const keepClientPrice = (line: CartItem, isTaxed: boolean): OrderLine => ({
  ...line,
  gstObj: lineTax(line, isTaxed),
});
