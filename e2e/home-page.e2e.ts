import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

/** Waits until the home page has been saved, and opens it again. The app loads only when `loadApp` is called. */
async function openSnapshot(page: Page): Promise<{ snapshot: Locator; loadApp: () => void }> {
  await page.getByText('Best sellers').first().waitFor();
  await expect.poll(() => page.evaluate(`'startupSnapshot' in localStorage`)).toBe(true);
  let loadApp = () => {};
  const appBundleReleased = new Promise<void>(resolve => (loadApp = resolve));
  await page.route(/\/main-.*\.js/, async route => {
    await appBundleReleased;
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  const snapshot = page.locator('#splash .snapshot');
  await snapshot.getByText('Best sellers').waitFor();
  return { snapshot, loadApp };
}

test('shows the home page snapshot before the app has loaded and replays a tap on it', async ({ page }) => {
  const { snapshot, loadApp } = await openSnapshot(page);
  const menu = await snapshot.locator('svg, img').first().boundingBox();
  await page.touchscreen.tap(menu!.x + 5, menu!.y + 5);
  loadApp();
  await page.locator('ion-menu.show-menu').waitFor();
  await tap(page, 'login / signup');
});

test('looks the same when the app replaces the snapshot', async ({ page }) => {
  // Part of the toolbar, between the logo and the search button.
  const screenshotToolbar = () => page.screenshot({ clip: { x: 180, y: 40, width: 20, height: 20 } });
  await page.getByText('Best sellers').first().waitFor();
  const toolbar = await screenshotToolbar();
  await page.addInitScript(`
    const isVisible = image => {
      const { top, left, width } = image.getBoundingClientRect();
      return width > 0 && top < innerHeight && left >= 0 && left < innerWidth;
    };
    const observer = new MutationObserver(() => {
      if (!document.querySelector('app-product-card') || document.getElementById('splash')) return;
      observer.disconnect();
      globalThis.firstImages = [...document.querySelectorAll('app-widgets img')].filter(isVisible).map(({ src }) => src);
    });
    observer.observe(document, { childList: true, subtree: true });
  `);

  const { snapshot, loadApp } = await openSnapshot(page);
  expect(await screenshotToolbar()).toEqual(toolbar);
  await expect
    .poll(() =>
      page.evaluate(`[...document.querySelectorAll('.snapshot img')].every(image => image.complete)`),
    )
    .toBe(true);
  loadApp();
  await snapshot.waitFor({ state: 'detached' });
  const images = await page.evaluate<string[]>('firstImages');
  expect(images.length).toBeGreaterThan(5);
  expect(images.filter(url => /^data:|preloader/.test(url))).toEqual([]);
});

test('shows the pictures of the last visit without waiting for the network', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await expect.poll(() => page.evaluate(`'startupSnapshot' in localStorage`)).toBe(true);
  network.delayResponses(2000);
  await page.goto('/');
  const loadTimes = await page.evaluate<number[]>(`
    performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.webp')).map(({ duration }) => duration)
  `);
  expect(loadTimes.length).toBeGreaterThan(5);
  expect(Math.max(...loadTimes)).toBeLessThan(1000);
  network.close();
});
