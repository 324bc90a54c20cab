import type { Page } from 'playwright-core';
import type { Shop } from '#testing/shop';

/** Screens stay alive behind the one that is open, and so do their buttons. */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).and(page.locator(':visible'));

export async function openMenu(page: Page): Promise<void> {
  await button(page, 'menu').last().click();
  await page.locator('ion-menu.show-menu').waitFor();
}

/** To the screen behind an entry of the side menu. Ends when it has arrived: what is typed before may be lost. */
export async function goTo(page: Page, entry: string): Promise<void> {
  await openMenu(page);
  const arrived = page.evaluate(
    `new Promise(arrived => addEventListener('ionViewDidEnter', () => arrived(), { capture: true, once: true }))`,
  );
  await page.locator('ion-menu').getByText(entry, { exact: true }).click();
  await arrived;
}

/** From the home tab, with the number as people type it. Ends when the sign-in closes. */
export async function signIn(page: Page, shop: Shop, phoneNo: string): Promise<void> {
  await openMenu(page);
  await button(page, 'login / signup').click();
  const modal = page.locator('app-home');
  const pincode = modal.getByLabel('Please Enter Pincode');
  const number = modal.getByLabel('phone number');
  await pincode.or(number).waitFor();
  if (await pincode.isVisible()) {
    await pincode.fill('682001');
    await modal.getByRole('button', { name: 'Submit' }).click();
  }
  await number.fill(phoneNo);
  await modal.getByRole('button', { name: 'Submit' }).click();
  const code = modal.getByLabel('please enter OTP sent to');
  await code.waitFor();
  await code.fill(await shop.codeFor(`+91${phoneNo}`));
  await modal.getByRole('button', { name: 'Submit' }).click();
  await modal.waitFor({ state: 'detached' });
}

export async function signOut(page: Page): Promise<void> {
  await openMenu(page);
  await button(page, 'Logout').click();
}
