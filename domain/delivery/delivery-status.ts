import type { Order } from '../order/order.ts';
import { isStorePickup } from '../order/destination.ts';
import { orderBalance } from '../order/order-balance.ts';
import { awaitsDispatch, isOpenOrder, undispatchedStatuses } from '../order/order-status.ts';
import { awaitsFirstDay } from '../subscription/ordered-days.ts';
import { needsDeliveryTime } from './delivery-methods.ts';

type DeliveryState = Pick<Order, 'status' | 'deliveryStatus'>;

/**
 * What an agent does for the order at the customer's door: deliver goods, or only collect cash. The cash for a subscription is
 * collected with its first day.
 */
export function findAgentTask(order: Order): 'delivery' | 'cash' | undefined {
  if (needsDeliveryTime(order.products)) return 'delivery';
  return !awaitsFirstDay(order) && orderBalance(order).cashToCollect > 0 ? 'cash' : undefined;
}

/** Whether the order is this agent's to handle. An order that the agent rejected keeps their id, but is not theirs. */
export const isAssignedTo = (
  { deliveryAgentId, deliveryStatus }: Pick<Order, 'deliveryAgentId' | 'deliveryStatus'>,
  agentId: string,
): boolean => deliveryAgentId === agentId && deliveryStatus !== 'rejected';

/** Whether there is something to do for an agent, and a confirmed order has none yet. It is false until the order has a number. */
export const needsAgent = (order: Order): boolean =>
  awaitsDispatch(order) &&
  order.orderId !== null &&
  !order.deliveryAgentId &&
  !isStorePickup(order) &&
  findAgentTask(order) !== undefined;

/** Whether staff have to find another agent, because the assigned one rejected the order or no longer delivers. */
export const awaitsNewAgent = (order: Order): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'rejected' && findAgentTask(order) !== undefined;

/** Whether an agent is responsible for the order now. */
export const hasActiveAgent = (order: Order): boolean =>
  isOpenOrder(order) &&
  !!order.deliveryAgentId &&
  order.deliveryStatus !== 'rejected' &&
  findAgentTask(order) !== undefined;

/** Whether there is only cash to collect, no agent does, and the customer has not reported a payment. */
export const awaitsCollector = (order: Order): boolean =>
  isOpenOrder(order) && !order.claim && findAgentTask(order) === 'cash' && !hasActiveAgent(order);

/** Whether the customer waits for a confirmed order that nobody has begun to deliver, with or without an agent. */
export const awaitsDelivery = (order: Order): boolean =>
  awaitsDispatch(order) &&
  !isDeliveryInProgress(order) &&
  !isStorePickup(order) &&
  findAgentTask(order) === 'delivery';

/** Whether the assigned agent still has to begin. */
export const awaitsStart = (order: Order): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'notStarted' && findAgentTask(order) !== undefined;

/** Whether the assigned agent can still start the delivery. */
export const canStartDelivery = (order: Order): boolean =>
  awaitsStart(order) && findAgentTask(order) === 'delivery';

/** Whether the assigned agent can still reject the order. With `deliveryFeature` off, agents dispatch without a start. */
export const canRejectDelivery = (order: Order): boolean =>
  awaitsStart(order) && undispatchedStatuses.includes(order.status);

/** Whether the agent is on the way. A cancelled order keeps its `deliveryStatus`. */
export const isDeliveryInProgress = (order: DeliveryState): boolean =>
  isOpenOrder(order) && order.deliveryStatus === 'inProgress';
