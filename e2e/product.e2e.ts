import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { openMenu, signIn, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a shopper finds a shirt in her colour and size', async ({ phone, shop }) => {
  const menu = phone.locator('ion-menu');
  const product = phone.locator('app-product-details:not(.ion-page-hidden)');
  const cart = phone.locator('app-user-cart:not(.ion-page-hidden)');
  const goBack = () => phone.locator('ion-back-button:visible').last().click();

  await signIn(phone, shop, demoUsers.shopper.phoneNo.slice(3));
  await openMenu(phone);
  await menu.getByText('Categories', { exact: true }).click();
  await menu.getByRole('button', { name: 'Clothes' }).click();
  await phone.locator('app-shop').getByRole('button', { name: 'T-shirt, cotton' }).click();

  // The browser's back key closes a picture, and the product stays.
  const picture = phone.locator('app-image-modal');
  await product.locator('.pictures button').first().click();
  await picture.waitFor();
  const pageTurned = phone.goBack({ timeout: 1000 }).then(
    () => true,
    () => false,
  );
  await picture.waitFor({ state: 'detached' });
  expect(await pageTurned).toBe(false);

  await product.getByRole('button', { name: 'Pink' }).click();
  await product.getByRole('heading', { name: 'T-shirt, cotton, pink' }).waitFor();
  await product.locator('ion-segment-button', { hasText: /^Size L$/ }).click();
  await product.getByRole('button', { name: 'one more' }).click();
  await tap(phone, 'Add to cart');
  await tap(phone, 'Go To Cart');
  const line = cart.locator('app-cart-line');
  await line.waitFor();
  expect(await line.innerText()).toMatch(/T-shirt, cotton, pink\s+Size L/);

  // From the cart to the product, and the same way back.
  await line.locator('.picture').click();
  await product.getByRole('heading', { name: 'T-shirt, cotton', exact: true }).waitFor();
  await goBack();
  await line.waitFor();
  await goBack();
  await product.waitFor();

  // One at once, and the cart stays as it is.
  await tap(phone, 'Buy now');
  const summary = phone.locator('app-order-summary');
  await summary.getByText('T-shirt, cotton').first().waitFor();
  await goBack();
  await product.getByRole('button', { name: 'My Cart' }).click();
  await line.waitFor();
  expect(await line.count()).toBe(1);
});
