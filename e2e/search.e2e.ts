import { demoUsers } from '#backend/demo/users';
import { signIn, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a guest finds what they are looking for, slips included', async ({ phone }) => {
  await tap(phone, 'Search for products...');
  const page = phone.locator('app-search-items');
  await page.getByPlaceholder('Search...').fill('tomatto');
  await page.getByText('Tomato soup').click();
  await phone.locator('app-product-details').getByText('Tomato soup').first().waitFor();
  await phone.goBack();
  await page.getByText('Tomato soup').waitFor();
});

journey('a shopper narrows a list, and has all of it again', async ({ phone, shop }) => {
  await signIn(phone, shop, demoUsers.shopper.phoneNo.slice(3));
  await phone.getByText('Categories', { exact: true }).last().click();
  await phone.locator('app-all-categories').getByText('Fruit', { exact: true }).click();
  await phone.getByText('Everyday fruit').click();
  const list = phone.locator('app-shop');
  await list.getByText('Oranges, Nagpur').waitFor();

  await list.getByText('Filter', { exact: true }).click();
  const filters = phone.locator('app-shop-filters');
  await filters.getByText('Discount').click();
  await filters.getByText('20% and above').click();
  await tap(phone, 'Apply');
  await list.getByText('Oranges, Nagpur').waitFor({ state: 'detached' });
  await list.getByText('Lemons').waitFor();

  await list.getByText('Filter', { exact: true }).click();
  await tap(phone, 'Clear all');
  await list.getByText('Oranges, Nagpur').waitFor();
});
