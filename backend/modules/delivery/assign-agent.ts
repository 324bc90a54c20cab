import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { enqueuePush } from '../chat/push-to-users.job.ts';
import { formatOrderNumber } from '../orders/order-number.ts';

/** Gives the order to an agent, and by default notifies the agent. */
export async function assignAgent(
  order: WithId<Order>,
  agentId: string,
  tx: Transaction,
  { notifies = true } = {},
): Promise<void> {
  await tx.update(`orders/${order.id}`, {
    deliveryAgentId: agentId,
    deliveryStatus: 'notStarted',
    isAgentUnavailable: fieldOp.delete,
  });
  if (!notifies) return;
  const title = await translateFor(agentId, 'ADMIN_CHAT', 'new_order_placed', tx);
  const body = await formatOrderNumber(order, tx);
  await enqueuePush([agentId], { title, body, link: { type: 'deliveryMsg' } }, tx);
}
