import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { goTo, signIn } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a shopper keeps her address book', async ({ phone, shop }) => {
  const book = phone.locator('app-user-addresses');
  const cards = book.locator('ion-card');
  const editor = phone.locator('app-new-address');
  const field = (name: string) => editor.getByRole('textbox', { name, exact: true });
  const button = (name: string) =>
    phone.getByRole('button', { name, exact: true }).and(phone.locator(':visible'));

  await signIn(phone, shop, demoUsers.shopper.phoneNo.slice(3));
  await goTo(phone, 'My Addresses');
  await book.getByText('2 saved addresses').waitFor();

  // A new one, with the help of the map.
  await book.getByText('Add a new address').click();
  await editor.getByText('Pick Address On Map').click();
  await button('Done').click();
  await phone.locator('app-map').waitFor({ state: 'detached' });
  expect(await field('Complete Address').inputValue()).toContain('Fort Kochi, Kochi, Kerala 682001');
  await field('Name').fill('Asha at work');
  await field('City').fill('Kochi');
  await editor.getByText('Select State').click();
  await phone.getByPlaceholder('Search any state').fill('KERA');
  await phone.locator('app-states-modal').getByText('Kerala').click();
  await field('Pincode').fill('682001');
  await button('Save').click();
  await phone.getByText('Address saved successfully').waitFor();
  await button('OK').click();
  await book.getByText('3 saved addresses').waitFor();

  await cards.filter({ hasText: 'Asha at work' }).locator('ion-button', { hasText: 'edit' }).click();
  await field('Name').fill('Asha in the office');
  await button('Edit').click();
  await button('OK').click();
  await cards.first().getByText('Asha in the office').waitFor();

  // It was saved as the default, so another one has to follow it.
  await cards.first().locator('ion-button', { hasText: 'delete' }).click();
  await button('Delete').click();
  await phone.getByText('Address deleted successfully').waitFor();
  await button('OK').click();
  await book.getByText('2 saved addresses').waitFor();
  await cards.first().locator('ion-button', { hasText: 'edit' }).click();
  expect(await editor.getByRole('switch').isChecked()).toBe(true);
});
