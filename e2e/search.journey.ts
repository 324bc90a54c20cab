import { Network } from '#testing/network';
import { demoPeople } from '../backend/demo/people.ts';
import { signIn, tap } from './hands.ts';
import { journey } from './journey.ts';

journey(
  'a shopper finds what she is looking for, slips and lost connections included',
  async ({ anotherPhone, shop }) => {
    const network = await Network.to(shop.address);
    const phone = await anotherPhone({ address: network.address });
    await signIn(phone, shop, demoPeople.shopper.phoneNo.slice(3));

    await tap(phone, 'Search for products...');
    const page = phone.locator('app-search-items');
    const box = page.getByPlaceholder('Search...');
    await box.fill('tomatto');
    await page.getByText('Tomato soup').click();
    await phone.locator('app-product-details').getByText('Tomato soup').first().waitFor();
    await phone.goBack();
    await page.getByText('Tomato soup').waitFor();

    network.cut();
    await box.fill('banana');
    await page.getByText('Something went wrong').waitFor({ timeout: 25_000 });
    network.mend();
    await tap(phone, 'Try again');
    await page.getByText('Bananas, Robusta').waitFor();
  },
);

journey('a shopper narrows a list, and has all of it again', async ({ phone, shop }) => {
  await signIn(phone, shop, demoPeople.shopper.phoneNo.slice(3));
  await phone.getByText('Categories', { exact: true }).last().click();
  await phone.getByText('Fruit', { exact: true }).and(phone.locator(':visible')).first().click();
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
