import { TestBed } from '@angular/core/testing';
import { toWire, type WithId } from '#domain/cloud/values';
import { createPlan } from '#domain/subscription/subscription-plan';
import type { Address } from '#domain/user/address';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';
import { PaymentOptions } from '#app/services/payment/payment-options';
import { openScreen } from '../../../testing/open-screen.ts';
import SubscriptionSummaryPage from './subscription-summary.page.ts';

const plan = createPlan({ type: 'daily', length: 5, qtyPerDay: 1 });
const friend = { id: 'friend', pincode: '682001', createdAt: new Date(0) } as WithId<Address>;
const home = { ...friend, id: 'home', defaultAddress: true };
const subData = { ...plan, product: { productId: 'red', parentProductId: 'mug' }, requestId: 'request' };
const picked = { choices: { address: friend }, changedAt: new Date() };

async function open(isOnSale = true, subscriptionFeature = true) {
  const documents: Record<string, object> = {
    'products/mug': { id: 'mug', status: isOnSale },
    'products/mug/options/red': { id: 'red', prodPrice: 50, subscription: { isAllowed: true } },
    'settings/environment': { subscriptionFeature },
    'settings/subscription': { isActive: true, isCashAllowed: true, dailyDeliveries: { min: 1, max: 30 } },
  };
  const read = (path: string) => Promise.resolve(documents[path]);
  const list = vi.fn(() => Promise.resolve([home, friend]));
  return openScreen(SubscriptionSummaryPage, {
    stored: { subData, 'choices/red': toWire(picked) as typeof picked },
    providers: [
      { provide: Documents, useValue: { read, list } },
      {
        provide: PaymentOptions,
        useValue: {
          load: async () => {
            // Nobody pays before the addresses are read again: they may have changed on another device.
            await vi.waitFor(() => expect(list).toHaveBeenCalled());
            return { info: { isCod: true }, gateways: {} };
          },
        },
      },
    ],
  });
}

it.each([
  ['shows the price of a subscription to an option', true, true, 'app-price'],
  ['says that an option is not offered while its base product is off sale', false, true, 'app-empty-state'],
  ['says that nothing is offered in a shop without subscriptions', true, false, 'app-empty-state'],
])('%s', async (_, isOnSale, subscriptionFeature, shown) => {
  const { page } = await open(isOnSale, subscriptionFeature);
  expect(page.querySelector(shown)).not.toBeNull();
});

it('delivers to the picked address, and the next subscription to the default one', async () => {
  const screen = await open();
  screen.answer('product-subscriptions:payWithCash', () => true);
  await screen.press('ion-item');
  const request = ['product-subscriptions:payWithCash', expect.objectContaining({ address: friend })];
  await vi.waitFor(() => expect(screen.published).toHaveBeenCalledWith(...request, 'request'));
  await vi.waitFor(async () => expect(await TestBed.inject(LocalStore).get('choices/red')).toBeUndefined());
});
