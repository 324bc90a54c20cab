import { orderablePacks } from './listing.ts';
import type { PriceListEntry, Product } from './product.ts';

type Stock = Pick<Product, 'stopWhenNoQty' | 'productQty' | 'isPriceList' | 'priceList'>;

/** Reads a stored stock. An import can leave a number in place of the text, and a negative one for backorders. */
function readStock(stored: string | number | null | undefined): string {
  const stock = String(stored ?? '');
  return Number(stock) < 0 ? '0' : stock;
}

/** The stock of a product, or of one pack of its price list. Empty if it is not tracked. */
export const stockOf = (
  { productQty }: Pick<Product, 'productQty'>,
  entry?: Pick<PriceListEntry, 'totalQuantity'>,
): string => readStock(entry ? entry.totalQuantity : productQty);

/** Returns the product with none in stock. A stock that is not tracked stays so. */
export const withoutStock = <P extends Stock>(product: P): P => ({
  ...product,
  ...(product.productQty && { productQty: '0' }),
  ...(product.priceList && {
    priceList: product.priceList.map(entry => ({
      ...entry,
      ...(entry.totalQuantity && { totalQuantity: '0' }),
    })),
  }),
});

/** Whether the product is out of stock and allows no backorders. With a price list, every entry must be out. */
export function isSoldOut(product: Partial<Product>): boolean {
  const { stopWhenNoQty, isPriceList } = product;
  const quantities = isPriceList
    ? orderablePacks(product).map(entry => stockOf(product, entry))
    : [stockOf(product)];
  return stopWhenNoQty === true && quantities.length > 0 && quantities.every(quantity => quantity === '0');
}

export const isEntrySoldOut = (
  { stopWhenNoQty }: Pick<Product, 'stopWhenNoQty'>,
  entry: Pick<PriceListEntry, 'totalQuantity'>,
): boolean => stopWhenNoQty === true && stockOf({}, entry) === '0';

/** The maximum quantity per customer. Untracked stock, or "0" with backorders, sets no limit. */
export const maxPurchasable = ({ maxQty }: Pick<Product, 'maxQty'>, stock: string | undefined): number =>
  Math.min(maxQty || Infinity, Number(readStock(stock)) || Infinity);

/** Whether the stock covers `units`. Always true for untracked stock, and for zero stock with backorders. */
export const canSupply = (
  stock: string | undefined,
  stopWhenNoQty: boolean | undefined,
  units: number,
): boolean => !stock || (stock === '0' ? !stopWhenNoQty : units <= Number.parseInt(stock, 10));
