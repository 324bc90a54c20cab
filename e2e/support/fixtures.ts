import { chromium, devices, type Browser, type BrowserContextOptions, type Page } from 'playwright-core';
import { expect, test as base } from 'vitest';
import { BackendProcess } from '#testing/backend-process';
import { accessibilityViolations, checkAccessibility } from './accessibility.ts';
import { delayClicksWhileOverlaysOpen } from './delay-clicks.ts';

const FAILURES_DIR = 'e2e/failures';
/** Recording a trace makes the tests a third slower. */
const isTraced = !!process.env['TRACE'];

/** Generous, because a page can take many seconds to render on a busy machine. */
const ACTION_TIMEOUT_MS = 30_000;

const DEVICES = {
  phone: { ...devices['Pixel 7'], viewport: { width: 390, height: 844 } },
  laptop: { viewport: { width: 1440, height: 900 } },
} satisfies Record<string, BrowserContextOptions>;
const LOCALE = { locale: 'en-IN', timezoneId: 'Asia/Kolkata' };

interface PageOptions {
  /** Defaults to the backend's URL. Pass a proxy's URL to simulate network faults. */
  baseURL?: string;
  /** The stored app language. Null simulates a first start, where none has been selected. */
  language?: string | null;
  device?: keyof typeof DEVICES;
}

interface Fixtures {
  /** The real backend with demo data, shared by the tests of one file. */
  backend: BackendProcess;
  browser: Browser;
  /** Opens the app as a guest in a new browser context, like a separate device. */
  newPage: (options?: PageOptions) => Promise<Page>;
  /** The app, opened as a guest with the default options. */
  page: Page;
}

/** Creates a browser context that acts like a separate device. */
export async function newDevice(
  browser: Browser,
  baseURL: string,
  language: string | null,
  device: keyof typeof DEVICES = 'phone',
) {
  const localStorage = language
    ? [{ name: 'CapacitorStorage.appLang', value: JSON.stringify(language) }]
    : [];
  const storageState = { cookies: [], origins: [{ origin: baseURL, localStorage }] };
  const context = await browser.newContext({ ...DEVICES[device], ...LOCALE, baseURL, storageState });
  context.setDefaultTimeout(ACTION_TIMEOUT_MS);
  await delayClicksWhileOverlaysOpen(context);
  return context;
}

/**
 * An end-to-end test. On failure, a screenshot of each page is saved to e2e/failures, and a trace if TRACE is set.
 * It also fails if axe-core finds a serious violation on a screen where it calls `tap`, or on its last screen.
 */
export const test = base.extend<Fixtures>({
  backend: [
    async ({}, use) => {
      const backend = await BackendProcess.open();
      await use(backend);
      await backend.close();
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
  newPage: async ({ backend, browser, task }, use) => {
    const pages: Page[] = [];
    await use(async ({ baseURL = backend.url, language = 'en', device } = {}) => {
      const context = await newDevice(browser, baseURL, language, device);
      if (isTraced) await context.tracing.start({ snapshots: true });
      const page = await context.newPage();
      pages.push(page);
      await page.goto('/');
      return page;
    });
    for (const [index, page] of pages.entries()) {
      if (task.result?.state === 'fail') {
        const file = `${FAILURES_DIR}/${task.name.replace(/\W+/g, '-')}-${index + 1}`;
        if (isTraced) await page.context().tracing.stop({ path: `${file}.zip` });
        await page.screenshot({ path: `${file}.png` });
      } else if (!page.isClosed()) await checkAccessibility(page);
      // A route that still answers a preloaded script would fail once the context is closed.
      if (!page.isClosed()) await page.unrouteAll({ behavior: 'ignoreErrors' });
      await page.context().close();
    }
    expect(pages.flatMap(accessibilityViolations), 'accessibility violations').toEqual([]);
  },
  page: async ({ newPage }, use) => use(await newPage()),
});

/** An end-to-end test of a shop without demo data. */
export const emptyShopTest = test.extend<{ backend: BackendProcess }>({
  backend: [
    async ({}, use) => {
      const backend = await BackendProcess.open({ DEMO_SHOP: 'no' });
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
});

/** A test that needs the demo orders. The cached database has none, so the shop starts as a new installation does. */
export const demoOrdersTest = test.extend<{ backend: BackendProcess }>({
  backend: [
    async ({}, use) => {
      const backend = await BackendProcess.open({}, 'backend/main.ts');
      await backend.put('popups/launch', { active: false });
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
});

/** A shop in which tests can let a night pass. */
export const movableClockTest = test.extend<{ backend: BackendProcess }>({
  backend: [
    async ({}, use) => {
      const backend = await BackendProcess.open({}, 'testing/run-movable-clock.ts');
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
});
