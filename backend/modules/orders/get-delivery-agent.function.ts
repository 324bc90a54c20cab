import { z } from 'zod';
import { hasActiveAgent } from '#domain/delivery/delivery-status';
import { isShopper } from '#backend/engine/access/caller';
import { callable } from '../callable.ts';
import { orderIdSchema } from '../payments/order/order-choices.schema.ts';

/** Returns the name and phone number of the agent of the caller's open order, or null. Customers cannot read users. */
export const getDeliveryAgent = callable({
  name: 'orders-getDeliveryAgent',
  allow: isShopper,
  input: z.object({ orderId: orderIdSchema }),
  run: async ({ orderId }, { caller, backend: { store } }) => {
    const order = await store.read(`orders/${orderId}`);
    if (order?.userId !== caller.uid || !hasActiveAgent(order)) return null;
    const agent = await store.read(`users/${order.deliveryAgentId!}`);
    return agent ? { name: agent.name, phoneNo: agent.phoneNo } : null;
  },
});
