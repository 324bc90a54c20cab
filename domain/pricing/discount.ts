import { activeDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { PricingContext } from './pricing-context.ts';

/** Percent off the list price for this person now. What retailers get takes the place of a deal. */
export function discountPercent(
  { deal, retailDiscount }: Pick<Product, 'deal' | 'retailDiscount'>,
  buyer: PricingContext,
): number {
  if (buyer.isRetailer && retailDiscount) return retailDiscount;
  return activeDeal(deal, buyer)?.percent ?? 0;
}

/** Not rounded: only totals are. */
export const applyDiscount = (listPrice: number, percent: number) => listPrice - (listPrice * percent) / 100;
