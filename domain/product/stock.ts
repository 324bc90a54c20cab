import type { PriceListEntry, Product } from './product.ts';

type Stock = Pick<Product, 'stopWhenNoQty' | 'productQty' | 'isPriceList' | 'priceList'>;

/** None are left, and the shop does not sell what it has not. Of a price list, nothing is. */
export function isSoldOut({ stopWhenNoQty, productQty, isPriceList, priceList = [] }: Stock): boolean {
  const left = isPriceList ? priceList.map(({ totalQuantity }) => totalQuantity) : [productQty];
  return stopWhenNoQty === true && left.length > 0 && left.every(quantity => quantity === '0');
}

export const isEntrySoldOut = (
  { stopWhenNoQty }: Pick<Product, 'stopWhenNoQty'>,
  { totalQuantity }: Pick<PriceListEntry, 'totalQuantity'>,
): boolean => stopWhenNoQty === true && totalQuantity === '0';

/** How many one person may have. Without digits, and at "0" where selling goes on, the stock is no limit. */
export const maxPurchasable = ({ maxQty }: Pick<Product, 'maxQty'>, stock: string | undefined): number =>
  Math.min(maxQty || Infinity, Number(stock) || Infinity);

/** Can the shop send this many? An empty stock is not counted, and at none some products are sold on. */
export const canSupply = (
  stock: string | undefined,
  stopWhenNoQty: boolean | undefined,
  units: number,
): boolean => !stock || (stock === '0' ? !stopWhenNoQty : units <= Number.parseInt(stock, 10));
