import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import { toShopTime } from '#domain/time/shop-clock';
import { packWith, productWith } from '#testing/product';
import { buildAddresses, demoUsers } from '#backend/demo/users';
import { goTo, navigate, payWith, signIn, tap } from './support/actions.ts';
import { emptyShopTest, test } from './support/fixtures.ts';
import {
  chooseAction,
  confirm,
  fill,
  goBack,
  openModal,
  openTab,
  pickPhoto,
  register,
  row,
} from './support/staff-actions.ts';

const save = (page: Page) => navigate(page, () => tap(page, 'Save'));
const addNew = (page: Page) => navigate(page, () => tap(page, 'Add new'));
const check = (page: Page, name: string) => page.getByRole('checkbox', { name, exact: true }).check();

async function closeModal(page: Page, button: string): Promise<void> {
  await page
    .locator('ion-modal')
    .getByRole('button', { name: new RegExp(`^${button}$`, 'i') })
    .click();
  await page.locator('ion-modal').waitFor({ state: 'detached' });
}

async function createStructure(page: Page): Promise<void> {
  await goTo(page, 'Categories');
  await addNew(page);
  await fill(page, { 'Category Name': 'Kitchen' });
  await save(page);
  await navigate(page, () => row(page, 'Kitchen').click());
  await openTab(page, 'Subcategories');
  await page.getByText('Show Subcategories').click();
  await page.getByText('Subcategories status changed').waitFor();
  await addNew(page);
  await fill(page, { 'Subcategory Name': 'Tea time' });
  await save(page);
  await page.reload();
  await openTab(page, 'Subcategories');
  await row(page, 'Tea time').waitFor();
  await page.getByRole('switch', { name: 'Show Subcategories', checked: true }).waitFor();
  await goBack(page);

  await goTo(page, 'Brands');
  await addNew(page);
  await fill(page, { 'Brand Name': 'Nilgiri' });
  await save(page);

  await goTo(page, 'Filters');
  await addNew(page);
  await fill(page, { 'Filter name': 'Origin' });
  for (const value of ['Local', 'Imported']) {
    await fill(page, { Values: value });
    await page.keyboard.press('Enter');
  }
  await openModal(page, 'Link categories');
  for (const name of ['Kitchen', 'Tea time']) await check(page, name);
  await closeModal(page, 'Save');
  await save(page);
  await page.getByRole('switch', { name: 'Active' }).click();
  await page.getByText('The status has been changed').waitFor();
}

/** Fills in what all products of the test have, and ends on the Basic tab. */
async function startProduct(page: Page, name: string, origin: string): Promise<void> {
  await addNew(page);
  await fill(page, { 'Product Name': name, 'Product Description': `All about ${name}` });
  await openTab(page, 'Details');
  await openModal(page, 'filter(s) added');
  for (const name of ['origin', origin]) await check(page, name);
  await closeModal(page, 'Save');
  await openTab(page, 'Categories & Brands');
  await tap(page, 'Subcategories: Kitchen');
  for (const name of ['Tea time', 'Nilgiri']) await check(page, name);
  await openTab(page, 'Images');
  await addPhoto(page);
  await openTab(page, 'Basic');
}

async function addPhoto(page: Page): Promise<void> {
  const photos = page.locator('app-gallery-field img');
  const before = await photos.count();
  await pickPhoto(page, 'add images');
  await photos.nth(before).waitFor();
}

async function chooseColor(page: Page, button: string, color: string): Promise<void> {
  await openTab(page, 'Details');
  await openModal(page, button);
  await row(page, color).getByRole('button', { name: 'Select' }).click();
  await closeModal(page, 'Add color');
}

async function createProducts(page: Page): Promise<void> {
  await goTo(page, 'Products');
  await startProduct(page, 'Strainer', 'imported');
  await fill(page, { 'Price (Original)': '120', 'Discounted Price': '99' });
  await openTab(page, 'Images');
  await addPhoto(page);
  // The second upload fails once. The retry must add neither a second product nor the first photo again.
  let uploads = 0;
  await page.route('**/files/products/*/images/*.png', route =>
    route.request().method() !== 'GET' && ++uploads === 2 ? route.abort() : route.continue(),
  );
  await tap(page, 'Save');
  await page.getByRole('status').getByText("The product couldn't be added").waitFor();
  await save(page);

  await startProduct(page, 'Green tea', 'local');
  await tap(page, 'Variants');
  await openModal(page, 'import template');
  await row(page, 'Kitchen weights').click();
  for (const weight of ['100 g', '250 g']) await check(page, weight);
  await closeModal(page, 'Add');
  for (const [name, price] of Object.entries({ '100 g': '150', '250 g': '340' })) {
    const entry = page.getByRole('group', { name, exact: true });
    await entry.getByLabel('Price (Original)').fill(price);
    await entry.getByLabel('Quantity').fill('10');
  }
  await save(page);

  await startProduct(page, 'Kettle', 'imported');
  await fill(page, { 'Price (Original)': '1000' });
  await openTab(page, 'Details');
  await page.getByRole('switch', { name: 'Limited Time Offer' }).click();
  const day = (offset: number) => toShopTime(new Date(Date.now() + offset * 86_400_000), 'Asia/Kolkata').day;
  await fill(page, {
    'Start date': `${day(-1)}T09:00`,
    'End date': `${day(2)}T18:00`,
    'Deal Discount': '25',
  });
  await save(page);

  await startProduct(page, 'Mug', 'local');
  await fill(page, { 'Price (Original)': '200' });
  await chooseColor(page, 'Select Color', 'White');
  await save(page);
  await chooseAction(page, 'Mug', 'Add Options');
  await page.getByPlaceholder('Enter options count').fill('1');
  await confirm(page, 'Add');
  await navigate(page, () => tap(page, 'Options (1)'));
  // The list of products, which has a mug too, can still be visible.
  await navigate(page, () => row(page, 'Mug').filter({ hasText: 'White' }).click());
  await fill(page, { 'Product Name': 'Mug, red', 'Price (Original)': '230' });
  await chooseColor(page, 'update', 'Red');
  await tap(page, 'Save');
  await page.getByText('The product has been saved').waitFor();
  await goBack(page);
  await row(page, 'Mug, red').waitFor();
}

async function searchAndOpen(page: Page, name: string): Promise<void> {
  await page.goto('/search-items');
  const search = page.locator('app-search-items');
  await search.getByPlaceholder('Search...').fill(name.toLowerCase());
  await navigate(page, () => search.getByText(name, { exact: true }).first().click());
}

async function placeOrder(page: Page): Promise<void> {
  await page.locator('app-order-summary ion-footer .amount').waitFor();
  await tap(page, 'Place Order');
}

emptyShopTest(
  'an owner builds a catalog in an empty shop, and a customer buys from it',
  async ({ backend, newPage }) => {
    await backend.put('settings/environment', { limitedTimeDeal: true, socialSigin: true });
    await backend.put('features/delivery', { isAllowAllPincodes: true });
    const owner = await newPage();
    await register(owner, backend, '9876500001', { role: 'admin', readTerms: true });
    await owner.locator('ion-tab-button', { hasText: 'Users' }).waitFor(); // customers have no such tab
    await createStructure(owner);
    await createProducts(owner);
    const products = Object.values(await backend.list<Product>('products'));
    expect(products.map(({ prodName, images }) => `${prodName}: ${images?.length}`).sort()).toEqual([
      'Green tea: 1',
      'Kettle: 1',
      'Mug: 1',
      'Strainer: 2',
    ]);
    for (const { coverPic, images } of products) expect(coverPic).toEqual(images![0]);

    const customer = await newPage();
    const [address] = buildAddresses(demoUsers.shopper, new Date());
    const uid = await register(customer, backend, '9876500002', { defaultAddress: address });
    await backend.put(`users/${uid}/addresses/${address!.id}`, address!);
    await customer.locator('ion-tab-button', { hasText: 'Categories' }).click();
    await customer.locator('app-all-categories').getByRole('button', { name: 'Kitchen' }).click();
    await customer.locator('app-shop-subcategories').getByRole('button', { name: 'Tea time' }).click();
    const listed = async () =>
      (await customer.locator('app-shop app-product-card .name').allInnerTexts()).sort();
    await expect.poll(listed).toEqual(['Green tea', 'Kettle', 'Mug', 'Strainer']);
    for (const [origin, names] of Object.entries({
      local: ['Green tea', 'Mug'],
      imported: ['Kettle', 'Strainer'],
    })) {
      await openModal(customer, 'Filter');
      await customer.locator('app-shop-filters').getByText('origin').click();
      await customer.locator('app-shop-filters').getByText(origin).click();
      await closeModal(customer, 'Apply');
      await expect.poll(listed).toEqual(expect.arrayContaining(names));
      await expect.poll(listed).not.toContain(origin === 'local' ? 'Kettle' : 'Green tea');
      await openModal(customer, 'Filter');
      await closeModal(customer, 'Clear all');
    }

    const details = customer.locator('app-product-details');
    const choices: Record<string, (() => Promise<void>) | undefined> = {
      Strainer: undefined,
      Kettle: undefined,
      'Green tea': () => details.locator('ion-segment-button', { hasText: '250 g' }).click(),
      Mug: async () => {
        await details.getByRole('button', { name: 'Red' }).click();
        await details.getByRole('heading', { name: 'Mug, red' }).waitFor();
      },
    };
    for (const [name, choose] of Object.entries(choices)) {
      await searchAndOpen(customer, name);
      await choose?.();
      await details.locator('ion-footer').getByRole('button', { name: 'Add to cart' }).click();
      await navigate(customer, () => tap(customer, 'Go To Cart'));
    }
    await tap(customer, 'Checkout');
    await placeOrder(customer);
    await customer.getByText('Your order has been placed').waitFor();
    const [order] = Object.values(await backend.list<Order>('orders'));
    const prices = Object.fromEntries(order!.products.map(({ name, price }) => [name, price]));
    expect(prices).toEqual({ Strainer: 99, Kettle: 750, 'Green tea': 340, 'Mug, red': 230 });
    expect(order!.totalAmountToPaid).toBe(1419);
  },
);

test('saving an open editor keeps the stock that was sold meanwhile', async ({ backend, newPage }) => {
  const priceList = [packWith({ totalQuantity: '5' })];
  const common = { categories: ['fruit'], stopWhenNoQty: true };
  await backend.put('products/quince', productWith({ ...common, prodName: 'Quince', productQty: '5' }));
  await backend.put(
    'products/medlar',
    productWith({ ...common, prodName: 'Medlar', isPriceList: true, priceList }),
  );
  const [owner, customer] = [await newPage(), await newPage()];
  await signIn(owner, backend, '1000000001');
  await signIn(customer, backend, '1000000005');
  await goTo(owner, 'Products');

  for (const name of ['Quince', 'Medlar']) {
    await owner.getByRole('searchbox').fill(name);
    await navigate(owner, () => row(owner, name).click());
    await fill(owner, { 'Product Description': 'New harvest', 'Price (Original)': '110' });
    await searchAndOpen(customer, name);
    await tap(customer, 'Buy now');
    await placeOrder(customer);
    await payWith(customer, 'Cash on delivery');
    await customer.getByText('Order has been placed successfully!').waitFor();
    await save(owner);
  }
  const prodDesc = expect.stringContaining('New harvest');
  expect(await backend.list<Product>('products')).toMatchObject({
    quince: { prodDesc, discountedPrice: 110, productQty: '4' },
    medlar: { prodDesc, discountedPrice: 110, priceList: [{ price: 110, totalQuantity: '4' }] },
  });
});
