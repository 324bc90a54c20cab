import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { isAssignedTo } from '#domain/delivery/delivery-status';
import { isDeliveryAgent } from '#backend/engine/access/caller';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

/** Geocodes a delivery address for the order's agent, and saves the position on the order for the tracking map. */
export const getLatLng = callable({
  name: 'location-getLatLng',
  allow: isDeliveryAgent,
  input: z.object({ deliveryAddress: textSchema, orderId: z.number() }),
  run: async ({ deliveryAddress, orderId: orderNumber }, { caller, backend }) => {
    const [order] = await backend.store.list('orders', {
      where: [['orderId', '==', orderNumber]],
      limit: 1,
    });
    if (!order || !isAssignedTo(order, caller.uid))
      throw new ApiError('denied', 'The order is not assigned to this delivery agent');

    const response = await geocodeSafely(backend.maps.geocode(deliveryAddress));
    const deliveryLatLng = response.results[0]?.geometry.location;
    if (response.status === 'OK' && deliveryLatLng)
      await backend.store.transaction(tx => tx.update(`orders/${order.id}`, { deliveryLatLng }));
    return response;
  },
});
