import { activeDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';

/** Returns the user's current discount on the list price. A retailer discount takes precedence over a deal. */
export function discountPercent(
  { deal, retailDiscount }: Pick<Product, 'deal' | 'retailDiscount'>,
  pricing: PricingContext,
): number {
  if (pricing.isRetailer && retailDiscount) return retailDiscount;
  return activeDeal(deal, pricing)?.percent ?? 0;
}

/** The result is not rounded; only totals are. */
export const applyDiscount = (listPrice: number, percent: number) => listPrice - (listPrice * percent) / 100;
