import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { pricingSettings } from '#backend/demo/settings';
import { openMenu, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

/** Starts on the home tab, adds the products to the cart and opens the order summary. */
async function fillCart(page: Page, ...products: string[]): Promise<void> {
  await page.getByText('Fruit', { exact: true }).first().click();
  await page.getByText('Everyday Fruit').click();
  for (const product of products)
    await page
      .locator('app-product-card:visible')
      .filter({ hasText: product })
      .getByText('Add to cart')
      .click();
  await page.getByText('Go to cart').click();
  await tap(page, 'Checkout');
  await page.locator('app-order-summary ion-footer .amount').waitFor();
}

async function readOrderHistory(page: Page): Promise<string[]> {
  await openMenu(page);
  await page.locator('ion-menu').getByText('My orders', { exact: false }).click();
  await page.locator('app-order-card').first().waitFor();
  return page.locator('app-order-card').allInnerTexts();
}

// These tests cover a shop that confirms each order by hand. Paying at checkout is in payments.e2e.ts.
test.beforeEach(({ backend }) =>
  backend.put('payment/info', { ...pricingSettings.payment, autoConfirmOrder: false }),
);

test('a customer places an order and sees it in the order history', async ({ backend, page }) => {
  await signIn(page, backend, '1000000005');
  await fillCart(page, 'Apples, Royal Gala', 'Watermelon');
  await tap(page, 'Place Order');
  await page.getByText('Your order has been placed').waitFor();
  await tap(page, 'OK');
  const [order] = await readOrderHistory(page);
  expect(order).toMatch(/ORD\d+[^]*Pending[^]*\+ 1 more[^]*₹224.00/);
});

test('creates the order only once when the server response is lost', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, '1000000005');
  await fillCart(page, 'Apples, Granny Smith');
  const countOrders = async () => Object.keys(await backend.list('orders')).length;
  const before = await countOrders();
  network.delayResponses(1000);
  await tap(page, 'Place Order');
  await expect.poll(countOrders).toBe(before + 1);
  network.disconnect();
  network.restore();
  await page.getByText('Your order has been placed').waitFor();
  await tap(page, 'OK');
  expect((await readOrderHistory(page)).filter(order => order.includes('Granny Smith'))).toHaveLength(1);
  network.close();
});
