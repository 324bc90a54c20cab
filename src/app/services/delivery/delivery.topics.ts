import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { LatLng } from '#domain/places/geocoding';
import type { Address } from '#domain/user/address';

/**
 * `orderId` is the order number. If the order's status no longer allows a change, for example because the customer
 * cancelled, the request fails as a "conflict".
 */
export interface DeliveryTopics {
  /** Live. Defaults to the signed-in agent. */
  'delivery:getAllOrdersOfDeliveryAgent': [agentId?: string];
  /** All open orders, then the closed ones loaded so far, each newest first. */
  'delivery:publishAllOrdersOfDeliveryAgent': [orders: readonly WithId<Order>[]];
  'delivery:noOrdersOfDeliveryAgent': [];
  'delivery:loadMoreOrdersOfDeliveryAgent': [];
  'delivery:noMoreOrdersOfDeliveryAgent': [];
  'delivery:removeOrdersOfDeliveryAgentSubs': [];

  /** Geocodes the address if it has no coordinates. For a delivery in progress, it only finds the destination. */
  'delivery:startDelivery': [orderId: number, address: Address];
  'delivery:startDeliverySuccess': [orderId: number, destination: LatLng];
  'delivery:startDeliveryUnsuccessful': [message: string];

  /** Only "delivered" has a response. */
  'delivery:updateDeliveryStatus':
    [orderId: number, status: 'delivered'] | [orderId: number, status: 'inProgress', destination: LatLng];
  'delivery:finishedNavigationSuccess': [];

  // For shops without navigation.
  'delivery:dispacthOrderByAgent': [orderId: number];
  'delivery:dispacthOrderByAgentSuccessfully': [];
  'delivery:deliverOrderByAgent': [orderId: number];
  'delivery:deliverOrderByAgentSuccessfully': [];

  'delivery:updateLatLongOfDeliveryAgent': [latitude: number, longitude: number];

  /** Live, until the next request or "delivery:stopLatestLatLngOfDeliveryAgent". */
  'delivery:getLatestLatLngOfDeliveryAgent': [agentId: string];
  'delivery:stopLatestLatLngOfDeliveryAgent': [];
  /** A position that no device has reported has no `reportedAt`. */
  'delivery:publishLatestLatLngOfDeliveryAgent': [latitude: number, longitude: number, reportedAt?: Date];
  /** "waiting": the agent has not reported a position yet. "ended": the agent is not, or no longer, on the way. */
  'delivery:noLatLngOfDeliveryAgent': [reason: 'waiting' | 'ended'];
}
