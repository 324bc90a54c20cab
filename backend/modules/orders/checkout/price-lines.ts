import type { CartItem } from '#domain/cart/cart-item';
import { getProductPath } from '#domain/cart/product-path';
import type { OrderLine } from '#domain/order/order-line';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { lineTax } from '#domain/pricing/line-amounts';
import { priceLine, priceMembership } from '#domain/pricing/price-line';
import type { Product } from '#domain/product/product';
import { readSettings } from '#domain/settings/read-settings';
import { acceptsCash } from '#domain/subscription/subscription-item';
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
      if (product) {
        const isCod = await canPayInCash(line, product, reader);
        priced.push({ ...priceLine(line, product, pricing, isTaxed), isCod });
      } else {
        priced.push(keepClientPrice(line, isTaxed));
      }
    }
  }
  return priced;
}

/** Whether the item can be paid in cash now. The cart knows only what applied when it was last opened. */
async function canPayInCash({ orderType }: CartItem, product: Product, reader: Reader): Promise<boolean> {
  if (orderType !== 'subscription') return product.isCod ?? true;
  return acceptsCash(product, await readSettings(reader, 'settings/subscription'));
}

/** An item that is no longer in the catalog keeps its price in the quote, and is rejected when it is ordered. */
const keepClientPrice = (line: CartItem, isTaxed: boolean): OrderLine => ({
  ...line,
  gstObj: lineTax(line, isTaxed),
});
