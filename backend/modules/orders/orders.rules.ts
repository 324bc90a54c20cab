import { isDeepStrictEqual } from 'node:util';
import type { WhereClause } from '#domain/cloud/query';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { buildOrder } from './checkout/build-order.ts';
import { isShopper, hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Updated } from '#backend/engine/store/change';
import { changesAreValid, changesOnly } from '#backend/engine/access/field-rules';
import { isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

type View = { sees: 'everything' } | { sees: 'bought' | 'delivered' | 'sold'; uid: string };

const pagesWithOrders = ['admin-orders', 'admin-allusers', 'admin-home'];

/** orders/{id} */
export const ordersRules = {
  view: (caller): View | undefined => {
    if (pagesWithOrders.some(page => hasPermission(caller, page))) return { sees: 'everything' };
    const sees = { user: 'bought', deliveryAgent: 'delivered', vendor: 'sold' } as const;
    const { uid, role } = caller;
    return role in sees ? { sees: sees[role as keyof typeof sees], uid } : undefined;
  },
  scope: (view, { where = [] }): readonly WhereClause[] => {
    if (view.sees === 'everything') return [];
    if (view.sees === 'bought') return [['userId', '==', view.uid]];
    if (view.sees === 'sold') return [['vendorIds', 'has', view.uid]];
    // Agents find parcels by the number or the label that is written on them.
    const isOnParcel = where.some(([field, by]) => by === '==' && (field === 'orderId' || field === 'label'));
    return isOnParcel ? [] : [['deliveryAgentId', '==', view.uid]];
  },
  project: (order, view) => (view.sees === 'sold' ? forSeller(order, view.uid) : order),
  queryableFields: ({ sees }) => (sees === 'sold' ? shownToSellers : undefined),

  create: async (caller, change, tx) => {
    if (!isShopper(caller) || change.after.userId !== caller.uid) return false;
    change.after = await buildOrder(change.after, change.ids[0]!, caller.uid, tx);
    return true;
  },
  update: (caller, change) => isShopper(caller) && changesOwn(caller, change),
} satisfies Rules<Order, View>;

/** Of the lines, only the seller's own are. */
const shownToSellers = [
  'orderId',
  'createdAt',
  'status',
  'orderType',
  'vendors',
  'vendorId',
  'payment.status',
];

/** What a seller needs to get the goods ready, and nothing of who buys them. */
function forSeller(order: Order, uid: string): Partial<Order> {
  const { orderId, createdAt, status, orderType, payment, vendors, vendorId } = order;
  return {
    ...{ orderId, createdAt, status, vendors, vendorId },
    ...(orderType && { orderType }),
    payment: { status: payment.status } as Order['payment'],
    // The places of the lines count, so none is left out.
    products: order.products.map(line =>
      [line.vendorId, vendorId].includes(uid)
        ? line
        : ({ productId: line.productId, vendorStatus: line.vendorStatus } as OrderLine),
    ),
  };
}

/** Shoppers take an order back until it is paid, and say when a payment has failed. */
function changesOwn({ uid }: Caller, change: Updated<Order>): boolean {
  const { before, after } = change;
  if (before.userId !== uid) return false;
  if (after.orderId === null) {
    // The same order once more, since its answer got lost.
    change.after = before;
    return true;
  }
  const isPaid = before.payment.completed || before.partialPayment?.online.completed === true;
  const isOnItsWay = before.status === 'Confirmed' || before.status === 'Dispatched';
  if (after.status === 'Cancelled' && (before.status === 'Pending' || (isOnItsWay && !isPaid)))
    return cancels(change);
  return (
    before.status === 'Pending' &&
    before.autoConfirmOrder &&
    !isPaid &&
    changesAreValid(change, { payment: isFailed })
  );
}

/** Nobody takes an order back in the name of the shop. */
function cancels(change: Updated<Order>): boolean {
  const { before, after } = change;
  const { reason = '' } = after.cancelData ?? {};
  after.cancelData = { reason, by: `${before.userName} (User)` };
  return isText(reason) && changesOnly(change, ['status', 'cancelData']);
}

const isFailed = (value: unknown) =>
  isDeepStrictEqual(value, { completed: false, mode: null, details: null, status: 'failed' });
