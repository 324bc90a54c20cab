import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { closeWithBackButton, goTo, signIn } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('a customer adds, edits and deletes an address', async ({ page, backend }) => {
  const addressList = page.locator('app-user-addresses');
  const cards = addressList.locator('ion-card');
  const editor = page.locator('app-new-address');
  const field = (name: string) => editor.getByRole('textbox', { name, exact: true });
  const button = (name: string) =>
    page.getByRole('button', { name, exact: true }).and(page.locator(':visible'));

  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await goTo(page, 'My Addresses');
  await addressList.getByText('2 saved addresses').waitFor();

  // Add an address by picking it on the map.
  await addressList.getByText('Add a new address').click();
  await editor.getByText('Pick Address On Map').click();
  await button('Done').click();
  await page.locator('app-map').waitFor({ state: 'detached' });
  expect(await field('Complete Address').inputValue()).toContain('Fort Kochi, Kochi, Kerala 682001');
  await button('Save').click();
  await editor.getByRole('alert').getByText('Please enter name').waitFor();
  await field('Name').and(page.locator(':focus')).fill('Asha at work');
  await field('City').fill('Kochi');
  await editor.getByText('Select State').click();
  await page.getByPlaceholder('Search any state').fill('KERA');
  await page.locator('app-states-modal').getByText('Kerala').click();
  await field('Pincode').fill('682001');
  await button('Save').click();
  await page.getByText('Address saved successfully').waitFor();
  await addressList.getByText('3 saved addresses').waitFor();

  await cards.filter({ hasText: 'Asha at work' }).locator('ion-button', { hasText: 'edit' }).click();
  await field('Name').fill('Asha in the office');
  await button('Edit').click();
  await cards.first().getByText('Asha in the office').waitFor();

  // The new address was saved as the default, so deleting it must make another one the default.
  await page.goto('/user-addresses'); // from the first page, the back button could leave the app
  await cards.first().locator('ion-button', { hasText: 'delete' }).click();
  await button('Delete').waitFor();
  await closeWithBackButton(page.locator('ion-alert'));
  await cards.first().locator('ion-button', { hasText: 'delete' }).click();
  await button('Delete').click();
  await page.getByText('Address deleted successfully').waitFor();
  await addressList.getByText('2 saved addresses').waitFor();
  await cards.first().locator('ion-button', { hasText: 'edit' }).click();
  await editor.getByRole('switch', { checked: true }).waitFor();
});
