import { listPrice, type EnteredPrices } from './list-price.ts';
import { roundTo } from './round-money.ts';

interface Prices {
  isPriceList?: boolean;
  prodPrice?: number | null;
  discountedPrice?: number | null;
  priceList?: readonly EnteredPrices[];
}

/** Returns the prices that lists show and sort by. With a price list: the lowest price and the highest discount. */
export function summarizePrices({ isPriceList, prodPrice, discountedPrice, priceList = [] }: Prices) {
  const entries = isPriceList ? priceList : [{ price: prodPrice, discountedPrice }];
  // A pack without a price is not for sale, so it is not the cheapest one. One for 0 is.
  const priced = entries.filter(entry => listPrice({}, entry) !== undefined);
  const offers = (priced.length ? priced : entries).map(entry => {
    const price = listPrice({}, entry) ?? 0;
    const selling = entry.discountedPrice || price; // 0 is no discount, as in `unitPrice`
    return { selling, percent: price && ((price - selling) / price) * 100 };
  });
  return {
    discountedPrice: Math.min(...offers.map(({ selling }) => selling)),
    discount: roundTo(2, Math.max(...offers.map(({ percent }) => percent))),
  };
}
