import { ApiError } from '#domain/cloud/api-error';
import type { Caller } from '#backend/engine/access/caller';
import { number, record, text } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocodeSafely } from './geocode-safely.ts';

const isDeliveryAgent = ({ role }: Caller) => role === 'deliveryAgent';

/** Where the agent has to go. The order keeps the position, for the map of everybody who follows the delivery. */
export const getLatLng = callable(
  'location-getLatLng',
  isDeliveryAgent,
  async (argument, { caller, backend }) => {
    const { deliveryAddress, orderId } = record(argument);
    const [order] = await backend.store.list<{ deliveryAgentId?: string }>('orders', {
      where: [['orderId', '==', number(orderId)]],
      limit: 1,
    });
    if (order?.deliveryAgentId !== caller.uid)
      throw new ApiError('denied', 'Only for the agent who delivers the order');

    const answer = await geocodeSafely(backend.places.geocode(text(deliveryAddress)));
    const deliveryLatLng = answer.results[0]?.geometry.location;
    if (answer.status === 'OK' && deliveryLatLng)
      await backend.store.transaction(tx => tx.update(`orders/${order.id}`, { deliveryLatLng }));
    return answer;
  },
);
