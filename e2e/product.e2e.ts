import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import {
  closeWithBackButton,
  enterCode,
  openMenu,
  signIn,
  submitPhoneNumber,
  tap,
} from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('a customer selects a color and size, adds to the cart and uses Buy now', async ({ page, backend }) => {
  const menu = page.locator('ion-menu');
  const product = page.locator('app-product-details:not(.ion-page-hidden)');
  const cart = page.locator('app-user-cart:not(.ion-page-hidden)');
  const goBack = () => page.locator('ion-back-button:visible').last().click();

  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await openMenu(page);
  await menu.getByText('Categories', { exact: true }).click();
  await menu.getByRole('button', { name: 'Clothes' }).click();
  await page.locator('app-shop').getByRole('button', { name: 'T-shirt, cotton' }).click();

  // The browser's back button closes the image modal without leaving the product page.
  const imageModal = page.locator('app-image-modal');
  await product.locator('.gallery button').first().click();
  await imageModal.waitFor();
  await closeWithBackButton(imageModal);

  await product.getByRole('button', { name: 'Pink' }).click();
  await product.getByRole('heading', { name: 'T-shirt, cotton, pink' }).waitFor();
  await product.locator('ion-segment-button', { hasText: /^Size L$/ }).click();
  await product.getByRole('button', { name: 'one more' }).click();
  await tap(page, 'Add to cart');
  await tap(page, 'Go To Cart');
  const line = cart.locator('app-cart-line');
  await line.waitFor();
  expect(await line.innerText()).toMatch(/T-shirt, cotton, pink\s+Pink\s+Size L/);

  // Open the product from the cart, then go back through both pages.
  await line.locator('.thumbnail').click();
  await cart.waitFor({ state: 'hidden' });
  await product.getByRole('heading', { name: 'T-shirt, cotton, pink' }).waitFor();
  await goBack();
  await line.waitFor();
  await goBack();
  await product.waitFor();

  // "Buy now" leaves the cart unchanged.
  await tap(page, 'Buy now');
  const summary = page.locator('app-order-summary');
  await summary.getByText('T-shirt, cotton').first().waitFor();
  await goBack();
  await product.getByRole('button', { name: 'My Cart' }).click();
  await line.waitFor();
  expect(await line.count()).toBe(1);
});

test('a shared product link opens the product, whatever a social network appended', async ({ page }) => {
  await page.goto('/product-details/mango-pickle/?fbclid=x#y');
  await page.locator('app-product-details').getByRole('heading', { name: 'Mango pickle' }).waitFor();
});

test('a shared product link opens the product also if the page is reloaded before the sign-in is confirmed', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  let isOnline = false;
  await page.routeWebSocket(/\/cloud/, socket => void (isOnline && socket.connectToServer()));
  await page.goto('/product-details/mango-pickle/');
  await expect.poll(() => page.url()).not.toContain('product-details');
  isOnline = true;
  await page.reload();
  await page.locator('app-product-details').getByRole('heading', { name: 'Mango pickle' }).waitFor();
});

test('a guest goes on with their tap after the sign-in, and keeps a product that was in the wishlist', async ({
  newPage,
  backend,
}) => {
  const { uid, phoneNo } = demoUsers.shopper;
  const startAsGuest = async (product: string, button: string) => {
    const page = await newPage();
    await page.goto(`/product-details/${product}/`);
    await tap(page, button);
    await submitPhoneNumber(page.locator('app-home'), phoneNo.slice(3));
    await enterCode(page, backend, phoneNo.slice(3));
    return page;
  };
  for (const product of ['orange-juice', 'mango-pickle']) {
    const page = await startAsGuest(product, 'My Wishlist');
    await page.locator('app-product-details .wishlist.chosen').waitFor();
    const wishlist = () => backend.list<{ productId: string }>(`users/${uid}/wishlist`);
    await expect
      .poll(async () => Object.values(await wishlist()).filter(({ productId }) => productId === product))
      .toHaveLength(1);
  }
  const page = await startAsGuest('mango-pickle', 'Buy now');
  await page.locator('app-order-summary').getByText('Mango pickle').first().waitFor();
});
