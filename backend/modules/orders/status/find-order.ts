import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { isAssignedTo } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { hasPermission, isDeliveryAgent, isShopper, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';

export const orderNumberSchema = z.int().positive();

/** A number per order line, keyed by the line's index. */
export const lineCountsSchema = (count: z.ZodNumber) => z.record(z.string().regex(/^\d{1,3}$/), count);

export const managesOrders = (caller: Caller) => hasPermission(caller, 'admin-orders');

/** Staff who manage orders, and delivery agents. */
export const handlesOrders = (caller: Caller) => managesOrders(caller) || isDeliveryAgent(caller);

/**
 * Finds an order that the caller can act on: any for staff, an assigned one for an agent, an own one for a customer.
 * Any other order is reported like a missing one.
 */
export async function findOrder(
  orderNumber: number,
  caller: Caller,
  tx: Transaction,
): Promise<WithId<Order>> {
  const [order] = await tx.list('orders', { where: [['orderId', '==', orderNumber]], limit: 1 });
  const isOwn = isShopper(caller) && order?.userId === caller.uid;
  const isAssigned = isDeliveryAgent(caller) && !!order && isAssignedTo(order, caller.uid);
  if (!order || !(managesOrders(caller) || isOwn || isAssigned))
    throw new ApiError('not-found', 'Order not found');
  return order;
}
