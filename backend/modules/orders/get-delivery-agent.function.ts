import { z } from 'zod';
import { hasActiveAgent } from '#domain/delivery/delivery-status';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Returns the name and phone number of the agent of the caller's open order, or null. Customers cannot read users. */
export const getDeliveryAgent = callable({
  name: 'orders-getDeliveryAgent',
  allow: isShopper,
  input: z.object({ orderId: idSchema }),
  run: async ({ orderId: orderDocId }, { caller, backend: { store } }) => {
    const order = await store.read(`orders/${orderDocId}`);
    if (order?.userId !== caller.uid || !hasActiveAgent(order)) return null;
    const agent = await store.read(`users/${order.deliveryAgentId!}`);
    return agent ? { name: agent.name, phoneNo: agent.phoneNo } : null;
  },
});
