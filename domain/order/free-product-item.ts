import type { CartItem } from '../cart/cart-item.ts';
import { isSameProduct } from '../cart/cart-price.ts';
import { createCartItem } from '../cart/create-cart-item.ts';
import type { WithId } from '../cloud/values.ts';
import type { PricingContext } from '../pricing/pricing-context.ts';
import { sum } from '../pricing/line-amounts.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { findPack } from '../product/find-pack.ts';
import { isOnSale } from '../product/listing.ts';
import { canSupply, stockOf } from '../product/stock.ts';
import type { FreeProductLimit } from './free-product-offer.ts';

/** Builds the zero-price line for a free product, keeping its list price. Returns undefined if it is unavailable. */
export function createFreeProductItem(
  product: WithId<Product>,
  { type, variant }: FreeProductLimit['product'],
  pricing: PricingContext,
): CartItem | undefined {
  const isPack = product.isPriceList && type === 'variant';
  const entry = isPack ? findPack(product, variant) : undefined;
  if ((isPack && !entry) || !canGiveAway(product, entry, 1)) return undefined;
  const line = createCartItem(product, { entry }, pricing);
  const { pack, price, mrpPrice = price } = line;
  return {
    ...line,
    price: 0,
    mrpPrice,
    ...(pack && { pack: { ...pack, price: 0, ...(pack.perPcPrice !== undefined && { perPcPrice: 0 }) } }),
  };
}

/** Whether the shop can add this many units to an order for free. It gives away nothing that it would have to restock first. */
export function canGiveAway(product: Product, pack: PriceListEntry | undefined, units: number): boolean {
  const stock = stockOf(product, pack);
  return isOnSale(product) && stock !== '0' && canSupply(stock, product.stopWhenNoQty, units);
}

/** Whether the stock covers the free product in addition to the units of it that the customer is buying. */
export function canSupplyFreeProduct(freeProduct: CartItem, lines: readonly CartItem[]): boolean {
  const bought = lines.filter(line => !line.orderType && isSameProduct(line, freeProduct));
  const units = freeProduct.quantity + sum(bought.map(({ quantity }) => quantity));
  return canSupply(freeProduct.totalQty, freeProduct.stopWhenNoQty, units);
}
