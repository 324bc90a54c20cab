import { runningDeal } from '../product/deal.ts';
import type { Product } from '../product/product.ts';
import type { Buyer } from './buyer.ts';

/** Percent off the list price for this person now. What retailers get takes the place of a deal. */
export function reductionFor(
  { deal, retailDiscount }: Pick<Product, 'deal' | 'retailDiscount'>,
  buyer: Buyer,
): number {
  if (buyer.isRetailer && retailDiscount) return retailDiscount;
  return runningDeal(deal, buyer)?.percent ?? 0;
}

/** Not rounded: only totals are. */
export const reduced = (listPrice: number, percent: number) => listPrice - (listPrice * percent) / 100;
