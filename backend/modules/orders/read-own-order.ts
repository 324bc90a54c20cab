import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';

/** Reads a customer's order by its document id. Someone else's order is reported like a missing one. */
export async function readOwnOrder(
  orderDocId: string,
  uid: string,
  reader: Pick<Transaction, 'read'>,
): Promise<WithId<Order>> {
  const order = await reader.read(`orders/${orderDocId}`);
  if (order?.userId !== uid) throw new ApiError('not-found', 'Order not found');
  return order;
}
