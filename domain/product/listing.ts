import type { WhereClause } from '../cloud/query.ts';
import { listPrice } from '../pricing/list-price.ts';
import { activePriceSlabs, findPriceSlab } from '../pricing/slab.ts';
import type { PriceListEntry, Product } from './product.ts';

/** Whether customers find the product in lists and in the search. */
export const isListed = (product: Partial<Product> | undefined): boolean =>
  product?.status === true && !product.vendorDisabled;

/** The same rule as `isListed`, for a query. */
export const listedProducts: readonly WhereClause<keyof Product>[] = [
  ['status', '==', true],
  ['vendorDisabled', '!=', true],
];

/** Whether the shop sells the product at present. An option is on sale only while its base product is too. */
export const isOnSale = <P extends Pick<Product, 'status' | 'inactiveByVendor'>>(
  product: P | undefined,
): product is P => product !== undefined && product.status !== false && !product.inactiveByVendor;

/** What a customer orders of a product. Without a quantity, any for which the shop has a price. */
interface Selection {
  entry?: PriceListEntry;
  quantity?: number;
}

/** Whether the shop has no price for the selection, as after an import. It must not be taken for 0. */
export function lacksPrice(product: Partial<Product>, { entry, quantity }: Selection): boolean {
  const { isPriceList, priceList } = product;
  if (isPriceList && !entry)
    return (priceList ?? []).every(pack => lacksPrice(product, { entry: pack, quantity }));
  const hasSlab =
    quantity === undefined
      ? activePriceSlabs(product, entry?.weight).length > 0
      : findPriceSlab(product, quantity, entry?.weight) !== undefined;
  return !hasSlab && listPrice(product, entry) === undefined;
}

/** Whether staff have to enter a price before the sale. That of a quotation or an appointment can be agreed later. */
const needsPrice = (product: Partial<Product>, selection: Selection): boolean =>
  !product.productType && lacksPrice(product, selection);

/** Whether the product, or the selected pack of it, can be ordered, apart from its stock. */
export const isOrderable = (product: Product | undefined, selection: Selection = {}): product is Product =>
  isOnSale(product) && !needsPrice(product, selection);

/** The packs that customers can choose from, also those that are sold out. */
export const orderablePacks = (product: Partial<Product>): readonly PriceListEntry[] =>
  product.isPriceList ? (product.priceList ?? []).filter(entry => !needsPrice(product, { entry })) : [];
