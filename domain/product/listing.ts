import type { WhereClause } from '../cloud/query.ts';
import type { Product } from './product.ts';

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

/**
 * Whether staff still have to enter a price, as after an import. Until then, the product would cost nothing. Packs have prices of
 * their own, and that of a quotation or an appointment can be agreed later.
 */
const lacksPrice = ({
  prodPrice,
  discountedPrice,
  isPriceList,
  priceSlabs,
  productType,
}: Partial<Product>): boolean =>
  !isPriceList &&
  !productType &&
  !priceSlabs?.active &&
  (prodPrice === undefined || prodPrice === null) &&
  !discountedPrice;

/** Whether the product can be ordered, apart from its stock. */
export const isOrderable = (product: Product | undefined): product is Product =>
  isOnSale(product) && !lacksPrice(product);
