import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';

/** Reads the caller's order by its document id. Someone else's order is reported like a missing one. */
export async function findOwnOrder(id: string, { uid }: Caller, tx: Transaction): Promise<Order> {
  const order = await tx.read(`orders/${id}`);
  if (order?.userId !== uid) throw new ApiError('not-found', 'Order not found');
  return order;
}
