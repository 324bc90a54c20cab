import { agentPositionPath } from '#domain/delivery/agent-position';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { storeAddress } from './settings.ts';
import { demoUsers } from './users.ts';

const deliveryAgentId = demoUsers.deliveryAgent.uid;
const labels = ['Morning round', 'Evening round', 'Fragile'] as const;
const [morning, evening] = labels;
export const orderLabels = { labels };

/** By order id. The morning round includes an order that is not assigned to the agent. */
const orderChanges: Record<string, Partial<Order>> = {
  'demo-order-3': { deliveryAgentId, deliveryStatus: 'delivered' },
  'demo-order-10': { deliveryAgentId, deliveryStatus: 'rejected' },
  'demo-order-11': { deliveryAgentId, deliveryStatus: 'notStarted', label: evening },
  'demo-order-12': { label: morning },
  'demo-order-13': { label: morning },
  'demo-order-14': { deliveryAgentId, deliveryStatus: 'notStarted', label: evening },
  'demo-order-15': { label: morning },
};

/** Gives the demo agent an order in every state, and a position for the delivery in progress. */
export async function seedDeliveries(tx: Transaction): Promise<void> {
  await tx.set('ordersMetaData/customLabel', orderLabels);
  for (const [id, changes] of Object.entries(orderChanges)) await tx.update(`orders/${id}`, changes);
  await tx.merge(agentPositionPath(deliveryAgentId), {
    latitude: storeAddress.lat,
    longitude: storeAddress.lng,
  });
}
