import type { Order } from '#domain/order/order';
import { mayUse } from '../caller.ts';
import type { Rules } from './rules.ts';

type View = { sees: 'everything' } | { sees: 'bought' | 'delivered'; uid: string };

const pagesWithOrders = ['admin-orders', 'admin-allusers', 'admin-home'];

/** orders/{id} */
export const ordersRules = {
  view: (caller): View | undefined => {
    if (pagesWithOrders.some(page => mayUse(caller, page))) return { sees: 'everything' };
    const { uid } = caller;
    if (caller.role === 'user') return { sees: 'bought', uid };
    return caller.role === 'deliveryAgent' ? { sees: 'delivered', uid } : undefined;
  },
  scope: (view, { where = [] }) => {
    if (view.sees === 'everything') return [];
    if (view.sees === 'bought') return [['userId', '==', view.uid]];
    // Agents find parcels by the number or the label that is written on them.
    const isOnParcel = where.some(([field, by]) => by === '==' && (field === 'orderId' || field === 'label'));
    return isOnParcel ? [] : [['deliveryAgentId', '==', view.uid]];
  },
} satisfies Rules<Order, View>;
