import type { Product } from '../product/product.ts';
import { readNumber } from './read-number.ts';

/** The prices of a pack as staff or an import have entered them. */
export interface EnteredPrices {
  price?: number | null;
  discountedPrice?: number | null;
}

/**
 * The price of a product or pack before any discount. An import can leave only the discounted price, or none at all: then the
 * result is undefined, not 0.
 */
export function listPrice(
  { prodPrice, discountedPrice }: Partial<Pick<Product, 'prodPrice' | 'discountedPrice'>>,
  entry?: EnteredPrices,
): number | undefined {
  const entered = entry ?? { price: prodPrice, discountedPrice };
  const price = readNumber(entered.price);
  return price || readNumber(entered.discountedPrice) || price;
}
