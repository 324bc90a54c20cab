import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { goTo, navigate, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { confirm, openModal } from './support/staff-actions.ts';

/** Opens the booking modal for the long massage, which takes one customer per slot, and chooses a slot. */
async function chooseLongMassage(page: Page): Promise<void> {
  await tap(page, 'Search for products...');
  await page.locator('app-search-items').getByPlaceholder('Search...').fill('Ayurvedic massage');
  await page.locator('app-product-card:visible').getByRole('button', { name: 'Book Now' }).waitFor();
  await openModal(page, '30 minutes');
  await openModal(page, 'Book Now');
  await page.locator('app-appointment-schedules').getByText('₹1,200.00').waitFor();
  await chooseTime(page);
}

async function chooseTime(page: Page): Promise<void> {
  const modal = page.locator('app-appointment-schedules');
  await modal.locator('ion-segment-button', { hasText: 'Wednesday' }).last().click();
  await modal.getByRole('radio', { name: /03:00 PM/ }).click();
}

test('a slot takes one customer, and another after the shop rejects the booking', async ({
  backend,
  newPage,
}) => {
  const [first, second] = [await newPage(), await newPage()];
  await signIn(first, backend, '1000000005');
  await signIn(second, backend, '1000000007');
  await chooseLongMassage(first);
  await chooseLongMassage(second);

  await tap(first, 'Book now');
  await first.getByText('Your appointment has been booked.').waitFor();
  await confirm(first, 'OK');
  await expect.poll(() => first.locator('ion-modal').count()).toBe(0);
  expect(first.url()).toContain('shop-categories');
  await tap(second, 'Book now');
  await second.getByText('This slot is not available').waitFor();
  await confirm(second, 'OK');
  await second.locator('ion-item', { hasText: '03:00 PM' }).getByText('Full').waitFor();

  const admin = await newPage();
  await signIn(admin, backend, '1000000001');
  await goTo(admin, 'Appointments');
  const booking = (page: Page) => page.locator('app-appointment-list ion-card').first();
  await booking(admin).getByText('60 minutes').waitFor();
  await booking(admin).getByRole('button', { name: 'Reject' }).click();
  await booking(admin).getByText('Rejected').waitFor();
  await navigate(admin, () => booking(admin).getByRole('link', { name: 'Asha Menon' }).click());
  await admin
    .getByText(/Your booking for Ayurvedic massage on \d{4}-\d\d-\d\d at 03:00 PM has been rejected/)
    .waitFor();

  await goTo(first, 'My bookings');
  await expect
    .poll(() => booking(first).innerText())
    .toMatch(/Rejected[^]*Ayurvedic massage[^]*₹1,200.00[^]*03:00 PM/);
  // The taken times of a day are read again when it is chosen.
  await second.locator('app-appointment-schedules ion-segment-button').first().click();
  await chooseTime(second);
  await tap(second, 'Book now');
  await second.getByText('Your appointment has been booked.').waitFor();
  await confirm(second, 'OK');
  await goTo(second, 'My bookings');
  await expect.poll(() => second.locator('app-appointment-list ion-card').count()).toBe(1);
});
