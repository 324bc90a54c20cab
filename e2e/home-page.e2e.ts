import { expect } from 'vitest';
import { tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('shows the home page snapshot before the app has loaded and replays a tap on it', async ({ page }) => {
  await page.getByText('Best sellers').first().waitFor();
  await expect.poll(() => page.evaluate(`'startupSnapshot' in localStorage`)).toBe(true);

  let releaseAppBundle = () => {};
  const appBundleReleased = new Promise<void>(resolve => (releaseAppBundle = resolve));
  await page.route(/\/main-.*\.js/, async route => {
    await appBundleReleased;
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  const snapshot = page.locator('#splash .snapshot');
  await snapshot.getByText('Best sellers').waitFor();
  const menu = await snapshot.locator('svg, img').first().boundingBox();
  await page.touchscreen.tap(menu!.x + 5, menu!.y + 5);
  releaseAppBundle();
  await page.locator('ion-menu.show-menu').waitFor();
  await tap(page, 'login / signup');
});
