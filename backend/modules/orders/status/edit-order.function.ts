import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { isActiveAgent } from '#domain/delivery/delivery-agent';
import { isAssignedTo } from '#domain/delivery/delivery-status';
import { canMarkUnavailable, markUnavailable } from '#domain/order/edit-order';
import { isOpenOrder } from '#domain/order/order-status';
import { gatewayNames } from '#domain/payment/gateways';
import { isPayable } from '#domain/order/order-balance';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { assignAgent } from '../../delivery/assign-agent.ts';
import {
  findOrder,
  handlesOrders,
  lineCountsSchema,
  managesOrders,
  orderNumberSchema,
} from './find-order.ts';

/** Records how many items of each line cannot be supplied, and applies their price. Counts never go down. */
export const saveUnavailableProducts = callable({
  name: 'orders-saveUnavailableProducts',
  allow: handlesOrders,
  input: z.object({ orderId: orderNumberSchema, unavailable: lineCountsSchema(z.int().min(0)) }),
  run: ({ orderId: orderNumber, unavailable: requested }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      if (!canMarkUnavailable(order)) throw new ApiError('conflict', 'The order can no longer be edited');
      const counts: Record<string, number> = { ...order.unavailable };
      for (const [index, count] of Object.entries(requested)) {
        const line = order.products[Number(index)];
        // Days that were cancelled before the customer paid for them count already.
        if (count > (counts[index] ?? 0) && line?.orderType === 'subscription')
          throw new ApiError('invalid', 'A subscription is refunded by cancelling its deliveries');
        if (count > (line?.quantity ?? 0))
          throw new ApiError('invalid', 'More items are unavailable than were ordered');
        counts[index] = Math.max(count, counts[index] ?? 0);
      }
      const changes = markUnavailable(order, counts);
      await tx.update(`orders/${order.id}`, changes);
      return { unavailable: changes.unavailable, unavailablePrice: changes.unavailablePrice };
    }),
});

/** Gives an open order to a delivery agent. */
export const assignDeliveryAgent = callable({
  name: 'orders-assignDeliveryAgent',
  allow: managesOrders,
  input: z.object({ orderId: orderNumberSchema, agentId: idSchema }),
  run: ({ orderId: orderNumber, agentId }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      if (!isActiveAgent(await tx.read(`users/${agentId}`)))
        throw new ApiError('invalid', 'The user is not an active delivery agent');
      if (!isOpenOrder(order)) throw new ApiError('conflict', 'The order is closed');
      // A repeat must not reset a delivery that has started.
      if (!isAssignedTo(order, agentId)) await assignAgent(order, agentId, tx);
      return { success: true };
    }),
});

/** Stores the gateway that the customer intends to use. The other modes are set by their payment functions. */
export const setPaymentMode = callable({
  name: 'orders-setPaymentMode',
  allow: isShopper,
  input: z.object({ orderId: orderNumberSchema, mode: z.enum(gatewayNames) }),
  run: ({ orderId: orderNumber, mode }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      // Leaving "cash" without paying would leave the agent with nothing to collect.
      if (!isPayable(order) || order.payment.mode === 'cash')
        throw new ApiError('conflict', 'The payment mode can no longer be changed');
      await tx.update(`orders/${order.id}`, { 'payment.mode': mode });
      return { success: true };
    }),
});
