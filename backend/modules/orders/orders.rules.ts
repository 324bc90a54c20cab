import { isDeepStrictEqual } from 'node:util';
import type { WhereClause } from '#domain/cloud/query';
import { isStorePickup } from '#domain/order/destination';
import type { Order, PaymentClaim } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { isUnderWay } from '#domain/order/order-status';
import { orderViewingPermissions } from '#domain/user/manager-permissions';
import { acceptOrder } from './checkout/accept-order.ts';
import { isShopper, hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

type View =
  { access: 'all' } | { access: 'customer' | 'agent' | 'vendor'; uid: string; showUserDetails?: true };

/** orders/{id} */
export const ordersRules = {
  view: (caller): View | undefined => {
    if (hasPermission(caller, ...orderViewingPermissions)) return { access: 'all' };
    const accessByRole = { user: 'customer', deliveryAgent: 'agent', vendor: 'vendor' } as const;
    const { uid, role, showUserDetails } = caller;
    return role in accessByRole
      ? {
          access: accessByRole[role as keyof typeof accessByRole],
          uid,
          ...(showUserDetails && { showUserDetails }),
        }
      : undefined;
  },
  scope: (view, { where = [] }): readonly WhereClause[] => {
    if (view.access === 'all') return [];
    if (view.access === 'customer') return [['userId', '==', view.uid]];
    if (view.access === 'vendor') return [['vendorIds', 'has', view.uid]];
    // Delivery agents look up any parcel by the order number or label printed on it.
    const isParcelLookup = where.some(
      ([field, operator]) => operator === '==' && (field === 'orderId' || field === 'label'),
    );
    return isParcelLookup ? [] : [['deliveryAgentId', '==', view.uid]];
  },
  project: (order, view) => {
    if (view.access === 'vendor')
      return {
        ...toVendorView(order, view.uid),
        ...(view.showUserDetails && order.products.some(isLineOf(view.uid, order)) && toDestination(order)),
      };
    if (view.access === 'agent') return toAgentView(order, view.uid);
    return order;
  },
  queryableFields: ({ access }) => queryableFields[access],

  maxWritesPerBatch: 1,
  create: async (caller, change, tx) => {
    if (!isShopper(caller) || change.after.userId !== caller.uid) return false;
    change.after = await acceptOrder(change.after, change.ids[0]!, caller.uid, tx);
    return true;
  },
  update: (caller, change) => isShopper(caller) && validateCustomerUpdate(caller, change),
} satisfies Rules<Order, View>;

/** `products` is excluded, because a vendor may see only their own lines. */
const vendorQueryableFields = [
  'orderId',
  'createdAt',
  'status',
  'orderType',
  'vendors',
  'vendorId',
  'payment.status',
];

/** What an agent sees of an order that is not theirs and not on its way. None of these fields identifies the customer. */
const anonymousFields = [
  ...['orderId', 'label', 'createdAt', 'status', 'orderType', 'deliveryAgentId', 'deliveryStatus'],
  ...[
    'scheduledDate',
    'scheduledTime',
    'storePickupObj',
    'instantDelivery',
    'estimatedDeliveryTime',
    'deliveryOption',
    'totalAmountToPaid',
    'partialPayment',
    // What is still due depends on them.
    'ledger',
    'unavailableRefund',
  ],
];

const queryableFields: Partial<Record<View['access'], readonly string[]>> = {
  vendor: vendorQueryableFields,
  agent: [...anonymousFields, 'payment.completed', 'payment.mode', 'payment.status'],
};

/** Documents that no delivery needs. An uploaded one can be a prescription. */
const documentFields = ['uploadedDoc', 'invoice', 'creditNote', 'userSignUrl', 'resale'] as const;

/**
 * Any agent can find any order by its number, for parcels that agents hand over to each other. That must not turn the
 * orders into a list of customers, so it shows the customer only while there can be a parcel.
 */
function toAgentView(order: Order, uid: string): Partial<Order> {
  // Without the proof of a payment, which shows the customer's bank account.
  const { completed, mode, status, optionName } = order.payment;
  const payment = { completed, mode, status, optionName, details: null };
  const { ledger, claim } = order;
  const balance = { payment, ...(ledger && { ledger }), ...(claim && { claim: withoutProof(claim) }) };
  if (order.deliveryAgentId === uid || isUnderWay(order)) {
    const visible: Partial<Order> = { ...order, ...balance };
    for (const name of documentFields) delete visible[name];
    return visible;
  }
  return {
    ...Object.fromEntries(Object.entries(order).filter(([name]) => anonymousFields.includes(name))),
    ...balance,
    products: order.products.map(line => ({ ...line, commentMsg: '', commentImgs: [] })),
  };
}

/** Agents only need to know that nobody has checked the payment. */
const withoutProof = ({ mode, amount, walletAmount, cashbackAmount }: PaymentClaim): PaymentClaim => ({
  mode,
  amount,
  walletAmount,
  cashbackAmount,
});

/** The region's vendor also serves the lines that no other vendor sells. */
const isLineOf =
  (uid: string, { vendorId }: Order) =>
  (line: OrderLine | undefined): boolean =>
    !!line && (line.vendorId || vendorId) === uid;

/** Returns what a vendor needs to prepare the products, without any customer data. */
function toVendorView(order: Order, uid: string): Partial<Order> {
  const { orderId, createdAt, status, orderType, payment, vendors, vendorId, unavailable } = order;
  const { scheduledDate, scheduledTime, instantDelivery, estimatedDeliveryTime, deliveryOption } = order;
  const isOwn = isLineOf(uid, order);
  return {
    orderId,
    createdAt,
    status,
    vendors,
    vendorId,
    // When it has to be ready.
    scheduledDate,
    scheduledTime,
    instantDelivery,
    estimatedDeliveryTime,
    ...(deliveryOption && { deliveryOption }),
    ...(orderType && { orderType }),
    payment: { status: payment.status } as Order['payment'],
    ...(unavailable && {
      unavailable: Object.fromEntries(
        Object.entries(unavailable).filter(([index]) => isOwn(order.products[Number(index)])),
      ),
    }),
    // Lines are referenced by index, so other vendors' lines are redacted instead of removed.
    products: order.products.map(line =>
      isOwn(line) ? line : ({ productId: line.productId, vendorStatus: line.vendorStatus } as OrderLine),
    ),
  };
}

/** Returns where the order goes: the store for a pickup, otherwise the customer's address and phone number. */
function toDestination(order: Order): Partial<Order> {
  if (isStorePickup(order)) return { storePickupObj: order.storePickupObj };
  const { name, address, city, state, pincode, phoneNo } = order.address;
  return {
    address: { name, address, city, state, pincode, phoneNo } as Order['address'],
    region: order.region,
  };
}

/** Customers can report a failed payment. Statuses change only through `orders-changeStatus`. */
function validateCustomerUpdate({ uid }: Caller, change: Updated<Order>): boolean {
  const { before, after } = change;
  if (before.userId !== uid) return false;
  if (after.orderId === null) {
    // The client resubmitted the order after a lost response: keep the stored one.
    change.after = before;
    return true;
  }
  const isPaid = before.payment.completed || before.partialPayment?.online.completed === true;
  return (
    before.status === 'Pending' &&
    before.autoConfirmOrder &&
    !isPaid &&
    changesAreValid(change, { payment: isFailedPayment })
  );
}

const isFailedPayment = (value: unknown) =>
  isDeepStrictEqual(value, { completed: false, mode: null, details: null, status: 'failed' });
