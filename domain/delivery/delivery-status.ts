import type { Order } from '../order/order.ts';
import { isStorePickup } from '../order/destination.ts';
import { orderBalance } from '../order/order-balance.ts';
import { awaitsDispatch, isOpenOrder, undispatchedStatuses } from '../order/order-status.ts';
import { needsDeliveryTime } from './delivery-methods.ts';

type DeliveryState = Pick<Order, 'status' | 'deliveryStatus'>;

/** Whether the order is this agent's to handle. An order that the agent rejected keeps their id, but is not theirs. */
export const isAssignedTo = (
  { deliveryAgentId, deliveryStatus }: Pick<Order, 'deliveryAgentId' | 'deliveryStatus'>,
  agentId: string,
): boolean => deliveryAgentId === agentId && deliveryStatus !== 'rejected';

/**
 * Whether a confirmed order has goods to deliver or cash to collect, and no agent yet. It is false until the order has a
 * number.
 */
export const needsAgent = (order: Order): boolean =>
  awaitsDispatch(order) &&
  order.orderId !== null &&
  !order.deliveryAgentId &&
  !isStorePickup(order) &&
  (needsDeliveryTime(order.products) || orderBalance(order).cashToCollect > 0);

/** Whether staff have to find another agent, because the assigned one rejected the order or no longer delivers. */
export const awaitsNewAgent = (order: DeliveryState): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'rejected';

/** Whether an agent is responsible for the order now. */
export const hasActiveAgent = (order: DeliveryState & Pick<Order, 'deliveryAgentId'>): boolean =>
  isOpenOrder(order) && !!order.deliveryAgentId && order.deliveryStatus !== 'rejected';

/** Whether the customer waits for a confirmed order that nobody has begun to deliver, with or without an agent. */
export const awaitsDelivery = (order: Order): boolean =>
  awaitsDispatch(order) &&
  !isDeliveryInProgress(order) &&
  !isStorePickup(order) &&
  needsDeliveryTime(order.products);

/** Whether the assigned agent can still start the delivery. */
export const isAwaitingDelivery = (order: DeliveryState): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'notStarted';

/** Whether the assigned agent can still reject the delivery. With `deliveryFeature` off, agents dispatch without a start. */
export const canRejectDelivery = (order: DeliveryState): boolean =>
  isAwaitingDelivery(order) && undispatchedStatuses.includes(order.status);

/** Whether the agent is on the way. A cancelled order keeps its `deliveryStatus`. */
export const isDeliveryInProgress = (order: DeliveryState): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'inProgress';
