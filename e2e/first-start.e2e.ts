import type { Page, Route } from 'playwright-core';
import { expect, vi } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { goTo, openMenu, replaceBuild, signIn } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('a guest selects a right-to-left language on first start', async ({ newPage }) => {
  const page = await newPage({ language: null });
  await page.getByRole('radio', { name: 'Arabic' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.locator('app-shop-categories').waitFor();
  await page.locator('html[dir=rtl]').waitFor();
  expect(new URL(page.url()).pathname).toBe('/tabs/tabs/shop-categories');
});

test('a guest whose choice of a language was lost on the way can try again', async ({ newPage }) => {
  const page = await newPage({ language: null });
  const choice = page.getByRole('radio', { name: 'Arabic' });
  await choice.waitFor();
  let isBlocked = true;
  await page.route('**/chunk-*.js*', async route => {
    const response = await route.fetch();
    const isLost = isBlocked && (await response.text()).includes('app-select-language');
    await (isLost ? route.abort('connectionreset') : route.fulfill({ response }));
  });
  await page.evaluate('localStorage.clear()'); // so that this counts as the first visit
  await page.goto('/');
  const tryAgain = page.getByRole('button', { name: 'Try again' });
  await tryAgain.waitFor();
  isBlocked = false;
  await tryAgain.click();
  await choice.waitFor();
});

test('shows the logo for as long as the app takes to load', async ({ page }) => {
  let load!: () => void;
  const isLoading = new Promise<void>(resolve => (load = resolve));
  await page.route('**/main-*.js', async route => {
    await isLoading;
    await route.continue();
  });
  await page.reload({ waitUntil: 'commit' });
  const logo = page.locator('#splash');
  await logo.waitFor();
  await page.evaluate(`document.getAnimations().forEach(animation => animation.finish())`);
  expect(await logo.isVisible()).toBe(true);
  load();
  await logo.waitFor({ state: 'detached' });
});

test('a profile change made offline is saved after reconnecting', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, '1000000005');
  await goTo(page, 'Profile');
  await page.getByLabel('Name').fill('Asha M.');

  network.disconnect();
  await page.getByRole('button', { name: 'Update' }).click();
  await page.locator('ion-loading').waitFor();
  network.restore();
  await page.getByText('successfully').waitFor();

  await page.reload();
  await openMenu(page);
  await page.getByText('Welcome, Asha M.').waitFor();
  network.close();
});

test('a page that a new build has replaced opens with the new build', async ({ page }) => {
  await page.getByRole('button', { name: 'menu' }).waitFor();
  const isReloaded = await replaceBuild(page);
  await openMenu(page);
  await page.locator('ion-menu').getByText('FAQ', { exact: true }).click();
  await page.getByRole('button', { name: 'Where do you deliver?' }).waitFor();
  expect(isReloaded()).toBe(true);
});

test('the app is not loaded again for a page that the user no longer waits for', async ({ page }) => {
  await goTo(page, 'About us');
  const isReloaded = await replaceBuild(page);
  let answer = () => {};
  const hasGoneOn = new Promise<void>(resolve => (answer = resolve));
  await page.route('/', async route => {
    await hasGoneOn;
    await route.fallback();
  });
  const check = page.waitForResponse('/');
  await openMenu(page);
  await page.locator('ion-menu').getByText('FAQ', { exact: true }).click();
  await page.locator('ion-toast').getByText('Something went wrong').waitFor();
  await goTo(page, 'Home');
  answer();
  await (await check).finished();
  await openMenu(page);
  expect(isReloaded()).toBe(false);
});

test('starts although its main script or its styles failed to load', async ({ page }) => {
  const lose = (route: Route) => route.abort('connectionreset');
  const refuse = (route: Route) =>
    route.fulfill({ status: 502, contentType: 'text/html', body: 'Bad gateway' });
  // The rules of styles that have failed cannot be read, and neither can a page that is reloading.
  const hasStarted = () =>
    page
      .evaluate(
        `document.querySelector('link[rel=stylesheet]').sheet.cssRules.length > 0 &&
          document.querySelector('ion-menu-button') !== null`,
      )
      .catch(() => false);
  for (const file of ['**/main-*.js', '**/styles-*.css'])
    for (const fail of [lose, refuse]) {
      const handler = vi.fn(fail);
      await page.route(file, handler, { times: 1 });
      await page.reload({ waitUntil: 'commit' });
      await expect.poll(hasStarted).toBe(true);
      expect(handler).toHaveBeenCalled();
    }
});

/** Acts like a browser that blocks all cookies, which includes its storage. */
const blockCookies = (page: Page) =>
  page.addInitScript(`
    const deny = () => { throw new DOMException('Access is denied', 'SecurityError'); };
    for (const name of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, { get: deny, configurable: true });
    LockManager.prototype.request = async () => deny();`);

test.for([
  ['main-*.js', false],
  ['main-*.js', true],
  ['styles-*.css', false],
] as const)(
  'waits longer before each attempt if %s never loads, with cookies blocked: %s',
  async ([file, isBlocked], { page }) => {
    if (isBlocked) await blockCookies(page);
    const delays: number[] = [];
    await page.exposeFunction('report', (ms: number) => delays.push(ms));
    await page.addInitScript(
      'const wait = setTimeout; window.setTimeout = (run, ms) => (ms === name ? report(+ms) : wait(run, ms));',
    );
    await page.route(`**/${file}`, route => route.abort());
    for (const count of [1, 2, 3]) {
      await page.reload();
      await expect.poll(() => delays).toHaveLength(count);
      // Without its styles, the app still starts.
      if (file !== 'main-*.js') await page.locator('app-shop-categories').waitFor();
    }
    expect(delays).toEqual([3000, 6000, 12_000]);
  },
);

test('a customer can sign in although their browser blocks all cookies', async ({ backend, page }) => {
  await blockCookies(page);
  await page.reload();
  await page.getByRole('button', { name: 'Save' }).click();
  await signIn(page, backend, '1000000005');
});
