import { expect } from 'vitest';
import { goTo, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('a guest reads about the shop and opens one answer at a time', async ({ page }) => {
  await goTo(page, 'About us');
  await page.locator('app-about-us').getByText('In 1987').waitFor();

  await goTo(page, 'FAQ');
  const openAnswers = () => page.locator('app-faq p:visible').allInnerTexts();
  await page.getByRole('button', { name: 'Where do you deliver?' }).waitFor();
  expect(await openAnswers()).toEqual([]);
  for (const [question, answer] of [
    ['Where do you deliver?', 'All over Kochi'],
    ['Can I cancel an order?', 'until it is paid or on its way'],
  ] as const) {
    await tap(page, question);
    await expect.poll(openAnswers).toEqual([expect.stringContaining(answer)]);
  }
});

test('a manager with the permission finds a help topic and opens its video', async ({ backend, page }) => {
  const [managerId] = Object.keys(await backend.list('features/managers/managersList'));
  await backend.put(`features/managers/managersList/${managerId}`, { active: true, permissions: ['help'] });
  await backend.put('help/refunds', { title: 'Refund an order', order: 0, video: { english: 'video-1' } });
  await page.context().route('https://www.youtube.com/**', route => route.fulfill({ body: '' }));
  await signIn(page, backend, '1000000002');
  await goTo(page, 'Help');

  const titles = () => page.locator('app-help h2').allInnerTexts();
  await page.locator('app-help').getByRole('searchbox').fill('AN ORDER');
  await expect.poll(titles).toEqual(['Refund an order', 'Confirm and dispatch an order']);
  const topic = page.locator('app-help').getByRole('listitem').first();
  await topic.getByRole('button', { name: 'watch in hindi', disabled: true }).waitFor();
  const opened = page.context().waitForEvent('page');
  await topic.getByRole('button', { name: 'watch in english' }).click();
  await (await opened).waitForURL('https://www.youtube.com/watch/video-1');
});
