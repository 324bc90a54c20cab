import { fieldOp, type WithId } from '#domain/cloud/values';
import { findAgentTask } from '#domain/delivery/delivery-status';
import type { NotificationLink } from '#domain/links/banner-link';
import type { Order } from '#domain/order/order';
import { isOpenOrder } from '#domain/order/order-status';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { filterReachable, findStaff } from '../chat/messages.triggers.ts';
import { enqueuePush } from '../chat/push-to-users.job.ts';
import { formatOrderNumber } from '../orders/order-number.ts';

/**
 * Gives the order to an agent, and by default notifies the agent. The agent of a subscription's day also collects the cash that is
 * still due for its purchase.
 */
export async function assignAgent(
  order: WithId<Order>,
  agentId: string,
  tx: Transaction,
  { notifies = true } = {},
): Promise<void> {
  const { purchaseOrderId } = order.subscription ?? {};
  const purchase = purchaseOrderId && (await tx.read(`orders/${purchaseOrderId}`));
  if (purchase && isOpenOrder(purchase) && findAgentTask(purchase) === 'cash')
    await assignAgent(purchase, agentId, tx, { notifies: false });
  await tx.update(`orders/${order.id}`, {
    deliveryAgentId: agentId,
    deliveryStatus: 'notStarted',
    isAgentUnavailable: fieldOp.delete,
  });
  if (notifies) await announceOrder(order, tx, agentId);
}

/** Notifies the order's agent, or staff if it has none. */
export async function announceOrder(order: Order, tx: Transaction, agentId?: string): Promise<void> {
  const link: NotificationLink = agentId
    ? { type: 'deliveryMsg' }
    : { type: 'userOrderMsg', ids: [String(order.orderId)] };
  const body = await formatOrderNumber(order, tx);
  for (const uid of agentId ? [agentId] : await filterReachable(await findStaff('admin-orders', tx), tx)) {
    const title = await translateFor(uid, 'ADMIN_CHAT', 'new_order_placed', tx);
    await enqueuePush([uid], { title, body, link }, tx);
  }
}
