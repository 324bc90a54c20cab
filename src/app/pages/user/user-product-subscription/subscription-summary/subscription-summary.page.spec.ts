import { createPlan } from '#domain/subscription/subscription-plan';
import { Documents } from '#app/platform/cloud/documents';
import { PaymentOptions } from '#app/services/payment/payment-options';
import { openScreen } from '../../../testing/open-screen.ts';
import SubscriptionSummaryPage from './subscription-summary.page.ts';

const plan = createPlan({ type: 'daily', length: 5, qtyPerDay: 1 });
const subData = { ...plan, product: { productId: 'red', parentProductId: 'mug' }, requestId: 'request' };

it.each([
  ['shows the price of a subscription to an option', true, true, 'app-price'],
  ['says that an option is not offered while its base product is off sale', false, true, 'app-empty-state'],
  ['says that nothing is offered in a shop without subscriptions', true, false, 'app-empty-state'],
])('%s', async (_, status, subscriptionFeature, shown) => {
  const documents: Record<string, object> = {
    'products/mug': { id: 'mug', status },
    'products/mug/options/red': { id: 'red', prodPrice: 50, subscription: { isAllowed: true } },
    'settings/environment': { subscriptionFeature },
    'settings/subscription': { isActive: true, dailyDeliveries: { min: 1, max: 30 } },
  };
  const read = (path: string) => Promise.resolve(documents[path]);
  const { page } = await openScreen(SubscriptionSummaryPage, {
    stored: { subData },
    providers: [
      { provide: Documents, useValue: { read, list: () => Promise.resolve([]) } },
      { provide: PaymentOptions, useValue: { load: () => Promise.resolve({ info: {}, gateways: {} }) } },
    ],
  });
  expect(page.querySelector(shown)).not.toBeNull();
});
