import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { createCartItem } from '#domain/cart/create-cart-item';
import { FlakyProxy } from '#testing/flaky-proxy';
import { demoPricing } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { goTo, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { openSettings } from './support/staff-actions.ts';

/** Taps a payment mode and makes a choice on the sandbox's checkout page. */
async function topUp(page: Page, mode: string, choice: string): Promise<void> {
  const [checkout] = await Promise.all([page.waitForEvent('popup'), tap(page, mode)]);
  await checkout.getByText('₹500.00').waitFor();
  // A plain click would wait for the tab, which closes itself.
  await checkout.getByRole('button', { name: choice, exact: true }).dispatchEvent('click');
}

test('a customer tops up the wallet after a lost connection and a declined payment', async ({
  backend,
  newPage,
}) => {
  const network = await FlakyProxy.to(backend.url);
  onTestFinished(() => network.close());
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, '1000000005');
  await goTo(page, 'My Wallet');
  const balance = page.locator('app-user-wallet dd').first();
  await expect.poll(() => balance.innerText()).toBe('₹250.00');

  await tap(page, '₹500.00');
  network.disconnect();
  await tap(page, 'UPI');
  // The text depends on whether the app has already tried to reconnect.
  await page
    .locator('ion-alert')
    .getByText(/No connection|Something went wrong/)
    .waitFor();
  network.restore();
  await tap(page, 'OK');
  await topUp(page, 'Paytm', 'Decline');
  await page.getByText('your wallet was not topped up').waitFor();
  await tap(page, 'Try again');
  await topUp(page, 'UPI', 'Pay');
  await page.getByText('₹500.00 has been added to your wallet.').waitFor();
  await tap(page, 'OK');
  await expect.poll(() => balance.innerText()).toBe('₹750.00');

  await tap(page, 'View all transactions');
  const newest = page.locator('app-wallet-transactions li').first();
  await expect.poll(() => newest.innerText()).toMatch(/Wallet top-up: Razorpay[^]*\+₹500.00/);
});

test('an administrator edits the wallet settings and the cashback rules', async ({ backend, page }) => {
  await signIn(page, backend, '1000000001');
  await page.goto('/all-settings');
  await openSettings(page, 'Wallet');
  const limit = page.getByLabel("Maximum amount in a user's wallet");
  await limit.fill('10001');
  await tap(page, 'Save');
  await page.getByText("can't be more than ₹10,000.00").first().waitFor();
  await limit.fill('5000');
  await page.getByLabel('Maximum cashback balance').fill('');
  await tap(page, 'Save');
  await page.getByText('The wallet settings have been saved.').waitFor();
  expect((await backend.list('settings'))['wallet']).toMatchObject({
    maxUserWalletAmnt: 5000,
    maxWalletAmntPerOrder: 1000,
  });

  await page.locator('ion-segment-button', { hasText: 'Cashback' }).click();
  await tap(page, 'Add new');
  const form = page.locator('app-add-cashback');
  await form.getByLabel('Order amount').fill('250.9');
  await form.getByLabel('Cashback', { exact: true }).fill('10');
  await form.getByLabel('Times a user').fill('2');
  await tap(page, 'Save');
  await form.waitFor({ state: 'detached' });
  const rules = page.locator('app-cashback-rule');
  await expect.poll(() => rules.first().innerText()).toMatch(/Cashback 1[^]*₹250.90[^]*₹10.00[^]*2/);
  await tap(page, 'Delete: Cashback 1');
  await page.locator('ion-alert').getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => rules.count()).toBe(2);
});

test('saving the payment settings keeps what the form does not show', async ({ backend, page }) => {
  const before = await backend.list<object>('payment');
  await signIn(page, backend, '1000000001');
  await page.goto('/all-settings');
  await openSettings(page, 'payment settings');
  expect(await page.getByLabel('Key Secret').getAttribute('type')).toBe('password');
  await page.getByLabel('Key Secret').fill('another-secret');
  await page.getByLabel('Minimum order amount').fill('150');
  await tap(page, 'Save');
  await page.getByText('Data Saved Successfully').waitFor();

  expect(await backend.list('payment')).toEqual({
    ...before,
    info: { ...before['info'], minOrderAmount: '150' },
  });
  expect((await backend.list('payment/razorpay/private'))['keys']).toMatchObject({
    keySecret: 'another-secret',
  });
});

test('"Buy now" on a quotation product submits a request, also after changing the address', async ({
  backend,
  page,
}) => {
  await signIn(page, backend, '1000000005');
  await page.goto('/search-items');
  await page.locator('app-search-items input').fill('Wedding flowers');
  await page.getByText('Wedding flowers').first().click();
  await tap(page, 'Buy now');
  await tap(page, 'Change or add address');
  await page.locator('app-select-address').getByText('Infopark Road').click();
  await tap(page, 'Deliver here');
  const checkout = page.locator('app-quotation-checkout');
  await checkout.getByText('Infopark Road').waitFor();
  expect(await checkout.innerText()).not.toContain('₹');

  await tap(page, 'Place order');
  await page.getByText('Your quotation list has been submitted').waitFor();
  const quotations = Object.values(await backend.list<Order>('orders')).filter(
    ({ orderType, products }) => orderType === 'quotation' && products[0]?.name === 'Wedding flowers',
  );
  expect(quotations).toMatchObject([
    {
      status: 'Pending',
      totalAmountToPaid: 0,
      address: { address: expect.stringContaining('Infopark') as string },
    },
  ]);
});

test("the cart's quotation tab submits only its own lines, and none that is off sale", async ({
  backend,
  page,
}) => {
  const { uid } = demoUsers.shopper;
  const cart = `users/${uid}/cart`;
  const catalog = Object.entries(await backend.list<Product>('products'));
  const addLine = async (name: string) => {
    const [id, product] = catalog.find(([, { prodName }]) => prodName === name)!;
    await backend.put(`${cart}/${id}`, createCartItem({ ...product, id }, { quantity: 2 }, demoPricing(uid)));
    return { path: `products/${id}`, product };
  };
  for (const id of Object.keys(await backend.list(cart))) await backend.delete(`${cart}/${id}`);
  await addLine('Cactus');
  const flowers = await addLine('Wedding flowers');
  await backend.put(flowers.path, { ...flowers.product, status: false });

  await signIn(page, backend, '1000000005');
  await page.goto('/user-cart');
  await page.locator('app-cart-line', { hasText: 'Wedding flowers' }).getByText('Out of stock').waitFor();
  await tap(page, 'Checkout');
  await page.locator('ion-alert').waitFor();

  await backend.put(flowers.path, flowers.product);
  await page.reload();
  await tap(page, 'Checkout');
  await page.locator('app-quotation-checkout').getByText('Quantity: 2').waitFor();
  await tap(page, 'Place order');
  await page.getByText('Your quotation list has been submitted').waitFor();
  const cartNames = async () =>
    Object.values(await backend.list<{ name: string }>(cart)).map(({ name }) => name);
  await expect.poll(cartNames).toEqual(['Cactus']);
});
