import type { FreeProductLimit } from '#domain/order/free-product-offer';
import { createFreeProductItem } from '#domain/order/free-product-item';
import type { OrderLine } from '#domain/order/order-line';
import { toFreeOrderLine } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { Product } from '#domain/product/product';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';

const offersPath = 'settings/freeProductsLimit';

/** Builds the order line of a free-product offer. Throws if the order does not qualify. */
export async function buildFreeProductLine(
  offerId: string,
  orderValue: number,
  pricing: PricingContext,
  tx: Transaction,
): Promise<OrderLine> {
  if (offerId.includes('/')) rejectOrder('order-changed');
  const { active } = (await tx.read<{ active?: boolean }>(offersPath)) ?? {};
  const limit = await tx.read<FreeProductLimit>(`${offersPath}/limits/${offerId}`);
  if (!active || !limit?.active || limit.orderAmount > orderValue) return rejectOrder('order-changed');
  const uses = await tx.list(`${offersPath}/limits/${offerId}/usage`, {
    where: [['userId', '==', pricing.uid]],
  });
  const product = await tx.read<Product>(`products/${limit.product.id}`);
  const freeProduct = product && createFreeProductItem(product, limit.product, pricing);
  if (uses.length >= limit.perUser || !freeProduct) return rejectOrder('order-changed');
  return toFreeOrderLine({ ...limit, freeProduct });
}
