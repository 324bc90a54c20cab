import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { User } from '#domain/user/user';
import { storeAddress } from '#backend/demo/settings';
import { closeWithBackButton, goTo, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { confirm, fill, openModal, openTab } from './support/staff-actions.ts';

async function placeOnMap(page: Page): Promise<void> {
  await tap(page, 'Show address on map');
  await tap(page, 'Done');
  await page.locator('app-pick-drop-map').waitFor({ state: 'detached' });
}

test('a job is booked on the map, paid from the wallet, picked up and delivered', async ({
  backend,
  newPage,
  page,
}) => {
  const readBalance = async () => (await backend.list<User>('users'))['demo-shopper']!.wallet!.balance;
  await signIn(page, backend, '1000000005');
  await goTo(page, 'Pick And Drop');

  await openModal(page, 'Select pickup location');
  await closeWithBackButton(page.locator('app-pick-drop-map'));
  await openModal(page, 'Select pickup location');
  await fill(page, { Address: '12, Princess Street', City: 'Kochi', Pincode: '682001' });
  await openModal(page, 'Pickup time');
  await tap(page, 'Done');
  await page.locator('ion-datetime').waitFor({ state: 'detached' });
  await openModal(page, 'Select state');
  await page.locator('app-states-modal').getByText('Kerala').click();
  await page.locator('app-states-modal').waitFor({ state: 'detached' });
  await placeOnMap(page);
  await openModal(page, 'Select drop location');
  await fill(page, { Address: '48, Infopark Road', City: 'Kochi', Pincode: '682030' });
  await placeOnMap(page);

  await page.getByRole('radio', { name: 'More than 5 Kg' }).click();
  await fill(page, { 'Enter weight': '40', 'Package details': 'Two boxes of books' });
  await tap(page, 'Pay');
  await page.getByText('Your wallet balance is too low.').waitFor();
  await confirm(page, 'OK');
  expect(await readBalance()).toBe(250);

  await fill(page, { 'Enter weight': '8' });
  const shownPrice = async () =>
    Number((await page.locator('ion-footer ion-button .amount').innerText()).slice(1));
  await expect.poll(shownPrice).toBeLessThan(250);
  const earlierPrice = await shownPrice();
  const settings = (await backend.list<object>('features'))['pickDrop'];
  await backend.put('features/pickDrop', { ...settings, gst: 20 });
  await tap(page, 'Pay');
  await page.getByText('The price has changed').waitFor();
  await confirm(page, 'OK');
  expect(await readBalance()).toBe(250);
  await expect.poll(shownPrice).toBeGreaterThan(earlierPrice);

  const price = await shownPrice();
  await tap(page, 'Pay');
  await page.getByText('Your order has been placed.').waitFor();
  await confirm(page, 'OK');
  expect(await readBalance()).toBeCloseTo(250 - price);
  const job = (page: Page) => page.locator('app-pick-drop-card', { hasText: 'Two boxes of books' });
  await expect
    .poll(() => job(page).innerText())
    .toMatch(
      /Pending[^]*12, Princess Street, Kochi, Kerala 682001[^]*Infopark Road, Kochi[^]*\d\d:\d\d [AP]M/,
    );

  const agent = await newPage();
  await agent.context().grantPermissions(['geolocation']);
  await agent.context().setGeolocation({ latitude: storeAddress.lat, longitude: storeAddress.lng });
  await signIn(agent, backend, '1000000003');
  await goTo(agent, 'Pickup orders');
  await job(agent).getByText('12, Princess Street, Kochi, Kerala 682001').waitFor();
  const wayToPickup = job(agent).getByRole('link', { name: 'Open in Google Maps' });
  expect(await wayToPickup.getAttribute('href')).toMatch(/destination=9\.\d+%2C76\./);
  await job(agent).getByRole('button', { name: 'Start pickup' }).click();
  await agent.locator('app-route-map').getByText(/\d km/).waitFor();
  await job(page).getByText('Picked up').waitFor();
  await tap(agent, 'Package delivered');
  await job(page).getByText('Delivered').waitFor();
  await agent.locator('app-pickup-navigation').waitFor({ state: 'detached' });
  await openTab(agent, 'Delivered and cancelled');
  await job(agent).getByText('Delivered').waitFor();
});
