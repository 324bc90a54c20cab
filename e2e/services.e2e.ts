import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { FormSubmission } from '#domain/page/widget';
import type { Service } from '#domain/service/service';
import { demoUsers } from '#backend/demo/users';
import { goTo, navigate, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';
import { chooseAction, confirm, fill, openTab, pickPhoto, row } from './support/staff-actions.ts';

const { administrator, shopper, shopperWithoutAddress } = demoUsers;
const shown = (page: Page, text: string) => page.getByText(text).and(page.locator(':visible')).first();

test('a service request with photos is completed by the administrator and seen by the shopper', async ({
  backend,
  newPage,
}) => {
  const [customer, admin] = [await newPage(), await newPage()];
  await signIn(customer, backend, shopperWithoutAddress.phoneNo.slice(3));
  await navigate(customer, () => tap(customer, 'Sadya for your guests'));
  const form = customer.locator('app-service-response');
  await tap(customer, 'Submit');
  await form.getByText('Please provide some details.').waitFor();
  await form.locator('textarea').fill('Lunch for twelve in this yard');
  for (const count of [1, 2]) {
    await pickPhoto(customer, 'Upload images');
    await expect.poll(() => form.locator('app-image-attachments img').count()).toBe(count);
  }
  await tap(customer, 'Submit');
  await form.getByText('Please select service date and time.').waitFor();
  await form.locator('.days ion-segment-button').nth(1).click();
  await openTab(customer, '03:00 PM');
  await form.locator('.days ion-segment-button').nth(2).click();
  await tap(customer, 'Submit');
  await customer.getByText('Service request submitted successfully.').waitFor();
  await navigate(customer, () => confirm(customer, 'OK'));

  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await goTo(admin, 'Service Requests');
  const listed = admin.getByRole('listitem').filter({ has: admin.getByText('Bo', { exact: true }) });
  await navigate(admin, () => listed.getByRole('button', { name: 'View Details' }).click());
  const details = admin.locator('app-service-details');
  await details.getByText('Lunch for twelve in this yard').waitFor();
  await details.getByText('03:00 PM - 06:00 PM').waitFor();
  const widths = () =>
    details.locator('img').evaluateAll(images => images.map(image => Reflect.get(image, 'naturalWidth')));
  await expect.poll(widths).toEqual([200, 200]);
  await navigate(admin, () => tap(admin, 'Complete'));
  await listed.waitFor({ state: 'detached' });
  await openTab(admin, 'Completed');
  await listed.waitFor();

  await goTo(customer, 'Services');
  await openTab(customer, 'Requests');
  await navigate(customer, () => customer.locator('app-user-services .request').click());
  await customer.locator('app-service-details').getByText('Completed').waitFor();
  expect(await customer.locator('app-service-details ion-footer').count()).toBe(0);
  await customer.goto('/tabs/tabs/chat-bot');
  await shown(customer, 'We have completed your service request for Sadya for your guests').waitFor();
});

test('the administrator creates, edits and deletes a service', async ({ backend, page }) => {
  const stored = async () =>
    Object.values(await backend.list<Service>('services')).find(({ name }) => name.startsWith('Tap'));
  await signIn(page, backend, administrator.phoneNo.slice(3));
  await goTo(page, 'Services');
  await navigate(page, () => tap(page, 'Create New Service'));
  await tap(page, 'Save');
  await shown(page, 'Please enter all service details').waitFor();
  await fill(page, { Name: 'Tap Repair', Description: 'Washers included' });
  await pickPhoto(page, 'upload banner');
  await page.locator('app-image-field img').waitFor();
  await page
    .locator('app-switch-field', { hasText: /^Service Schedule$/ })
    .locator('ion-toggle')
    .click();
  for (const day of ['Fri', 'Mon']) await page.getByLabel(day, { exact: true }).check();
  await tap(page, 'Add');
  await fill(page, { 'Start time': '09:30', 'End time': '14:00' });
  await navigate(page, () => tap(page, 'Save'));
  const created = await stored();
  expect(created).toMatchObject({
    imageMandatory: true,
    banner: { url: expect.any(String), thumb: expect.any(String) },
    schedule: {
      maxDays: 7,
      days: ['Monday', 'Friday'],
      timeSchedules: [{ start: '09:30 AM', end: '02:00 PM' }],
    },
  });

  await navigate(page, () => row(page, 'Tap Repair').getByText('Tap Repair').click());
  await fill(page, { Name: 'Tap Fitting' });
  await navigate(page, () => tap(page, 'Save'));
  expect(await stored()).toEqual({ ...created, name: 'Tap Fitting' });

  await chooseAction(page, 'Tap Fitting', 'Delete');
  await confirm(page, 'Delete');
  await row(page, 'Tap Fitting').waitFor({ state: 'detached' });
  await page.locator('app-all-services ion-toggle').click();
  await expect.poll(async () => (await backend.list('features'))['services']).toEqual({ isActive: false });
  await backend.put('features/services', { isActive: true });
});

test('a form takes every kind of input from a signed-in shopper', async ({ backend, page }) => {
  const formPage = `/custom-page?values=${encodeURIComponent('["ask-the-driver"]')}`;
  await page.goto(formPage);
  await page.locator('ion-alert').getByText('Please sign in to fill in this form.').waitFor();
  await confirm(page, 'OK');
  await page.waitForURL(/\/tabs\//);
  await page.locator('ion-alert').waitFor({ state: 'detached' });
  await signIn(page, backend, shopper.phoneNo.slice(3));
  await page.goto(formPage);

  const field = (name: string) => page.getByRole('group', { name });
  async function select(name: string, options: string[]): Promise<void> {
    await field(name).locator('ion-select').click();
    for (const option of options) await page.locator('ion-alert').getByText(option).click();
    await confirm(page, 'OK');
    await page.locator('ion-alert').waitFor({ state: 'detached' });
  }
  await fill(page, { 'Your name': 'Asha', Email: 'asha@', 'Your wish': 'Clove', 'Weight in kg': '1.5' });
  await select('Quality', ['Organic']);
  await select('Estates', ['Idukki', 'Wayanad']);
  await tap(page, 'Select date');
  await tap(page, 'Done');
  await page.locator('ion-datetime').waitFor({ state: 'detached' });
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, 'Upload')]);
  await chooser.setFiles({ name: 'list.txt', mimeType: 'text/plain', buffer: Buffer.from('Clove, mace') });
  await page.getByText('list.txt').waitFor();
  await tap(page, 'Ask the driver');
  await page.getByText('Please enter a valid email id').waitFor();
  await fill(page, { Email: 'asha@example.com' });
  await tap(page, 'Ask the driver');
  await page.getByText('Thank you! Your form has been submitted.').waitFor();
  await page.waitForURL(/\/tabs\//);

  const submissions = Object.values(await backend.list<FormSubmission>('forms'));
  expect(submissions.map(({ formData }) => formData)).toEqual([
    {
      'Your name': 'Asha',
      Email: 'asha@example.com',
      'Your wish': 'Clove',
      'Weight in kg': '1.5',
      Quality: 'Organic',
      Estates: ['Idukki', 'Wayanad'],
      'Needed by': expect.stringMatching(/^\d{4}-\d\d-\d\dT/),
      'Photo or shopping list': expect.stringMatching(/\/document\.txt$/),
    },
  ]);
});
