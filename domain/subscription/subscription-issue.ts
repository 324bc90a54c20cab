import { lacksPincode } from '../delivery/delivers-to.ts';
import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import { findOrderIssue, type OrderIssue } from '../order/order-issue.ts';
import type { OrderLine } from '../order/order-line.ts';
import { deliveryTerms } from '../pricing/delivery-charge.ts';
import { lineSubtotal } from '../pricing/line-amounts.ts';
import { acceptsOrders } from '../settings/shop-offer.ts';
import { isDocumentMandatory, type StoreSettings } from '../settings/store-settings.ts';

export interface SubscriptionCheckoutSettings {
  store: Partial<StoreSettings>;
  delivery: Partial<DeliverySettings>;
}

/** Where the subscription is delivered. */
interface SubscriptionDestination {
  pincode: string;
  /** The ids of the products that the region of the address does not have. */
  notInRegion: readonly string[];
}

/**
 * Returns why a subscription cannot be bought without the cart, or undefined if it can. The page and the server both ask
 * here. The limits of an order's amount do not apply.
 */
export const findSubscriptionIssue = (
  line: OrderLine,
  { pincode, notInRegion }: SubscriptionDestination,
  { store, delivery }: SubscriptionCheckoutSettings,
): OrderIssue | undefined =>
  findOrderIssue({
    isClosed: !acceptsOrders(store),
    lines: [line],
    exclusiveVendors: [],
    isPickup: false,
    isDeliverable: deliveryTerms(delivery, pincode, [line]).isDeliverable,
    lacksPincode: lacksPincode({ pincode }, delivery),
    notInRegion,
    productsPrice: lineSubtotal(line),
    isOnlyMembership: false,
    needsSchedule: false, // a subscription has a schedule of its own
    hasSchedule: false,
    needsDocument: isDocumentMandatory(store),
    documents: 0,
  });
