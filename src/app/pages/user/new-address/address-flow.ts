import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';

/** What the screen that opens the address editor tells it; everything may be missing. */
export interface AddressFlow {
  /** The address to edit. Without one, a new address begins. */
  addressData?: WithId<Address>;
  /** How many addresses the list holds that the shopper comes from. */
  addressLength?: number;
  /** A checkout found no default address. */
  routeFromCheckoutPage?: boolean;
  /** The checkout asks for its shipping or billing address, which `type` tells. */
  routeFromSelectAddress?: boolean;
  type?: 'shipping' | 'billing';
  /** That checkout is one of a subscription, or of what waits for a quotation. */
  routeFromSubSummary?: boolean;
  routeFromQuotation?: boolean;
}

type SaveLabel = 'save' | 'edit' | 'deliver_here' | 'use_as_billing_address';

/** What the one button of the editor says. */
export function saveLabel(journey: AddressFlow): SaveLabel {
  if (journey.addressData) return 'edit';
  if (journey.routeFromCheckoutPage) return 'deliver_here';
  if (!journey.routeFromSelectAddress) return 'save';
  return journey.type === 'billing' ? 'use_as_billing_address' : 'deliver_here';
}

/** Where a checkout goes on once the address is saved; the address book has no such screen. */
export function nextScreen(journey: AddressFlow): string | undefined {
  const isFirst = journey.routeFromCheckoutPage && !journey.addressData;
  return isFirst || journey.routeFromSelectAddress ? checkoutOf(journey) : undefined;
}

export function checkoutOf({ routeFromSubSummary, routeFromQuotation }: AddressFlow): string {
  if (routeFromSubSummary) return 'subscription-summary';
  return routeFromQuotation ? 'quotation-checkout' : 'order-summary';
}

/** With a single address there is nothing to choose: it is the default. */
export const hasDefaultSwitch = ({ addressData, addressLength = 0 }: AddressFlow) =>
  addressLength > (addressData ? 1 : 0);
