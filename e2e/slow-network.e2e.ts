import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import { FlakyProxy } from '#testing/flaky-proxy';
import { subscriptionSettings } from '#backend/demo/features';
import { demoUsers } from '#backend/demo/users';
import { navigate, openMenu, signIn, tap } from './support/actions.ts';
import { demoOrdersTest, test } from './support/fixtures.ts';
import { goBack } from './support/staff-actions.ts';

/* What people do before the first answers have arrived has the same result as later. */

const LATENCY_MS = 600;
const shopperNumber = demoUsers.shopper.phoneNo.slice(3);

/** The card of a product on the home page. */
const cardOf = (page: Page, name: string) =>
  page.locator('app-shop-categories app-product-card').filter({ hasText: name }).first();

test('"−" on the picture of the last visit takes one bottle from the cart', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, shopperNumber);
  const milk = cardOf(page, 'Farm milk');
  await milk.getByRole('button', { name: 'Add to cart' }).click();
  for (const quantity of ['2', '3', '4']) {
    await milk.getByRole('button', { name: 'One more' }).click();
    await milk.getByText(quantity, { exact: true }).waitFor();
  }

  network.delayResponses(LATENCY_MS);
  let loadApp = () => {};
  const isTapped = new Promise<void>(resolve => (loadApp = resolve));
  await page.route(/\/main-.*\.js/, async route => {
    await isTapped;
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  const box = (await page.locator('#splash').getByText('−').boundingBox())!;
  await page.touchscreen.tap(box.x, box.y + box.height / 2);
  loadApp();
  await milk.getByText('3', { exact: true }).waitFor();
  const uid = await page.evaluate<string>(`JSON.parse(localStorage['CapacitorStorage.uid'])`);
  const quantities = async () =>
    Object.values(await backend.list<{ quantity: number }>(`users/${uid}/cart`)).map(
      ({ quantity }) => quantity,
    );
  await expect.poll(quantities).toEqual([3]);
  network.close();
});

test('the entries of the side menu stay in place when it opens right after the start', async ({
  backend,
  newPage,
}) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, shopperNumber);
  network.delayResponses(LATENCY_MS);
  await page.reload({ waitUntil: 'commit' });
  await page.locator('#splash').waitFor({ state: 'detached' });
  await page.evaluate(`
    globalThis.positions = new Set();
    const measure = () => {
      const entry = [...document.querySelectorAll('ion-menu ion-item')].find(item => /my addresses/i.test(item.textContent));
      if (entry) positions.add(entry.offsetTop);
      requestAnimationFrame(measure);
    };
    measure();`);
  await openMenu(page);
  for (const entry of ['Services', 'My Wallet', 'My Subscriptions', 'Pick And Drop'])
    await page.locator('ion-menu').getByText(entry).waitFor();
  expect(await page.evaluate('[...positions].length')).toBe(1);
  network.close();
});

test('a weekday that was switched off in a new subscription stays off', async ({ backend, newPage }) => {
  await backend.put('settings/subscription', subscriptionSettings);
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, shopperNumber);
  await page.evaluate(`history.pushState({ productId: 'drinking-water' }, '', '/product-details')`);
  await page.reload();
  const offer = page.locator('app-subscription-offer ion-item');
  await offer.waitFor();
  network.delayResponses(3 * LATENCY_MS);
  await offer.click();
  const form = page.locator('app-create-subscription');
  await form.locator('ion-segment-button', { hasText: 'Weekly' }).click();
  const tuesday = form.getByRole('button', { name: 'Tuesday' });
  await tuesday.click();
  await form.getByText('09:00 AM - 12:00 PM').waitFor();
  expect(await tuesday.getAttribute('aria-pressed')).toBe('false');
  network.close();
});

demoOrdersTest('an agent without a connection is told to collect the cash', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, demoUsers.deliveryAgent.phoneNo.slice(3));
  const orders = Object.values(await backend.list<Order>('orders'));
  const { orderId } = orders.find(({ deliveryStatus }) => deliveryStatus === 'inProgress')!;
  await page.goto('/tabs/tabs/delivery-orders');
  const continueNavigation = () =>
    navigate(page, () =>
      page
        .locator('app-delivery-order:visible', { hasText: `ORD${orderId}` })
        .getByRole('button', { name: 'Continue' })
        .click(),
    );
  await continueNavigation(); // loads the files of the page
  await goBack(page);
  network.dropResponses();
  await continueNavigation();
  await tap(page, 'Finish Navigation');
  await page.locator('ion-alert').getByText('Payment - Unpaid (Cash): ₹').waitFor();
  network.close();
});
