import { expect } from 'vitest';
import { cartPrice } from '#domain/cart/cart-price';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { Product } from '#domain/product/product';
import { demoUsers } from '#backend/demo/users';
import { enterCode, tap, typeNumber } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

const inRupees = (amount: number) => `₹${amount.toFixed(2)}`;

journey(
  'a guest fills a cart on the way through the shop, and the price is the same on every screen',
  { timeout: 120_000 },
  async ({ phone, shop }) => {
    const home = phone.locator('app-shop-categories');
    const list = phone.locator('app-shop:not(.ion-page-hidden)');
    const product = phone.locator('app-product-details:not(.ion-page-hidden)');
    const card = (name: string) => phone.locator('app-product-card:visible').filter({ hasText: name });

    await home.getByText('Drinks', { exact: true }).first().click();
    await phone.locator('app-shop-subcategories').getByRole('button', { name: 'Tea and coffee' }).click();
    await card('Drinking chocolate').waitFor();
    await tap(phone, 'Sort');
    await phone.getByRole('button', { name: 'Price - High to Low' }).click();
    await expect.poll(() => list.locator('.name').first().innerText()).toBe('Drinking chocolate');

    // From its page, where a deal is running, in the larger pack. Only people whom the shop knows have a cart.
    await card('Filter coffee').getByRole('button', { name: 'Filter coffee' }).click();
    await product.locator('ion-segment-button', { hasText: '500 g' }).click();
    await tap(phone, 'Add to cart');
    const phoneNo = demoUsers.shopper.phoneNo.slice(3);
    await typeNumber(phone.locator('app-home'), phoneNo);
    await enterCode(phone, shop, phoneNo);
    await phone.locator('app-home').waitFor({ state: 'detached' });
    await tap(phone, 'Add to cart');
    await tap(phone, 'Continue'); // leads back to the list

    // From the list, and from a card of the front page; twice one more, and once less.
    await card('Black tea').getByRole('button', { name: 'Add Item' }).click();
    for (const count of ['One more', 'One more', 'One less'])
      await card('Black tea').getByRole('button', { name: count }).click();

    const products = Object.entries(await shop.list<Product>('products'));
    const buyer = { uid: '', isRetailer: false, at: new Date(), timeZone: 'Asia/Kolkata' };
    const lineOf = (name: string, pack: string, quantity: number) => {
      const [id, sold] = products.find(([, { prodName }]) => prodName.startsWith(name))!;
      const entry = sold.priceList?.find(({ weight }) => weight === pack);
      return createCartItem({ ...sold, id }, { entry, quantity }, buyer);
    };
    const coffeeAndTea = [lineOf('Filter coffee', '500 g', 1), lineOf('Black tea', '250 g', 2)];
    await list
      .locator('app-cart-footer')
      .getByText(inRupees(cartPrice(coffeeAndTea)))
      .waitFor();

    for (const screen of [list, phone.locator('app-shop-subcategories')])
      await screen.locator('ion-back-button').click();
    await card('Tender coconut').getByRole('button', { name: 'Add Item' }).click();

    const total = inRupees(cartPrice([...coffeeAndTea, lineOf('Tender coconut', '', 1)]));
    await home.locator('ion-header').getByText(total).click();
    await phone.locator('app-user-cart ion-footer').getByText(total).waitFor();
    expect(await phone.locator('app-user-cart app-cart-line').count()).toBe(3);
  },
);
