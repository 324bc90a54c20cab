import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { canRejectDelivery, canStartDelivery, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { StatusChangeResult } from '#domain/order/status-transitions';
import { isDeliveryAgent } from '#backend/engine/access/caller';
import { idSchema, positionSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { changeOrderStatus } from '../orders/status/change-status.function.ts';
import { findOrder, orderNumberSchema } from '../orders/status/find-order.ts';

/** Dispatches the caller's order, stores its destination and tells the customer that they can track it. */
export const startDelivery = callable({
  name: 'delivery-startDelivery',
  allow: isDeliveryAgent,
  input: z.object({ orderId: orderNumberSchema, deliveryLatLng: positionSchema }),
  run: ({ orderId: orderNumber, deliveryLatLng: requested }, { caller, backend: { store } }) =>
    store.transaction(async (tx): Promise<StatusChangeResult> => {
      const order = await findOrder(orderNumber, caller, tx);
      if (!canStartDelivery(order)) return { success: isDeliveryInProgress(order), status: order.status };
      const deliveryLatLng = order.deliveryLatLng ?? requested;
      await tx.update(`orders/${order.id}`, { deliveryStatus: 'inProgress', deliveryLatLng });
      await sendShopMessage(
        order.userId,
        {
          type: 'order',
          status: 'deliveryStarted',
          orderId: orderNumber,
          agentId: caller.uid,
          deliveryLatLng,
        },
        tx,
      );
      const result = await changeOrderStatus(
        order,
        { orderId: orderNumber, status: 'Dispatched' },
        caller,
        tx,
      );
      // Returning the refusal would commit the changes above.
      if (!result.success) throw new ApiError('conflict', 'The order can no longer be dispatched');
      return result;
    }),
});

/** Declines an assignment that has not been started. The order keeps the agent's id, so that staff see who declined. */
export const rejectDelivery = callable({
  name: 'delivery-rejectOrder',
  allow: isDeliveryAgent,
  input: z.object({ id: idSchema }),
  run: ({ id }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await tx.read(`orders/${id}`);
      if (order?.deliveryAgentId !== caller.uid) throw new ApiError('not-found', 'Order not found');
      if (canRejectDelivery(order)) await tx.update(`orders/${id}`, { deliveryStatus: 'rejected' });
      else if (order.deliveryStatus !== 'rejected')
        throw new ApiError('conflict', 'The delivery can no longer be rejected');
      return { success: true };
    }),
});
