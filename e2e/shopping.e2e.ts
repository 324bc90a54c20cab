import { expect } from 'vitest';
import { cartPrice } from '#domain/cart/cart-price';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { Product } from '#domain/product/product';
import { demoPricing } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { enterCode, tap, submitPhoneNumber } from './support/actions.ts';
import { test } from './support/fixtures.ts';

const inRupees = (amount: number) => `₹${amount.toFixed(2)}`;

test('a guest signs in and fills the cart from several screens, which all show the same total', async ({
  page,
  backend,
}) => {
  const home = page.locator('app-shop-categories');
  const list = page.locator('app-shop:not(.ion-page-hidden)');
  const product = page.locator('app-product-details:not(.ion-page-hidden)');
  const card = (name: string) => page.locator('app-product-card:visible').filter({ hasText: name });

  await home.getByText('Drinks', { exact: true }).first().click();
  await page.locator('app-shop-subcategories').getByRole('button', { name: 'Tea and coffee' }).click();
  await card('Drinking chocolate').waitFor();
  await tap(page, 'Sort');
  await page.getByRole('button', { name: 'Price - High to Low' }).click();
  await expect.poll(() => list.locator('.name').first().innerText()).toBe('Drinking chocolate');

  // Add the larger pack of a product with an active deal from its details page. The cart requires a sign-in, after which
  // the product is added.
  await card('Filter coffee').getByRole('button', { name: 'Filter coffee' }).click();
  await product.locator('ion-segment-button', { hasText: '500 g' }).click();
  await tap(page, 'Add to cart');
  const phoneNo = demoUsers.shopper.phoneNo.slice(3);
  await submitPhoneNumber(page.locator('app-home'), phoneNo);
  await enterCode(page, backend, phoneNo);
  await page.locator('app-home').waitFor({ state: 'detached' });
  await tap(page, 'Continue'); // leads back to the list
  await product.waitFor({ state: 'detached' });

  // Add from the list (increase twice, decrease once) and later from a card on the home page.
  await card('Black tea').getByRole('button', { name: 'Add to cart' }).click();
  for (const buttonName of ['One more', 'One more', 'One less'])
    await card('Black tea').getByRole('button', { name: buttonName }).click();

  const products = Object.entries(await backend.list<Product>('products'));
  const cartItem = (name: string, pack: string, quantity: number) => {
    const [id, stored] = products.find(([, { prodName }]) => prodName.startsWith(name))!;
    const entry = stored.priceList?.find(({ weight }) => weight === pack);
    return createCartItem({ ...stored, id }, { entry, quantity }, demoPricing());
  };
  const coffeeAndTea = [cartItem('Filter coffee', '500 g', 1), cartItem('Black tea', '250 g', 2)];
  await list
    .locator('app-cart-footer')
    .getByText(inRupees(cartPrice(coffeeAndTea)))
    .waitFor();

  for (const screen of [list, page.locator('app-shop-subcategories')])
    await screen.locator('ion-back-button').click();
  await card('Tender coconut').first().getByRole('button', { name: 'Add to cart' }).click();

  const total = inRupees(cartPrice([...coffeeAndTea, cartItem('Tender coconut', '', 1)]));
  await home.locator('ion-header').getByText(total).click();
  await page.locator('app-user-cart ion-footer').getByText(total).waitFor();
  expect(await page.locator('app-user-cart app-cart-line').count()).toBe(3);
});
