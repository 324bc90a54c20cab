import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { navigate, runUntil, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

const focused = (page: Page) => page.locator(':focus');

test('staff keep the side menu open, get menus at their button and chat with the keyboard', async ({
  newPage,
  backend,
}) => {
  const page = await newPage({ device: 'laptop' });
  const menu = page.locator('ion-menu');
  await menu.waitFor({ state: 'hidden' });
  await signIn(page, backend, demoUsers.administrator.phoneNo.slice(3));

  await navigate(page, () => menu.getByText('Brands', { exact: true }).click());
  const options = page.getByRole('button', { name: 'Options: Neem and Sons' });
  const button = (await options.boundingBox())!;
  await runUntil(page, 'ionActionSheetDidPresent', () => options.click());
  const sheet = (await page.locator('ion-action-sheet .action-sheet-wrapper').boundingBox())!;
  const distance = Math.min(
    Math.abs(sheet.y - button.y - button.height),
    Math.abs(button.y - sheet.y - sheet.height),
  );
  expect(distance).toBeLessThan(10);
  await page.keyboard.press('Escape');

  await menu.getByText('Messages', { exact: true }).click();
  await page.locator('app-admin-home [role=listitem]').first().click();
  await expect.poll(() => focused(page).getAttribute('placeholder')).toBe('Type a message...');
  await page.keyboard.type('Good morning');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Your order is ready');
  await page.keyboard.press('Control+Enter');
  await page.locator('app-message-bubble', { hasText: /Good morning\nYour order is ready/ }).waitFor();

  await tap(page, 'Logout');
  await tap(page, 'OK');
  await menu.waitFor({ state: 'hidden' });
});

test('a customer sends a message with Enter, and starts a new line with Shift+Enter', async ({
  newPage,
  backend,
}) => {
  const page = await newPage({ device: 'laptop' });
  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await page.locator('ion-tab-button', { hasText: 'Chat' }).click();
  await expect.poll(() => focused(page).getAttribute('placeholder')).toBe('Type a message...');
  await page.keyboard.type('Good morning');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('Do you have mangoes?');
  await page.keyboard.press('Enter');
  await page.locator('app-message-bubble', { hasText: /Good morning\nDo you have mangoes\?/ }).waitFor();
  await expect.poll(() => focused(page).inputValue()).toBe('');
});

test('going back or closing the side menu returns the focus to where it was', async ({ newPage }) => {
  const page = await newPage({ device: 'laptop' });
  const category = page.getByRole('button', { name: 'Bakery' });
  await category.focus();
  await page.keyboard.press('Enter');
  await page.locator('app-shop-subcategories').getByText('Cakes').waitFor();
  await page.goBack();
  await expect.poll(() => focused(page).textContent()).toContain('Bakery');
  await page.locator('app-shop-subcategories').waitFor({ state: 'detached' }); // the animation has ended

  const openMenu = page.getByRole('button', { name: 'menu' });
  for (const event of ['ionWillOpen', 'ionDidOpen']) {
    // Press Escape from inside the page, to reach the opening animation reliably.
    const closed = page.evaluate(`new Promise(resolve => {
      addEventListener('${event}', () => setTimeout(() => document.activeElement.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))), { once: true });
      addEventListener('ionDidClose', () => resolve(), { once: true });
    })`);
    await openMenu.press('Enter');
    await closed;
    await openMenu.and(focused(page)).waitFor();
  }
});
