import type { WithId } from '../cloud/values.ts';
import { canMarkUnavailable, markUnavailable, type LineCounts } from '../order/edit-order.ts';
import type { OrderLine, VendorLineStatus } from '../order/order-line.ts';
import type { Order } from '../order/order.ts';
import { isOpenOrder, undispatchedStatuses } from '../order/order-status.ts';
import { lineSubtotal, sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';

/** features/multiVendor/vendors/{vendorId}/orders/{orderDocId}: an entry in a vendor's order list. Written by the server. */
export interface VendorOrder {
  order: { id: string; createdAt: Date };
  products: readonly { id: string; pack?: { weight: string } }[];
}

export interface VendorLine extends OrderLine {
  /** The line's position in the order's `products`. */
  index: number;
  vendorStatus: NonNullable<OrderLine['vendorStatus']>;
}

/** An order with only one vendor's lines. `totalAmountToPaid` is their subtotal. */
export interface VendorOrderView extends WithId<Order> {
  products: readonly VendorLine[];
}

/** What a vendor reports about their share of an order. */
export interface VendorStatusChange {
  /** "notSet" only saves the quantities. */
  status: VendorLineStatus;
  /** Keyed by the line's `index`. A line that is left out keeps its quantity. */
  unavailable?: LineCounts;
}

/** A subscription that is bought with an order is supplied through the orders of its deliveries. */
export function vendorLines(order: Pick<Order, 'products' | 'orderType'>, vendorId: string): VendorLine[] {
  const unanswered = { id: vendorId, status: 'notSet', unavailableQty: 0 } as const;
  return order.products
    .map((line, index) => ({ ...line, index, vendorStatus: line.vendorStatus ?? unanswered }))
    .filter(line => line.vendorId === vendorId)
    .filter(line => line.orderType !== 'subscription' || order.orderType === 'subscription');
}

export function toVendorOrderView(order: WithId<Order>, vendorId: string): VendorOrderView {
  const products = vendorLines(order, vendorId);
  return { ...order, products, totalAmountToPaid: roundMoney(sum(products.map(lineSubtotal))) };
}

/** Whether the vendor's report on a line is final. Until then, the vendor can still correct the quantity. */
export const isReportedByVendor = ({ vendorStatus }: Pick<OrderLine, 'vendorStatus'>): boolean =>
  !!vendorStatus && vendorStatus.status !== 'notSet';

/** The units of a line that its vendor will not supply. */
export function missingFromVendor(line: Pick<OrderLine, 'quantity' | 'vendorStatus'>): number {
  if (!isReportedByVendor(line)) return 0;
  const { status, unavailableQty } = line.vendorStatus!;
  return status === 'cancelled' ? line.quantity : unavailableQty;
}

/**
 * How many items the vendor has of a line that they reported short, even if they cancelled it afterwards. Undefined if that
 * is all of them or none.
 */
export function availableFromVendor({
  quantity,
  vendorStatus,
}: Pick<OrderLine, 'quantity' | 'vendorStatus'>): number | undefined {
  if (!vendorStatus?.unavailableQty) return undefined;
  return quantity - vendorStatus.unavailableQty || undefined;
}

/** Whether staff have to decide about items that a vendor will not supply, before the order is dispatched. */
export const isShortOfVendorItems = ({ status, products }: Pick<Order, 'status' | 'products'>): boolean =>
  undispatchedStatuses.includes(status) && products.some(line => missingFromVendor(line) > 0);

/** The status of a vendor's share: that of its first line that is not cancelled. */
export const shareStatus = (lines: readonly VendorLine[]): VendorLineStatus =>
  lines.map(({ vendorStatus }) => vendorStatus.status).find(status => status !== 'cancelled') ?? 'cancelled';

const transitions: Record<VendorLineStatus, readonly VendorLineStatus[]> = {
  notSet: ['cancelled', 'notSet', 'prepared'],
  prepared: ['dispatched'],
  dispatched: [],
  cancelled: [],
};

/**
 * Returns the statuses that a vendor can give these lines now. The one that moves them forward is last. Once the order is on its
 * way, the vendor cannot take anything out of it. "notSet" is among them while the quantities can change.
 */
export const nextShareStatuses = (
  order: Pick<Order, 'status'>,
  lines: readonly VendorLine[],
): readonly VendorLineStatus[] => {
  if (!isOpenOrder(order)) return [];
  const next = transitions[shareStatus(lines)];
  if (undispatchedStatuses.includes(order.status)) return next;
  return next.filter(status => status !== 'cancelled' && status !== 'notSet');
};

/**
 * Returns the fields that change when a vendor reports on their lines. The other lines stay as they are.
 * A vendor can correct a quantity until its line is prepared or cancelled. Only then does it lower the order's total.
 */
export function applyVendorStatus(
  order: Order,
  vendorId: string,
  change: VendorStatusChange,
): Partial<Order> {
  const lines = vendorLines(order, vendorId).map(line => withStatus(line, change));
  const products = [...order.products];
  const unavailable = { ...order.unavailable };
  for (const { index, ...line } of lines) {
    const missing = missingFromVendor(line);
    // Staff may have marked the same items already.
    if (missing > (unavailable[index] ?? 0)) unavailable[index] = missing;
    products[index] = line;
  }
  // Looks at the lines of all vendors, so that each vendor's status tells whether the order is complete.
  const isShort = products.some(
    ({ vendorStatus }) => vendorStatus?.status === 'cancelled' || !!vendorStatus?.unavailableQty,
  );
  const status = change.status === 'notSet' && isShort ? 'partiallyCancelled' : change.status;
  const vendors = order.vendors?.map(entry => (entry.id === vendorId ? { ...entry, status } : entry));
  const hasUnavailable = Object.keys(unavailable).length > 0;
  return {
    products,
    ...(vendors && { vendors }),
    ...(hasUnavailable && canMarkUnavailable(order) && markUnavailable(order, unavailable)),
  };
}

/**
 * Returns the fields that change when an order is dispatched before its vendors have finished their reports: what they have
 * saved as missing is not in the parcel, so the customer does not pay for it.
 */
export function applySavedShortages(order: Order): Partial<Order> {
  const { products, unavailable = {} } = order;
  const counts = products.map(({ vendorStatus }, index) =>
    Math.max(vendorStatus?.unavailableQty ?? 0, unavailable[index] ?? 0),
  );
  const isUnchanged = counts.every((count, index) => count === (unavailable[index] ?? 0));
  return isUnchanged || !canMarkUnavailable(order)
    ? {}
    : markUnavailable(order, Object.fromEntries(counts.entries()));
}

function withStatus(line: VendorLine, { status, unavailable = {} }: VendorStatusChange): VendorLine {
  const { vendorStatus: stored, index, quantity } = line;
  if (stored.status === 'cancelled') return line;
  const unavailableQty = (isReportedByVendor(line) ? undefined : unavailable[index]) ?? stored.unavailableQty;
  return {
    ...line,
    vendorStatus: { ...stored, unavailableQty, status: unavailableQty === quantity ? 'cancelled' : status },
  };
}
