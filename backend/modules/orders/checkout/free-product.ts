import type { FreeProductLimit } from '#domain/order/free-product-offer';
import { createFreeProductItem } from '#domain/order/free-product-item';
import type { OrderLine } from '#domain/order/order-line';
import { freeLine } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { Product } from '#domain/product/product';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';

const offers = 'settings/freeProductsLimit';

/** The free product that an order of this value has earned by an offer. */
export async function buildFreeProductLine(
  offerId: string,
  worth: number,
  buyer: PricingContext,
  tx: Transaction,
): Promise<OrderLine> {
  if (offerId.includes('/')) rejectOrder('order-changed');
  const { active } = (await tx.read<{ active?: boolean }>(offers)) ?? {};
  const limit = await tx.read<FreeProductLimit>(`${offers}/limits/${offerId}`);
  if (!active || !limit?.active || limit.orderAmount > worth) return rejectOrder('order-changed');
  const uses = await tx.list(`${offers}/limits/${offerId}/usage`, { where: [['userId', '==', buyer.uid]] });
  const product = await tx.read<Product>(`products/${limit.product.id}`);
  const freeProduct = product && createFreeProductItem(product, limit.product, buyer);
  if (uses.length >= limit.perUser || !freeProduct) return rejectOrder('order-changed');
  return freeLine({ ...limit, freeProduct });
}
