import type { Product } from '../product/product.ts';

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
  const price = readPrice(entered.price);
  return price || readPrice(entered.discountedPrice) || price;
}

/** Reads a price that an import can have left as a text. An empty one is no price. */
function readPrice(entered: number | null | undefined): number | undefined {
  const price = Number.parseFloat(String(entered));
  return Number.isNaN(price) ? undefined : price;
}
