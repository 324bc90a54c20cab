import { listPrice, type EnteredPrices } from './list-price.ts';
import { roundTo } from './round-money.ts';

interface Prices {
  isPriceList?: boolean;
  prodPrice?: number | null;
  discountedPrice?: number | null;
  priceList?: readonly EnteredPrices[];
}

/** A pack without a price is not for sale, so it is not the cheapest one. One for 0 is. */
function listOffers({ isPriceList, prodPrice, discountedPrice, priceList = [] }: Prices) {
  const entries = isPriceList ? priceList : [{ price: prodPrice, discountedPrice }];
  return entries.flatMap(entry => {
    const price = listPrice({}, entry);
    if (price === undefined) return [];
    const selling = entry.discountedPrice || price; // 0 is no discount, as in `unitPrice`
    return { selling, percent: price && ((price - selling) / price) * 100 };
  });
}

/** The price of the product or of its cheapest pack, without the user's discounts. Undefined if none has been entered. */
export function lowestPrice(prices: Prices): number | undefined {
  const offers = listOffers(prices);
  return offers.length ? Math.min(...offers.map(({ selling }) => selling)) : undefined;
}

/** Returns the prices that lists sort by. With a price list: the lowest price and the highest discount. */
export function summarizePrices(prices: Prices) {
  const percentages = listOffers(prices).map(({ percent }) => percent);
  return {
    discountedPrice: lowestPrice(prices) ?? 0,
    discount: percentages.length ? roundTo(2, Math.max(...percentages)) : 0,
  };
}
