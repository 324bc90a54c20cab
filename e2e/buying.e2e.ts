import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { openMenu, signIn, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

/** From the home tab to the last look at the order. */
async function fillCart(phone: Page, ...products: string[]): Promise<void> {
  await phone.getByText('Fruit', { exact: true }).first().click();
  await phone.getByText('Everyday Fruit').click();
  for (const product of products)
    await phone
      .locator('app-product-card:visible')
      .filter({ hasText: product })
      .getByText('Add Item')
      .click();
  await phone.getByText('Go to cart').click();
  await tap(phone, 'Checkout');
  await phone.locator('app-order-summary ion-footer .amount').waitFor();
}

async function ordersOf(phone: Page): Promise<string[]> {
  await openMenu(phone);
  await phone.locator('ion-menu').getByText('My orders', { exact: false }).click();
  await phone.locator('app-order-card').first().waitFor();
  return phone.locator('app-order-card').allInnerTexts();
}

journey('a shopper buys fruit, and finds the order among hers', async ({ shop, phone }) => {
  await signIn(phone, shop, '1000000005');
  await fillCart(phone, 'Apples, Royal Gala', 'Watermelon');
  await tap(phone, 'Place Order');
  await phone.getByText('Your order has been placed').waitFor();
  await tap(phone, 'OK');
  const [order] = await ordersOf(phone);
  expect(order).toMatch(/ORD\d+[^]*Pending[^]*\+ 1 more[^]*₹224.00/);
});

journey('an order is there once, though the shop’s answer was lost', async ({ shop, anotherPhone }) => {
  const network = await FlakyProxy.to(shop.address);
  const phone = await anotherPhone({ address: network.address });
  await signIn(phone, shop, '1000000005');
  await fillCart(phone, 'Apples, Granny Smith');
  const orders = async () => Object.keys(await shop.list('orders')).length;
  const before = await orders();
  network.delayAnswers(1000);
  await tap(phone, 'Place Order');
  await expect.poll(orders, { timeout: 10_000 }).toBe(before + 1);
  network.disconnect();
  network.restore();
  await phone.getByText('Your order has been placed').waitFor();
  await tap(phone, 'OK');
  expect((await ordersOf(phone)).filter(order => order.includes('Granny Smith'))).toHaveLength(1);
  network.close();
});
