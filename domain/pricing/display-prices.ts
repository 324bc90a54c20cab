import { activeDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';
import { applyDiscount, discountPercent } from './discount.ts';

/** Returns the product with the user's deal or retailer discount applied, for display. */
export function withUserPrices<P extends Product>(
  product: P,
  pricing: PricingContext,
): { product: P; dealActive: boolean } {
  const dealActive = activeDeal(product.deal, pricing) !== undefined;
  const percent = discountPercent(product, pricing);
  if (!percent) return { product, dealActive };
  const discountedProduct = product.isPriceList
    ? {
        ...product,
        priceList: product.priceList?.map(entry => ({
          ...entry,
          discountedPrice: applyDiscount(entry.price, percent),
        })),
      }
    : { ...product, discountedPrice: applyDiscount(product.prodPrice ?? 0, percent) };
  return { product: discountedProduct, dealActive };
}

/** The discount as a whole percentage, rounded half up. 0 if the price is not below the list price. */
export const percentOff = (price: number, listPrice: number): number =>
  listPrice > price ? Math.round(((listPrice - price) / listPrice) * 100) : 0;
