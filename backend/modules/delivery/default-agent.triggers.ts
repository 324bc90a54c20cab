import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { needsAgent } from '#domain/delivery/delivery-status';
import { hasObstacles } from '#domain/order/order-obstacles';
import { onWrite } from '#backend/engine/store/trigger';
import { readShopNow } from '../orders/read-shop-now.ts';
import { assignAgent } from './assign-agent.ts';

/**
 * Gives an order to its customer's default agent once it is confirmed and nothing stands in its way, unless staff have already
 * chosen an agent. If the default agent no longer delivers, the order is marked for staff, like the agent's other orders.
 */
export const assignDefaultAgent = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!after || !needsAgent(after)) return;
  // Other triggers may have cancelled it since, because nothing is left of it.
  const order = await tx.read(`orders/${id!}`);
  if (!order || !needsAgent(order) || hasObstacles(order, await readShopNow(order, tx))) return;
  if (before && needsAgent(before) && !hasObstacles(before, await readShopNow(before, tx))) return;
  const agentId = (await tx.read(`users/${order.userId}`))?.defaultDeliveryAgentId;
  if (!agentId) return;
  if (isActiveAgent(await tx.read(`users/${agentId}`)))
    // The day's deliveries of all subscriptions are created at midnight.
    await assignAgent(order, agentId, tx, { notifies: !order.subscription });
  else await tx.update(`orders/${id!}`, { deliveryAgentId: agentId, deliveryStatus: 'rejected' });
});
