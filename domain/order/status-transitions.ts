import { needsDeliveryTime } from '../delivery/delivery-methods.ts';
import { paidByHand } from '../payment/payment-terms.ts';
import { awaitsFirstDay, hasOrderedDays } from '../subscription/ordered-days.ts';
import type { Role } from '../user/role.ts';
import type { Order, OrderStatus } from './order.ts';

type OrderState = Pick<Order, 'status' | 'ledger' | 'products' | 'claim'> & {
  payment: Pick<Order['payment'], 'completed'>;
};
type Transitions = Record<OrderStatus, readonly OrderStatus[]>;

const shopTransitions: Transitions = {
  Pending: ['Rejected', 'Confirmed'],
  Rejected: [],
  Confirmed: ['Cancelled', 'Dispatched'],
  Cancelled: [],
  Dispatched: ['Cancelled', 'Delivered'],
  Delivered: ['Returned'],
  Returned: [],
};

/**
 * Who may move an order from which status to which. It applies to the orders that the role has access to: a customer's
 * own, an agent's assigned ones, and all for a manager with the permission. A payment also confirms a pending order.
 */
const transitions: Record<Role, Partial<Transitions>> = {
  admin: shopTransitions,
  manager: shopTransitions,
  user: { Pending: ['Cancelled'], Confirmed: ['Cancelled'] },
  deliveryAgent: { Pending: ['Dispatched'], Confirmed: ['Dispatched'], Dispatched: ['Delivered'] },
  // Vendors report the progress of their own lines, which does not change the order's status.
  vendor: {},
};

/**
 * Returns the statuses that the role can give the order now. The one that moves the order forward is last. The purchase of a
 * subscription cannot be sent out before its first day, and an agent only collects its cash.
 */
export function nextStatuses(order: OrderState, role: Role): readonly OrderStatus[] {
  const { status, payment, products, claim } = order;
  const isPaid = status !== 'Pending' && payment.completed;
  // Staff would have to return this money, whereas wallet and gateway payments go back by themselves.
  const hasSentMoney = !!claim || paidByHand(order) > 0;
  const isPartlyHandedOver = products.some(({ vendorStatus }) => vendorStatus?.status === 'dispatched');
  if (role === 'user' && (isPaid || hasSentMoney || hasOrderedDays(order) || isPartlyHandedOver)) return [];
  const canDispatch = role === 'deliveryAgent' ? needsDeliveryTime(products) : !awaitsFirstDay(order);
  return (transitions[role][status] ?? []).filter(next => next !== 'Dispatched' || canDispatch);
}

export const canChangeStatus = (order: OrderState, role: Role, status: OrderStatus): boolean =>
  nextStatuses(order, role).includes(status);

/** Whether the role can give this status to any order at all. */
export const canEverSetStatus = (role: Role, status: OrderStatus): boolean =>
  Object.values(transitions[role]).some(statuses => statuses.includes(status));

export const MAX_ORDER_NOTE_LENGTH = 2000;

/** The argument of `orders-changeStatus`. */
export interface StatusChangeRequest {
  /** The order number. */
  orderId: number;
  status: Exclude<OrderStatus, 'Pending' | 'Returned'>;
  /** The status that the caller saw. If it is given, the request fails when the order has moved on. */
  from?: OrderStatus;
  /** For "Cancelled". */
  reason?: string;
  /** For "Dispatched": a message or tracking link for the customer. */
  message?: string;
  /** For "Confirmed": the number of pieces per line index. */
  pieces?: Readonly<Record<string, number>>;
}

/** `success` is false if the order's status, which is returned either way, did not allow the change. */
export interface StatusChangeResult {
  success: boolean;
  status: OrderStatus;
}
