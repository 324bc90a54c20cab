import type { WithId } from '#domain/cloud/values';
import type { Address } from '#domain/user/address';
import { hasDefaultSwitch, nextScreen, saveLabel, type AddressFlow } from './address-flow.ts';

const addressData = { id: 'home' } as WithId<Address>;
const choice = { routeFromSelectAddress: true, type: 'shipping' } as const;

it.each<[string, AddressFlow, string, string | undefined]>([
  ['a checkout without any address', { routeFromCheckoutPage: true }, 'deliver_here', 'order-summary'],
  [
    'the same for a quotation',
    { routeFromCheckoutPage: true, routeFromQuotation: true },
    'deliver_here',
    'quotation-checkout',
  ],
  ['a new address to deliver to', choice, 'deliver_here', 'order-summary'],
  ['a new billing address', { ...choice, type: 'billing' }, 'use_as_billing_address', 'order-summary'],
  ['a choice that names no type', { routeFromSelectAddress: true }, 'deliver_here', 'order-summary'],
  [
    'a new one for a subscription',
    { ...choice, routeFromSubSummary: true },
    'deliver_here',
    'subscription-summary',
  ],
  ['an edit during a checkout', { ...choice, addressData }, 'edit', 'order-summary'],
  [
    'an edit for a subscription',
    { ...choice, addressData, routeFromSubSummary: true },
    'edit',
    'subscription-summary',
  ],
  ['a new one for the address book', { addressLength: 2 }, 'save', undefined],
  ['an edit in the address book', { addressData, addressLength: 2 }, 'edit', undefined],
])('%s', (_, flow, label, screen) => {
  expect(saveLabel(flow)).toBe(label);
  expect(nextScreen(flow)).toBe(screen);
});

it.each<[string, AddressFlow, boolean]>([
  ['the first address', { addressLength: 0 }, false],
  ['a second address', { addressLength: 1 }, true],
  ['the only address, edited', { addressData, addressLength: 1 }, false],
  ['one of two addresses, edited', { addressData, addressLength: 2 }, true],
  ['a new address during a checkout', choice, false],
])('shows the default switch only when there is a choice: %s', (_, flow, isShown) =>
  expect(hasDefaultSwitch(flow)).toBe(isShown),
);
