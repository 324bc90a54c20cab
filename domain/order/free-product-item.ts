import type { CartItem } from '../cart/cart-item.ts';
import { createCartItem } from '../cart/create-cart-item.ts';
import type { WithId } from '../cloud/values.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import type { Product } from '../product/product.ts';
import type { FreeProductLimit } from './free-product-offer.ts';

/** Builds the zero-price line for a free product, keeping its list price. Returns undefined if it is unavailable. */
export function createFreeProductItem(
  product: WithId<Product>,
  { type, variant }: FreeProductLimit['product'],
  pricing: PricingContext,
): CartItem | undefined {
  const isPack = product.isPriceList && type === 'variant';
  const entry = isPack ? product.priceList?.find(({ weight }) => weight === variant) : undefined;
  if ((isPack && !entry) || (entry ? entry.totalQuantity : product.productQty) === '0') return undefined;
  const line = createCartItem(product, { entry }, pricing);
  const { pack, price, mrpPrice = price } = line;
  return {
    ...line,
    price: 0,
    mrpPrice,
    ...(pack && { pack: { ...pack, price: 0, ...(pack.perPcPrice !== undefined && { perPcPrice: 0 }) } }),
  };
}
