import { Refused } from '#domain/cloud/refused';
import type { Caller } from '../../documents/caller.ts';
import { number, record, text } from '../arguments.ts';
import { callable } from '../callable.ts';
import { geocoded } from './geocoded.ts';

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
      throw new Refused('denied', 'Only for the agent who delivers the order');

    const answer = await geocoded(backend.places.find(text(deliveryAddress)));
    const deliveryLatLng = answer.results[0]?.geometry.location;
    if (answer.status === 'OK' && deliveryLatLng)
      await backend.store.transaction(tx => tx.update(`orders/${order.id}`, { deliveryLatLng }));
    return answer;
  },
);
