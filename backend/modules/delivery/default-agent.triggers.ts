import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { needsAgent } from '#domain/delivery/delivery-status';
import { onWrite } from '#backend/engine/store/trigger';
import { assignAgent } from './assign-agent.ts';

/** Gives an order to its customer's default agent when it is confirmed, unless staff have already chosen an agent. */
export const assignDefaultAgent = onWrite('orders/{id}', async ({ before, after: order, ids: [id] }, tx) => {
  if (!order || !needsAgent(order) || (before && needsAgent(before))) return;
  const agentId = (await tx.read(`users/${order.userId}`))?.defaultDeliveryAgentId;
  if (!agentId || !isActiveAgent(await tx.read(`users/${agentId}`))) return;
  // The day's deliveries of all subscriptions are created at midnight.
  await assignAgent({ ...order, id: id! }, agentId, tx, { notifies: !order.subscription });
});
