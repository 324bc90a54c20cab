import type { PriceListEntry, Product } from '../product/product.ts';

/**
 * The price of a product or pack before any discount. An import can leave only the discounted price, or none at all: then the
 * result is undefined, not 0.
 */
export function listPrice(
  { prodPrice, discountedPrice }: Partial<Pick<Product, 'prodPrice' | 'discountedPrice'>>,
  entry?: Pick<PriceListEntry, 'price' | 'discountedPrice'>,
): number | undefined {
  const entered: { price?: number | null; discountedPrice?: number | null } = entry ?? {
    price: prodPrice,
    discountedPrice,
  };
  return entered.price || entered.discountedPrice || (entered.price ?? undefined);
}
