import { activeDeal } from '../product/deal.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { withOrderType } from '../settings/shop-offer.ts';
import type { PricingContext } from './pricing-context.ts';
import { applyDiscount, discountPercent } from './discount.ts';
import { listPrice } from './list-price.ts';

/**
 * Returns the product with the user's prices, for display. `discountedPrice` is then always what the user pays, also if that is
 * nothing, or null if the product has no price yet. In a stored product, 0 means that there is no discount.
 */
export function withUserPrices<P extends Product>(
  product: P,
  pricing: PricingContext,
): { product: P; dealActive: boolean } {
  const dealActive = activeDeal(product.deal, pricing) !== undefined;
  const percent = discountPercent(product, pricing);
  const discount = (price: number | undefined, discountedPrice: number | null) => {
    if (price === undefined) return null;
    return percent ? applyDiscount(price, percent) : Number(discountedPrice) || price;
  };
  // The list price is filled in, too: a discounted price that stands alone would be taken for it, and discounted again.
  const withPrices = (entry: PriceListEntry) => {
    const price = listPrice(product, entry);
    return { ...entry, price: price ?? entry.price, discountedPrice: discount(price, entry.discountedPrice) };
  };
  const prodPrice = listPrice(product);
  const discountedProduct = product.isPriceList
    ? { ...product, priceList: product.priceList?.map(withPrices) }
    : {
        ...product,
        prodPrice: prodPrice ?? null,
        discountedPrice: discount(prodPrice, product.discountedPrice),
      };
  return { product: withOrderType(discountedProduct, pricing), dealActive };
}

type KnownPrice = number | null | undefined;

/** The discount as a whole percentage, rounded half up. 0 if the price is not below the list price, or not known. */
export const percentOff = (price: KnownPrice, listPrice: KnownPrice): number =>
  typeof price === 'number' && listPrice && listPrice > price
    ? Math.round(((listPrice - price) / listPrice) * 100)
    : 0;
