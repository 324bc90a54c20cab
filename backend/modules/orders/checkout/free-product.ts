import { canSupplyFreeProduct, createFreeProductItem } from '#domain/order/free-product-item';
import type { OrderLine } from '#domain/order/order-line';
import { toFreeOrderLine, type AmountsToPay } from '#domain/pricing/amounts-to-pay';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { hasUsesLeft } from '#domain/pricing/has-uses-left';
import { reachesMinimum } from '#domain/pricing/reaches-minimum';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';

const offersPath = 'settings/freeProductsLimit';

/**
 * Builds the order line of a free-product offer. Throws if the order does not qualify. Returns undefined if the
 * product is unavailable, because a missing gift must not block the order.
 */
export async function buildFreeProductLine(
  offerId: string,
  { orderValue, products }: Pick<AmountsToPay, 'orderValue' | 'products'>,
  pricing: PricingContext,
  tx: Transaction,
): Promise<OrderLine | undefined> {
  if (offerId.includes('/')) rejectOrder('order-changed');
  const { active } = await readSettings(tx, offersPath);
  const limit = await tx.read(`${offersPath}/limits/${offerId}`);
  // An offer that lacks its minimum or its limit gives nothing away.
  if (!active || !limit?.active || !reachesMinimum(orderValue, limit.orderAmount))
    return rejectOrder('order-changed');
  if (await isOfferUsedUp(offerId, pricing.uid, tx)) rejectOrder('order-changed');
  const product = await tx.read(`products/${limit.product.id}`);
  const freeProduct = product && createFreeProductItem(product, limit.product, pricing);
  if (!freeProduct || !canSupplyFreeProduct(freeProduct, products)) return undefined;
  return toFreeOrderLine({ ...limit, freeProduct });
}

/** Whether the customer has got this offer as often as they can. */
export async function isOfferUsedUp(
  offerId: string,
  userId: string,
  reader: Pick<Transaction, 'read' | 'list'>,
): Promise<boolean> {
  const limit = await reader.read(`${offersPath}/limits/${offerId}`);
  const uses = await reader.list(`${offersPath}/limits/${offerId}/usage`, {
    where: [['userId', '==', userId]],
  });
  return !!limit && !hasUsesLeft(uses.length, limit.perUser);
}
