import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import type { BackendProcess } from '#testing/backend-process';
import { subscriptionSettings } from '#backend/demo/features';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { goTo, payWith, signIn, signOut, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { subscribeToWater } from './support/subscribe.ts';

const { administrator, shopper } = demoUsers;

async function setUp(page: Page, backend: BackendProcess, { phoneNo }: DemoUser): Promise<void> {
  await backend.put('settings/subscription', subscriptionSettings);
  await signIn(page, backend, phoneNo.slice(3));
}

async function openOffer(page: Page, productId: string): Promise<void> {
  await page.evaluate(`history.pushState({ productId: '${productId}' }, '', '/product-details')`);
  await page.reload();
  await page.locator('app-subscription-offer ion-item').click();
}

const newestSubscription = async (backend: BackendProcess) =>
  Object.values(await backend.list<ProductSubscription>('subscriptions')).sort(
    (a, b) => Number(b.createdAt) - Number(a.createdAt),
  )[0];

test('a shopper subscribes to a pack through the cart, then pauses and removes it', async ({
  page,
  backend,
}) => {
  await setUp(page, backend, shopper);
  await openOffer(page, 'curd-thick');
  await page
    .locator('app-price-list-row', { hasText: '1 kg' })
    .getByRole('button', { name: 'Subscribe' })
    .click();
  const form = page.locator('app-create-subscription');
  await form.locator('ion-segment-button', { hasText: 'Weekly' }).click();
  for (const day of ['Tuesday', 'Wednesday', 'Friday', 'Saturday']) await tap(page, day);
  await form.getByText('09:00 AM - 12:00 PM').click();
  await form.getByText('₹380.00').waitFor();
  await tap(page, 'Subscribe');
  await tap(page, 'Continue');
  await page.locator('app-user-cart').getByText('Curd, thick (1 kg)').waitFor();

  await backend.put('settings/subscription', { ...subscriptionSettings, isActive: false });
  await page.reload();
  await page.getByText('This subscription is no longer offered.').waitFor();
  await backend.put('settings/subscription', subscriptionSettings);
  await page.reload();

  await page.locator('app-user-cart ion-footer').getByText('₹380.00').waitFor();
  await tap(page, 'Checkout');
  await page.locator('app-order-summary ion-footer .amount').waitFor();
  await tap(page, 'Place Order');
  await payWith(page, 'Cash on delivery');
  await tap(page, 'OK');
  await page.locator('app-user-order-history').waitFor();
  expect(await newestSubscription(backend)).toMatchObject({
    amountPayable: 380,
    totalDeliveries: 4,
    deliveryDays: ['Monday', 'Thursday'],
    deliverySlot: { start: '09:00 AM' },
  });

  await page.goto('/');
  await goTo(page, 'My Subscriptions');
  const card = page.locator('app-subscription-card', { hasText: 'Curd, thick (1 kg)' });
  await card.getByRole('button', { name: 'Pause' }).click();
  await card.getByText('Paused').waitFor();
  expect(await newestSubscription(backend)).toMatchObject({ active: false });
  await card.getByRole('button', { name: 'Remove' }).click();
  await page.getByText('not refunded automatically').waitFor();
  await tap(page, 'Remove');
  await card.waitFor({ state: 'detached' });
});

test('a shopper pays a subscription directly, after leaving the gateway once', async ({ page, backend }) => {
  await setUp(page, backend, shopper);
  await openOffer(page, 'milk-bread');
  await page.locator('app-create-subscription ion-segment-button', { hasText: 'Monthly' }).click();
  await tap(page, 'Buy now');
  await page.getByText('Please select at least one date of the month.').waitFor();
  for (const date of ['10', '20'])
    await page.locator('app-create-subscription .days').getByText(date).click();
  await tap(page, 'Buy now');
  await tap(page, 'Continue');

  const cash = page.locator('app-subscription-summary ion-item', { hasText: 'Cash on delivery' });
  await cash.waitFor();
  await backend.put('settings/subscription', { ...subscriptionSettings, isCashAllowed: false });
  await cash.click();
  await page.getByText('This payment mode is no longer available.').waitFor();
  await tap(page, 'OK');
  await cash.waitFor({ state: 'detached' });

  const openGateway = async (name: string) => {
    const mode = page.locator('app-subscription-summary ion-item', { hasText: name });
    const [tab] = await Promise.all([page.waitForEvent('popup'), mode.click()]);
    await tab.getByText('88.20').waitFor();
    await page.getByText('Waiting for your payment').waitFor();
    return tab;
  };
  await openGateway('Net banking');
  await tap(page, 'Cancel');
  await page.locator('app-payment-waiting').waitFor({ state: 'detached' });
  const paytm = await openGateway('Paytm');
  // A plain click would wait for the tab, which closes itself.
  await paytm.getByRole('button', { name: 'Pay', exact: true }).dispatchEvent('click');
  await page.getByText('Your subscription has been created.').waitFor();
  await tap(page, 'OK');
  await tap(page, 'View Subscription');
  const card = page.locator('app-subscription-card', { hasText: '₹88.20' });
  await card.getByText('Next order:').waitFor();
  expect(await newestSubscription(backend)).toMatchObject({
    payment: { completed: true, mode: 'paytm' },
  });

  // Staff still find what was paid.
  await card.getByRole('button', { name: 'Remove' }).click();
  await tap(page, 'Remove');
  await card.waitFor({ state: 'detached' });
  await page.goto('/');
  await signOut(page);
  await signIn(page, backend, administrator.phoneNo.slice(3));
  await goTo(page, 'Subscriptions');
  await card.getByText('Amount Paid: ₹88.20').waitFor();
  expect(await card.getByRole('button').count()).toBe(0);
});

test('an administrator pauses and resumes a subscription, changes the limits and opens a chat', async ({
  page,
  backend,
}) => {
  await setUp(page, backend, administrator);
  await subscribeToWater(backend);
  await goTo(page, 'Subscriptions');
  const card = page.locator('app-subscription-card', { hasText: 'Drinking water' });
  await card.getByRole('button', { name: 'Pause' }).click();
  await card.getByRole('button', { name: 'Resume' }).click();
  await card.getByRole('button', { name: 'Pause' }).waitFor();

  const openTab = (name: string) =>
    page.locator('app-product-subscriptions ion-segment-button', { hasText: name }).click();
  await openTab('Settings');
  const maximum = page.getByLabel('Maximum deliveries').first();
  await maximum.fill('');
  await tap(page, 'Save');
  await page.getByText('Please fill in all the details.').first().waitFor();
  await maximum.fill('45');
  await tap(page, 'Save');
  await page.getByText('The settings have been saved.').waitFor();
  expect((await backend.list('settings'))['subscription']).toEqual({
    ...subscriptionSettings,
    dailyDeliveries: { min: 5, max: 45 },
  });

  await openTab('List');
  await card.getByRole('link', { name: shopper.name }).click();
  await page.locator('app-admin-chat').getByText(shopper.name).first().waitFor();
});
