import { roundTo } from './round-money.ts';

interface Prices {
  isPriceList?: boolean;
  prodPrice?: number | null;
  discountedPrice?: number | null;
  priceList?: readonly { price: number | null; discountedPrice?: number | null }[];
}

/** Returns the prices that lists show and sort by. With a price list: the lowest price and the highest discount. */
export function summarizePrices({ isPriceList, prodPrice, discountedPrice, priceList = [] }: Prices) {
  const offers = (isPriceList ? priceList : [{ price: prodPrice, discountedPrice }]).map(offer => {
    const price = offer.price ?? 0;
    const selling = offer.discountedPrice || price; // 0 is no discount, as in `unitPrice`
    return { selling, percent: price && ((price - selling) / price) * 100 };
  });
  // A pack without a price is not for sale, so it is not the cheapest one.
  const priced = offers.filter(({ selling }) => selling);
  return {
    discountedPrice: Math.min(...(priced.length ? priced : offers).map(({ selling }) => selling)),
    discount: roundTo(2, Math.max(...offers.map(({ percent }) => percent))),
  };
}
