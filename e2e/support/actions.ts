import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import type { BackendProcess } from '#testing/backend-process';
import { checkAccessibility } from './accessibility.ts';

/** Matches visible buttons only, because Ionic keeps covered pages in the DOM. */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).and(page.locator(':visible'));

/** Checks the accessibility of the screen, then taps one of its buttons. */
export async function tap(page: Page, name: string | RegExp): Promise<void> {
  const target = button(page, name).last();
  await target.waitFor();
  await checkAccessibility(page);
  await target.click();
}

export async function openMenu(page: Page): Promise<void> {
  await tap(page, /^men[uü]/i);
  await page.locator('ion-menu.show-menu').waitFor();
}

/** Runs the action and waits for the Ionic event that it causes. */
export async function runUntil(page: Page, event: string, action: () => Promise<void>): Promise<void> {
  await page.evaluate(
    `void (fired = new Promise(resolve => addEventListener('${event}', () => resolve(), { capture: true, once: true })))`,
  );
  await action();
  await page.evaluate('fired');
}

/**
 * Waits for the page transition, during which both pages are visible and typed input can be lost. Ionic hides the old page
 * a frame after its event.
 */
export async function navigate(page: Page, action: () => Promise<void>): Promise<void> {
  await runUntil(page, 'ionViewDidEnter', action);
  const visiblePage = '.ion-page:not(.ion-page-hidden)';
  await page
    .locator(`ion-router-outlet > ${visiblePage} ~ ${visiblePage}`)
    .first()
    .waitFor({ state: 'detached' });
}

/** Opens a side menu entry. */
export async function goTo(page: Page, entry: string): Promise<void> {
  await openMenu(page);
  await navigate(page, () => page.locator('ion-menu').getByText(entry, { exact: true }).click());
}

/** Opens the sign-in modal from the home tab and returns its locator. */
export async function openSignIn(page: Page): Promise<Locator> {
  await openMenu(page);
  await page.locator('ion-menu').getByRole('button', { name: 'login / signup' }).click();
  return page.locator('app-home');
}

/** Opens the sign-in modal and submits a number without country code. Registered users are sent an OTP. */
export async function startSignIn(page: Page, phoneNo: string): Promise<void> {
  await submitPhoneNumber(await openSignIn(page), phoneNo);
}

/** Submits a phone number in a sign-in modal that is already open. */
export async function submitPhoneNumber(signIn: Locator, phoneNo: string): Promise<void> {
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

export async function enterCode(page: Page, backend: BackendProcess, phoneNo: string): Promise<void> {
  const code = page.getByLabel('please enter OTP sent to');
  await code.waitFor();
  await code.fill(await backend.lastOtp(`+91${phoneNo}`));
  await tap(page, 'Submit');
}

/** Signs in a registered user and waits for the modal to close. */
export async function signIn(page: Page, backend: BackendProcess, phoneNo: string): Promise<void> {
  await startSignIn(page, phoneNo);
  await enterCode(page, backend, phoneNo);
  await page.locator('app-home').waitFor({ state: 'detached' });
}

/** Registers a new user and waits for the modal to close. */
export async function signUp(
  page: Page,
  backend: BackendProcess,
  phoneNo: string,
  name: string,
): Promise<void> {
  await startSignIn(page, phoneNo);
  await completeSignUp(page, backend, phoneNo, name);
}

/** Continues a registration once the phone number has been submitted. */
export async function completeSignUp(
  page: Page,
  backend: BackendProcess,
  phoneNo: string,
  name: string,
): Promise<void> {
  // A shop without social sign-in sends the code without asking.
  const otpButton = button(page, 'Sign In With OTP');
  await otpButton.or(page.getByLabel('please enter OTP sent to')).waitFor();
  if (await otpButton.isVisible()) await otpButton.click();
  await enterCode(page, backend, phoneNo);
  await page.getByLabel('full name').fill(name);
  await tap(page, 'Save');
  await page.locator('app-home').waitFor({ state: 'detached' });
}

export async function signOut(page: Page): Promise<void> {
  if (!(await page.locator('ion-menu.show-menu').isVisible())) await openMenu(page);
  await tap(page, 'Logout');
  await tap(page, 'OK');
}

/** Picks a mode on a payment page and confirms it. */
export async function payWith(page: Page, mode: string | RegExp): Promise<void> {
  await page.locator('app-payment-form:visible ion-item').filter({ hasText: mode }).first().click();
  await tap(page, 'Yes');
}

/**
 * Acts like a server with a new build: the files of the open one are gone until the page is loaded again. Returns whether
 * that has happened.
 */
export async function replaceBuild(page: Page): Promise<() => boolean> {
  let isOldBuild = true;
  page.on('request', request => {
    if (request.isNavigationRequest()) isOldBuild = false;
  });
  await page.route(/\.js(\?|$)/, route => (isOldBuild ? route.fulfill({ status: 404 }) : route.continue()));
  await page.route('/', route =>
    route.fulfill({ body: '<script src="main-NEW.js" type="module"></script>' }),
  );
  return () => !isOldBuild;
}

/** Presses the browser's back button, and checks that it closes the modal without navigating. */
export async function closeWithBackButton(modal: Locator): Promise<void> {
  const didNavigate = modal
    .page()
    .goBack({ timeout: 1000 })
    .then(
      () => true,
      () => false,
    );
  await modal.waitFor({ state: 'detached' });
  expect(await didNavigate).toBe(false);
}
