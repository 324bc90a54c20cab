import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { openMenu, signIn, signUp, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

const card = (page: Page, name: string) =>
  page.locator('app-product-card:visible', { hasText: name }).first();

test('the header and the cart show the same slab price, also after a restart', async ({ page, backend }) => {
  await expect.poll(() => card(page, 'Country eggs').innerText()).toContain('₹11.00 / pc');
  await signUp(page, backend, '9876500001', 'Nila Das');
  await card(page, 'Croissant').getByText('Add to cart').click();
  const cartPath = async () => {
    const users = Object.entries(await backend.list<{ name: string }>('users'));
    return `users/${users.find(([, { name }]) => name === 'Nila Das')![0]}/cart`;
  };
  const storedLines = async () => Object.values(await backend.list(await cartPath()));
  await expect.poll(storedLines).toHaveLength(1);
  const stepper = card(page, 'Croissant').locator('app-quantity-stepper');
  for (let quantity = 2; quantity <= 10; quantity++) {
    await stepper.getByRole('button', { name: 'One more' }).click();
    await stepper.getByText(String(quantity), { exact: true }).waitFor();
  }
  const headerTotal = page.locator('app-root ion-header .cart').getByText('₹440.00');
  await headerTotal.waitFor();
  await expect.poll(storedLines).toMatchObject([{ quantity: 10 }]);

  await page.reload();
  await headerTotal.click();
  await page.locator('app-user-cart ion-footer').getByText('Checkout').waitFor();
  await expect.poll(() => page.locator('app-user-cart ion-footer b').innerText()).toBe('₹440.00');
  expect(await page.locator('app-user-cart app-cart-change-note').count()).toBe(0);
});

test('pasted links open their list or product, and a search result opens its option', async ({
  page,
  backend,
}) => {
  await backend.put('products/nameless', { status: true, categories: ['ice-cream'], sortedAt: new Date() });
  await page.goto('/shop;of=ice-cream');
  await page.locator('app-shop ion-title').getByText('Ice cream').waitFor();
  await card(page, 'Ice cream, tender coconut').waitFor();

  await backend.change('products/umbrella/options/umbrella-green', { status: false });
  await page.goto('/product-details;of=umbrella');
  await page.getByRole('button', { name: 'Violet', pressed: true }).waitFor();
  expect(await page.getByRole('button', { name: 'Green' }).count()).toBe(0);

  await page.goto('/search-items');
  await page.getByRole('searchbox').fill('umbrella red');
  await tap(page, 'Umbrella, red');
  await page.getByRole('button', { name: 'Red', exact: true, pressed: true }).waitFor();
});

test('offline, the app says why it cannot go on, and continues when it is back online', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await page.goto('/product-details;of=umbrella');
  await tap(page, 'Add to cart');
  await page.getByRole('button', { name: 'Go to cart' }).waitFor();
  await tap(page, 'Go to cart');
  await page.locator('app-user-cart').getByText('Checkout').waitFor();

  await page.context().setOffline(true);
  await page.locator('app-user-cart').getByText('No connection').waitFor();
  await tap(page, 'Back');
  await tap(page, 'My wishlist');
  await page.locator('ion-toast').getByText('No connection').waitFor();

  await page.context().setOffline(false);
  await tap(page, 'My cart');
  await tap(page, 'Checkout');
  await page.locator('app-order-summary ion-footer .amount').waitFor();
});

test('the products of a vendor who is switched off leave the lists', async ({ page, backend }) => {
  await backend.change('features/multiVendor/vendors/marari-landing', { active: false });
  await backend.change('features/multiVendor/vendors/demo-vendor', { activeByVendor: false });
  await expect
    .poll(() => backend.list('products'))
    .toMatchObject({
      prawns: { vendorDisabled: true },
      'pearl-spot-cleaned': { vendorDisabled: true },
      'coconut-oil-cold-pressed': { inactiveByVendor: true },
    });
  await page.reload();
  await card(page, 'Coconut oil').getByText('Not available').waitFor(); // closed by the vendor, so still listed
  await card(page, 'Prawns').waitFor({ state: 'detached' });

  await page.goto('/shop;of=fish');
  await page.locator('app-shop').getByText('No products').waitFor();
});

test('a page that is not downloaded yet says why it does not open offline, and opens later', async ({
  page,
}) => {
  await openMenu(page);
  await page.context().setOffline(true);
  await page.locator('ion-menu').getByText('About us').click();
  await page.locator('ion-toast').getByText('No connection').waitFor();

  await page.context().setOffline(false);
  await page.locator('ion-menu.show-menu').waitFor({ state: 'detached' });
  // If a preloaded script was lost as well, the app loads itself again to open the page.
  await openMenu(page);
  await page.locator('ion-menu').getByText('About us', { exact: true }).click();
  await page.locator('app-about-us').waitFor();
});

test('a page whose files are lost on the way says so, and opens with "Try again"', async ({ page }) => {
  await openMenu(page);
  await page.route('**/chunk-*.js*', route => route.abort('connectionreset'));
  await page.locator('ion-menu').getByText('About us').click();
  await page.locator('ion-toast').getByText('Something went wrong').waitFor();

  await page.unroute('**/chunk-*.js*');
  await page.locator('ion-toast').getByRole('button', { name: 'Try again' }).click();
  await page.locator('app-about-us').waitFor();
});

test('a page that lost one of its further scripts opens by itself, unless that is lost again', async ({
  page,
}) => {
  let [lost, loads, isBlocked] = [0, 0, false];
  page.on('request', request => request.isNavigationRequest() && loads++);
  await page.route('**/chunk-*.js*', async route => {
    const response = await route.fetch();
    const isMap = /\[\[.app-map-view.\]\]/.test(await response.text());
    if (!isMap || (lost && !isBlocked)) return route.fulfill({ response });
    lost++;
    await route.abort('connectionreset');
  });
  const contact = page.locator('ion-menu').getByText('Contact us', { exact: true });
  await openMenu(page);
  await contact.click();
  await page.locator('app-contact app-map-view').waitFor();
  // Whether that takes another load of the app depends on the browser: some repeat a failed download by themselves.
  expect(lost).toBe(1);

  isBlocked = true;
  await page.goto('/');
  loads = 0;
  await openMenu(page);
  const reloaded = page.waitForEvent('load');
  await contact.click();
  await reloaded;
  expect(loads).toBe(1);
  await openMenu(page);
  await contact.click();
  const failure = page.locator('ion-toast').getByText('Something went wrong');
  await failure.first().waitFor();
  await failure.last().waitFor({ state: 'detached' });
  expect(loads).toBe(1);
});

test('a modal whose scripts were lost opens once the app is loaded again, which asks first', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await page.goto('/new-address');
  const name = page.locator('app-new-address').getByLabel('Name', { exact: true });
  await name.fill('Asha');
  let isBlocked = true;
  await page.route('**/chunk-*.js*', async route => {
    const response = await route.fetch();
    const isModal = (await response.text()).includes('Place the pin accurately');
    await (isModal || !isBlocked ? route.fulfill({ response }) : route.abort('connectionreset'));
  });
  await tap(page, 'Pick Address On Map');
  const question = page.locator('ion-toast', { hasText: 'Anything you have not saved will be lost.' });
  await question.waitFor();
  expect(await name.inputValue()).toBe('Asha');

  isBlocked = false;
  await question.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(() => name.inputValue()).toBe('');
  await tap(page, 'Pick Address On Map');
  await page.locator('app-map').waitFor();
});
