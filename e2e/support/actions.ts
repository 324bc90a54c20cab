import type { Locator, Page } from 'playwright-core';
import type { BackendProcess } from '#testing/backend-process';

/** Screens stay alive behind the one that is open, and so do their buttons. */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).and(page.locator(':visible'));

export const tap = (page: Page, name: string): Promise<void> => button(page, name).last().click();

export async function openMenu(page: Page): Promise<void> {
  await tap(page, 'menu');
  await page.waitForFunction(`document.querySelector('ion-menu').isOpen()`);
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

/** From the home tab; answers the sheet in which it happens. */
export async function openSignIn(page: Page): Promise<Locator> {
  await openMenu(page);
  await page.locator('ion-menu').getByRole('button', { name: 'login / signup' }).click();
  return page.locator('app-home');
}

/** From the home tab, with the number as people type it. The shop sends a code to those whom it knows. */
export async function giveNumber(page: Page, phoneNo: string): Promise<void> {
  await typeNumber(await openSignIn(page), phoneNo);
}

/** The same where the sheet is open already, because something asked for it. */
export async function typeNumber(signIn: Locator, phoneNo: string): Promise<void> {
  const page = signIn.page();
  const pincode = signIn.getByLabel('Please Enter Pincode');
  const number = signIn.getByLabel('phone number');
  await pincode.or(number).waitFor();
  if (await pincode.isVisible()) {
    await pincode.fill('682001');
    await tap(page, 'Submit');
  }
  await number.fill(phoneNo);
  await tap(page, 'Submit');
}

export async function enterCode(page: Page, shop: BackendProcess, phoneNo: string): Promise<void> {
  const code = page.getByLabel('please enter OTP sent to');
  await code.waitFor();
  await code.fill(await shop.codeFor(`+91${phoneNo}`));
  await tap(page, 'Submit');
}

/** Somebody whom the shop knows. Ends when the sign-in closes. */
export async function signIn(page: Page, shop: BackendProcess, phoneNo: string): Promise<void> {
  await giveNumber(page, phoneNo);
  await enterCode(page, shop, phoneNo);
  await page.locator('app-home').waitFor({ state: 'detached' });
}

/** Somebody whom the shop sees for the first time. */
export async function signUp(page: Page, shop: BackendProcess, phoneNo: string, name: string): Promise<void> {
  await giveNumber(page, phoneNo);
  await tap(page, 'Sign In With OTP');
  await enterCode(page, shop, phoneNo);
  await page.getByLabel('full name').fill(name);
  await tap(page, 'Save');
  await page.locator('app-home').waitFor({ state: 'detached' });
}

export async function signOut(page: Page): Promise<void> {
  if (!(await page.locator('ion-menu.show-menu').isVisible())) await openMenu(page);
  await tap(page, 'Logout');
  await tap(page, 'OK');
}
