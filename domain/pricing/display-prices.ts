import { activeDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';
import { applyDiscount, discountPercent } from './discount.ts';

/** The product with the prices that this person pays, for screens that show it. */
export function withPricesFor<P extends Product>(
  product: P,
  buyer: PricingContext,
): { product: P; dealActive: boolean } {
  const dealActive = activeDeal(product.deal, buyer) !== undefined;
  const percent = discountPercent(product, buyer);
  if (!percent) return { product, dealActive };
  const reducedProduct = product.isPriceList
    ? {
        ...product,
        priceList: product.priceList?.map(entry => ({
          ...entry,
          discountedPrice: applyDiscount(entry.price, percent),
        })),
      }
    : { ...product, discountedPrice: applyDiscount(product.prodPrice ?? 0, percent) };
  return { product: reducedProduct, dealActive };
}

/** Whole percent below the list price, halves rounded up; 0 when the price is no lower. */
export const percentOff = (price: number, listPrice: number): number =>
  listPrice > price ? Math.round(((listPrice - price) / listPrice) * 100) : 0;
