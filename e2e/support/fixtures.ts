import { chromium, devices, type Browser, type BrowserContextOptions, type Page } from 'playwright-core';
import { test } from 'vitest';
import { BackendProcess } from '#testing/backend-process';

const aPhone: BrowserContextOptions = {
  ...devices['Pixel 7'],
  viewport: { width: 390, height: 844 },
  locale: 'en-IN',
  timezoneId: 'Asia/Kolkata',
};

interface PhoneSettings {
  /** Where it reaches the shop, if it has a way of its own. */
  address?: string;
  /** Null for a phone whose owner has yet to choose one. */
  language?: string | null;
}

interface Journey {
  shop: BackendProcess;
  browser: Browser;
  /** Another phone with the shop's app open on it; nobody is signed in. */
  anotherPhone: (its?: PhoneSettings) => Promise<Page>;
  phone: Page;
}

/** A test that does what people do: the whole shop runs for it, with the demo shop's people. */
export const journey = test.extend<Journey>({
  shop: [
    async ({}, use) => {
      const shop = await BackendProcess.open();
      await use(shop);
      await shop.close();
    },
    { scope: 'file' },
  ],
  browser: [
    async ({}, use) => {
      const browser = await chromium.launch({
        executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium',
      });
      await use(browser);
      await browser.close();
    },
    { scope: 'file' },
  ],
  anotherPhone: async ({ shop, browser, task }, use) => {
    const pages: Page[] = [];
    await use(async ({ address = shop.address, language = 'en' } = {}) => {
      const remembered = language
        ? [{ name: 'CapacitorStorage.appLang', value: JSON.stringify(language) }]
        : [];
      const storageState = { cookies: [], origins: [{ origin: address, localStorage: remembered }] };
      const context = await browser.newContext({ ...aPhone, baseURL: address, storageState });
      context.setDefaultTimeout(10_000);
      const page = await context.newPage();
      pages.push(page);
      await page.goto('/');
      return page;
    });
    for (const [index, page] of pages.entries()) {
      const name = `${task.name.replace(/\W+/g, '-')}-${index + 1}`;
      if (task.result?.state === 'fail') await page.screenshot({ path: `e2e/failures/${name}.png` });
      await page.context().close();
    }
  },
  phone: async ({ anotherPhone }, use) => use(await anotherPhone()),
});
