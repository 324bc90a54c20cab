import { demoUsers } from '#backend/demo/users';
import { signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('search finds a product despite a typo', async ({ page }) => {
  await tap(page, 'Search for products...');
  const searchPage = page.locator('app-search-items');
  await searchPage.getByPlaceholder('Search...').fill('tomatto');
  await searchPage.getByText('Tomato soup').click();
  await page.locator('app-product-details').getByText('Tomato soup').first().waitFor();
  await page.goBack();
  await searchPage.getByText('Tomato soup').waitFor();
});

test('a customer filters a product list and clears the filter', async ({ page, backend }) => {
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await page.getByText('Categories', { exact: true }).last().click();
  await page.locator('app-all-categories').getByText('Fruit', { exact: true }).click();
  await page.getByText('Everyday fruit').click();
  const list = page.locator('app-shop');
  await list.getByText('Oranges, Nagpur').waitFor();

  await list.getByText('Filter', { exact: true }).click();
  const filters = page.locator('app-shop-filters');
  await filters.getByText('Discount').click();
  await filters.getByText('20% and above').click();
  await tap(page, 'Apply');
  await list.getByText('Oranges, Nagpur').waitFor({ state: 'detached' });
  await list.getByText('Lemons').waitFor();

  await list.getByText('Filter', { exact: true }).click();
  await tap(page, 'Clear all');
  await list.getByText('Oranges, Nagpur').waitFor();
});
