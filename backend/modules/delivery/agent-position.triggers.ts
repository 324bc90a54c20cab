import { agentPositionPath } from '#domain/delivery/agent-position';
import { isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { openStatuses } from '#domain/order/order-status';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

const deliveringAgentId = (order: Order | undefined) =>
  order && isDeliveryInProgress(order) ? order.deliveryAgentId : undefined;

/** Lets a customer read the agent's position from the start of the delivery until the order is closed or reassigned. */
export const syncPositionAccess = onWrite('orders/{id}', async ({ before, after }, tx) => {
  const agentIds = [deliveringAgentId(before), deliveringAgentId(after)];
  if (agentIds[0] === agentIds[1]) return;
  for (const agentId of agentIds) if (agentId) await updateCustomers(agentId, tx);
});

async function updateCustomers(agentId: string, tx: Transaction): Promise<void> {
  const path = agentPositionPath(agentId);
  const orders = await tx.list('orders', {
    where: [
      ['deliveryAgentId', '==', agentId],
      ['deliveryStatus', '==', 'inProgress'],
      ['status', 'in', openStatuses],
    ],
  });
  const customerIds = [...new Set(orders.map(({ userId }) => userId))];
  if (!customerIds.length) return tx.delete(path);
  // A position from before the first delivery started is stale, and may be another customer's address.
  const wasDelivering = (await tx.read(path))?.customerIds;
  await (wasDelivering ? tx.update(path, { customerIds }) : tx.set(path, { customerIds }));
}
