import type { CartItem } from '../cart/cart-item.ts';
import { newLine } from '../cart/new-line.ts';
import type { Listed } from '../cloud/values.ts';
import type { Buyer } from '../pricing/buyer.ts';
import type { Product } from '../product/product.ts';
import type { FreeProductLimit } from './free-product-offer.ts';

/** A product as a present: it keeps its list price. Undefined when there is none to give. */
export function offeredLine(
  product: Listed<Product>,
  { type, variant }: FreeProductLimit['product'],
  buyer: Buyer,
): CartItem | undefined {
  const isPack = product.isPriceList && type === 'variant';
  const entry = isPack ? product.priceList?.find(({ weight }) => weight === variant) : undefined;
  if ((isPack && !entry) || (entry ? entry.totalQuantity : product.productQty) === '0') return undefined;
  const line = newLine(product, { entry }, buyer);
  const { pack, price, mrpPrice = price } = line;
  return {
    ...line,
    price: 0,
    mrpPrice,
    ...(pack && { pack: { ...pack, price: 0, ...(pack.perPcPrice !== undefined && { perPcPrice: 0 }) } }),
  };
}
