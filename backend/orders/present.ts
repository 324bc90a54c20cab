import type { FreeProductLimit } from '#domain/order/free-product-offer';
import { offeredLine } from '#domain/order/offered-line';
import type { OrderLine } from '#domain/order/order-line';
import { freeLine } from '#domain/pricing/amounts-to-pay';
import type { Buyer } from '#domain/pricing/buyer';
import type { Product } from '#domain/product/product';
import type { Transaction } from '../documents/transaction.ts';
import { refuse } from './refuse.ts';

const offers = 'settings/freeProductsLimit';

/** The free product that an order of this value has earned by an offer. */
export async function present(
  offerId: string,
  worth: number,
  buyer: Buyer,
  tx: Transaction,
): Promise<OrderLine> {
  if (offerId.includes('/')) refuse('order-changed');
  const { active } = (await tx.read<{ active?: boolean }>(offers)) ?? {};
  const limit = await tx.read<FreeProductLimit>(`${offers}/limits/${offerId}`);
  if (!active || !limit?.active || limit.orderAmount > worth) return refuse('order-changed');
  const uses = await tx.list(`${offers}/limits/${offerId}/usage`, { where: [['userId', '==', buyer.uid]] });
  const product = await tx.read<Product>(`products/${limit.product.id}`);
  const freeProduct = product && offeredLine(product, limit.product, buyer);
  if (uses.length >= limit.perUser || !freeProduct) return refuse('order-changed');
  return freeLine({ ...limit, freeProduct });
}
