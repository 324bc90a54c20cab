import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';

/** Navigation state of the address editor. */
export interface AddressFlow {
  /** The address to edit; absent for a new address. */
  addressData?: WithId<Address>;
  /** Number of addresses in the list that opened the editor. */
  addressLength?: number;
  /** A checkout found no default address. */
  routeFromCheckoutPage?: boolean;
  /** Opened from the checkout's address list; `type` says which address is being chosen. */
  routeFromSelectAddress?: boolean;
  type?: 'shipping' | 'billing';
  /** Which checkout to return to: a subscription's or a quotation's. */
  routeFromSubSummary?: boolean;
  routeFromQuotation?: boolean;
}

type SaveLabel = 'save' | 'edit' | 'deliver_here' | 'use_as_billing_address';

/** Returns the label key of the editor's save button. */
export function saveLabel(flow: AddressFlow): SaveLabel {
  if (flow.addressData) return 'edit';
  if (flow.routeFromCheckoutPage) return 'deliver_here';
  if (!flow.routeFromSelectAddress) return 'save';
  return flow.type === 'billing' ? 'use_as_billing_address' : 'deliver_here';
}

type CheckoutRoute = 'order-summary' | 'quotation-checkout' | 'subscription-summary';

/** Returns the checkout route to open after saving, or undefined when opened from the address book. */
export function nextScreen(flow: AddressFlow): CheckoutRoute | undefined {
  const isFirst = flow.routeFromCheckoutPage && !flow.addressData;
  return isFirst || flow.routeFromSelectAddress ? checkoutRoute(flow) : undefined;
}

export function checkoutRoute({ routeFromSubSummary, routeFromQuotation }: AddressFlow): CheckoutRoute {
  if (routeFromSubSummary) return 'subscription-summary';
  return routeFromQuotation ? 'quotation-checkout' : 'order-summary';
}

/** A user's only address is always the default, and a billing address never becomes it: neither has the switch. */
export const hasDefaultSwitch = ({ addressData, addressLength = 0, type }: AddressFlow) =>
  type !== 'billing' && addressLength > (addressData ? 1 : 0);
