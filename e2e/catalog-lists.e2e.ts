import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Category, Subcategory } from '#domain/category/category';
import type { Filter } from '#domain/filter/filter';
import type { Product } from '#domain/product/product';
import { productWith } from '#testing/product';
import { connectAsAdmin } from './support/admin-client.ts';
import { goTo, navigate, signIn, signOut, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { chooseAction, confirm, openModal, openTab, pickPhoto, row, rows } from './support/staff-actions.ts';
import { dragFinger } from './support/touch.ts';

const names = (page: Page) => rows(page).locator('.name').allInnerTexts();
const search = (page: Page, text: string) => page.getByRole('searchbox').fill(text);

test('creates, reorders and deletes categories by touch', async ({ page, backend }) => {
  const stored = async () =>
    Object.entries(await backend.list<Category>('categories')).filter(([, { name }]) => name === 'Garden');
  await signIn(page, backend, '1000000002');
  await goTo(page, 'Categories');
  await navigate(page, () => tap(page, 'Add new'));
  await tap(page, 'Save');
  await page.getByRole('status').getByText('Please enter category name').waitFor();

  // The banner upload fails once. The retry must not add a second category or image.
  await page.getByLabel('Category Name').fill('Garden');
  await pickPhoto(page, 'add image');
  await pickPhoto(page, 'upload banner');
  await expect.poll(() => page.locator('app-image-field img').count()).toBe(2);
  await page.route('**/categoriesBanner/**', route => route.abort(), { times: 1 });
  await tap(page, 'Save');
  await page.getByRole('status').getByText('Something went wrong').waitFor();
  await navigate(page, () => tap(page, 'Save'));
  const image = { thumb: expect.stringContaining('/files/') };
  expect(await stored()).toMatchObject([[expect.any(String), { image, banner: image }]]);
  expect(Object.keys(await backend.list('media/images/categories'))).toHaveLength(1);
  const [id] = (await stored())[0]!;

  await navigate(page, () => row(page, 'Garden').click());
  await openTab(page, 'Subcategories');
  await page.getByText('Show Subcategories').click();
  await page.getByText('Subcategories status changed').waitFor();
  await navigate(page, () => tap(page, 'Add new'));
  await page.getByLabel('Subcategory Name').fill('Seeds');
  await navigate(page, () => tap(page, 'Save'));
  await row(page, 'Seeds').waitFor();
  expect(Object.values(await backend.list<Subcategory>(`categories/${id}/subcategories`))).toHaveLength(1);

  // A save writes only the edited field, so the description that was changed meanwhile stays.
  const admin = await connectAsAdmin(backend);
  await admin.write(`categories/${id}`, { description: '<p>From another device</p>' });
  await openTab(page, 'Information');
  await page.getByRole('switch', { name: 'Show', exact: true }).click();
  await navigate(page, () => tap(page, 'Save'));
  expect((await stored())[0]![1]).toMatchObject({
    status: false,
    isSubcategories: true,
    description: '<p>From another device</p>',
    image,
  });

  await row(page, 'Garden').getByText('Hidden').waitFor();
  await dragFinger(row(page, 'Garden').locator('ion-reorder'), { y: 140 });
  await expect.poll(async () => (await names(page)).slice(0, 3)).toEqual(['Fruit', 'Vegetables', 'Garden']);
  await expect
    .poll(async () => {
      const all = Object.values(await backend.list<Category>('categories'));
      return all.sort((a, b) => +new Date(b.sortedAt) - +new Date(a.sortedAt))[2]?.name;
    })
    .toBe('Garden');

  await dragFinger(row(page, 'Garden').locator('.name'), { x: 170 });
  await row(page, 'Garden').locator('ion-item-option', { hasText: 'Delete' }).click();
  await confirm(page, 'Delete');
  await row(page, 'Garden').waitFor({ state: 'detached' });
  expect(await stored()).toEqual([]);
});

test('pages and searches long product lists', async ({ page, backend }) => {
  for (let number = 0; number < 60; number++) {
    const sortedAt = new Date(Date.now() + 86_400_000 - number * 60_000);
    const fields = {
      prodName: `Tulip ${number}`,
      categories: ['fruit'],
      productQty: '0',
      stopWhenNoQty: true,
    };
    await backend.put(`products/tulip-${number}`, productWith({ ...fields, sortedAt }));
  }
  await signIn(page, backend, '1000000001');
  await goTo(page, 'Products');
  await row(page, 'Tulip 0').getByText('Out of stock').waitFor();
  await tap(page, 'Next');
  await expect.poll(async () => (await names(page))[0]).toBe('Tulip 50');
  await tap(page, 'Previous');
  await expect.poll(async () => (await names(page))[0]).toBe('Tulip 0');

  await search(page, 'tulip');
  await expect.poll(() => rows(page).count()).toBe(24);
  await rows(page).last().scrollIntoViewIfNeeded();
  await expect.poll(() => rows(page).count()).toBe(48);
  await search(page, 'tulip 59');
  await expect.poll(() => names(page)).toEqual(['Tulip 59']);
  await chooseAction(page, 'Tulip 59', 'Add Options');
  await page.getByPlaceholder('Enter options count').fill('2.7');
  await confirm(page, 'Add');
  await row(page, 'Tulip 59').getByText('Options (2)').waitFor();
  await chooseAction(page, 'Tulip 59', 'Delete');
  await confirm(page, 'Delete');
  await row(page, 'Tulip 59').waitFor({ state: 'detached' });

  await goTo(page, 'Dashboard');
  await expect.poll(() => rows(page).count()).toBe(50);
  await rows(page).last().scrollIntoViewIfNeeded();
  await row(page, 'Tulip 58').waitFor();
  await (await connectAsAdmin(backend)).write('products/tulip-58', { productQty: '5' });
  await row(page, 'Tulip 58').waitFor({ state: 'detached' });

  await goTo(page, 'Categories');
  await navigate(page, () => row(page, 'Fruit').click());
  await openTab(page, 'Products');
  await dragFinger(row(page, 'Tulip 1').locator('ion-reorder'), { y: -70 });
  await expect
    .poll(async () => {
      const products = await backend.list<Product>('products');
      return new Date(products['tulip-1']!.sortedAt) > new Date(products['tulip-0']!.sortedAt);
    })
    .toBe(true);
  // Lemons are beyond the loaded rows, and the lemon products of other categories are left out.
  await search(page, 'lemon');
  await expect.poll(() => names(page)).toEqual(['Lemons']);
});

test('saves a filter with its values and links', async ({ page, backend }) => {
  const stored = async () =>
    Object.values(await backend.list<Filter>('features/filters/list')).filter(
      ({ name }) => name === 'ripeness',
    );
  await signIn(page, backend, '1000000001');
  await goTo(page, 'Filters');
  await navigate(page, () => tap(page, 'Add new'));
  await page.getByLabel('Filter name').fill('Ripeness');
  await tap(page, 'Save');
  await page.getByRole('status').getByText('Please add at least one value.').waitFor();
  for (const value of ['Ripe', 'Green']) {
    await page.getByLabel('Values').fill(value);
    await page.keyboard.press('Enter');
  }
  await openModal(page, 'Link categories');
  for (const name of ['Fruit', 'In season']) await page.getByRole('checkbox', { name, exact: true }).check();
  await tap(page, 'Save');
  await page.locator('ion-modal').waitFor({ state: 'detached' });
  await navigate(page, () => tap(page, 'Save'));
  const filter = {
    name: 'ripeness',
    values: ['ripe', 'green'],
    categories: ['fruit', 'in-season'],
    brands: [],
  };
  expect(await stored()).toEqual([{ ...filter, active: true }]);

  await page.getByRole('switch', { name: 'ripeness' }).click();
  await expect.poll(stored).toEqual([{ ...filter, active: false }]);
  await chooseAction(page, 'Ripeness', 'Delete');
  await expect.poll(stored).toEqual([]);
});

test('limits a manager to the granted screens and a vendor to their own products', async ({
  page,
  backend,
}) => {
  const expectDenied = async (path: string) => {
    await page.goto(path);
    await page.waitForURL('**/tabs/**');
  };
  await signIn(page, backend, '1000000002');
  await goTo(page, 'Dashboard');
  const name = await rows(page).first().locator('.name').innerText();
  await navigate(page, () => rows(page).first().click());
  await expect.poll(() => page.getByLabel('Product name').inputValue()).toBe(name);
  await expectDenied('/all-filters');
  await signOut(page);

  await signIn(page, backend, '1000000004');
  await expectDenied('/admin-categories');
  await goTo(page, 'Products');
  const own = Object.values(await backend.list<Product>('products')).filter(
    ({ vendorId }) => vendorId === 'demo-vendor',
  );
  await expect
    .poll(async () => (await names(page)).sort())
    .toEqual(own.map(({ prodName }) => prodName).sort());
  expect(await page.getByText('Total Products').count()).toBe(0);
  await search(page, 'bananas');
  await page.getByText('No products').waitFor();
});

test('leads from the copied address of a record to its list, and keeps the record on a reload', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, '1000000002');
  for (const [list, field] of [
    ['Categories', 'Category Name'],
    ['Products', 'Product name'],
  ] as const) {
    await page.goto('/');
    await goTo(page, list);
    await navigate(page, () => rows(page).first().click());
    const name = page.getByLabel(field);
    await expect.poll(() => name.inputValue()).not.toBe('');
    await page.reload();
    await expect.poll(() => name.inputValue()).not.toBe('');

    const newTab = await page.context().newPage();
    await newTab.goto(page.url());
    await newTab.getByText('To edit an entry, open it from this list.').waitFor();
    await rows(newTab).first().waitFor();
    expect(new URL(newTab.url()).pathname).toBe(`/admin-${list.toLowerCase()}`);
    await newTab.close();
  }
});
