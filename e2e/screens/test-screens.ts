import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { BackendProcess } from '#testing/backend-process';
import { storeAddress } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { findSeriousViolations } from '../support/accessibility.ts';
import { signIn } from '../support/actions.ts';
import { newDevice, test as base } from '../support/fixtures.ts';
import { findDefects } from './defects.ts';
import type { ScreenRoute } from './route-tables.ts';
import { findInvisibleStates } from './visible-states.ts';
import { language, Visitor } from './visitor.ts';

const PHONE = { width: 390, height: 844 };
const LAPTOP = { width: 1440, height: 900 };

/** Where to save a screenshot of every screen at both sizes. */
const screenshotDir = process.env['SCREENSHOT_DIR'];

export type UserName = keyof typeof demoUsers | 'guest';

interface Visit {
  as?: UserName;
  /** Leads to the screen. The default opens its URL. */
  steps?: (visitor: Visitor) => Promise<void>;
  /** The screen's purpose is to show that something is in progress. */
  showsSpinner?: true;
}

/** How to reach the screens that need more than their URL, by route path. */
export type Visits = Record<string, Visit | Visit['steps']>;

/** Adds `deviceOf`, which returns a page in which the user is signed in. The tests of a file share it. */
export const test = base.extend<{ backend: BackendProcess; deviceOf: (user: UserName) => Promise<Page> }>({
  // The complete demo shop, as `npm start` creates it.
  backend: [
    async ({}, use) => {
      const backend = await BackendProcess.open({}, 'backend/main.ts');
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
  deviceOf: [
    async ({ backend, browser }, use) => {
      const pages = new Map<UserName, Page>();
      await use(async user => {
        if (pages.has(user)) return pages.get(user)!;
        const device = await newDevice(browser, backend.url, 'en');
        await device.grantPermissions(['geolocation']);
        await device.setGeolocation({ latitude: storeAddress.lat, longitude: storeAddress.lng });
        const page = await device.newPage();
        await page.goto('/');
        if (user !== 'guest') await signIn(page, backend, demoUsers[user].phoneNo.slice(3));
        await page.evaluate(`localStorage.setItem('CapacitorStorage.appLang', '"${language}"')`);
        pages.set(user, page);
        return page;
      });
    },
    { scope: 'file' },
  ],
});

/** Defines a test for each route, which opens its screen with the demo data and checks it at two sizes. */
export function testScreens(routes: readonly ScreenRoute[], defaultUser: UserName, visits: Visits): void {
  test.for(routes)('$path opens without defects', async ({ path, url, selector }, { backend, deviceOf }) => {
    const entry = visits[path];
    const { as = defaultUser, steps, showsSpinner } = typeof entry === 'object' ? entry : { steps: entry };
    const page = await deviceOf(as);
    const visitor = new Visitor(page, backend);
    const errors = collectErrors(page, visitor);
    try {
      await page.setViewportSize(PHONE);
      await (steps ? steps(visitor) : visitor.open(url.slice(1)));
      const screen = page.locator(`${selector} > :visible`).last();
      await screen.waitFor();
      const defects = async () =>
        (await findDefects(page, selector)).filter(text => !(showsSpinner && text.includes('ion-spinner')));

      for (const size of [PHONE, LAPTOP]) {
        await page.setViewportSize(size);
        await expect.poll(defects, { timeout: 30_000 }).toEqual([]);
        if (size === PHONE) expect(await vi.waitUntil(() => findSeriousViolations(page), 60_000)).toEqual([]);
        // Checked again, because the first check can pass before the data has arrived.
        await expect.poll(defects, { timeout: 30_000 }).toEqual([]);
        if (screenshotDir) await saveScreenshot(page, `${screenshotDir}/${language}-${size.width}`, path);
      }
      const isPage = await page.locator(`ion-router-outlet > ${selector}`).isVisible();
      if (isPage && path !== 'shop-categories') expect(await page.title()).toMatch(/. · ./);
      await page.setViewportSize(PHONE);
      expect(await findInvisibleStates(page), 'in a contrast theme').toEqual([]);
      expect(await screen.isVisible(), 'the screen stays open').toBe(true);
      expect(errors, 'console errors').toEqual([]);
    } catch (error) {
      await saveScreenshot(page, 'e2e/failures', path);
      throw error;
    } finally {
      await visitor.finish();
    }
  });
}

function collectErrors(page: Page, visitor: Visitor): string[] {
  const errors: string[] = [];
  page.on('console', message => {
    const { url } = message.location();
    // The browser requests /favicon.ico only for the page that `Visitor` starts from.
    if (message.type() === 'error' && !url.endsWith('/favicon.ico'))
      errors.push(`${message.text()} (${url})`);
  });
  page.on('pageerror', error => errors.push(String(error)));
  visitor.afterVisit(async () => page.removeAllListeners('console').removeAllListeners('pageerror'));
  return errors;
}

const saveScreenshot = (page: Page, folder: string, path: string) =>
  page.screenshot({ path: `${folder}/${path.replaceAll(/\W+/g, '-')}.png`, scale: 'css' });
