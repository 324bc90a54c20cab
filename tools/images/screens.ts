/** Regenerates the README's screenshot from the running app: node tools/images/screens.ts */
import { chromium, type Page } from 'playwright-core';
import sharp from 'sharp';
import { signIn, tap } from '../../e2e/support/actions.ts';
import { BackendProcess } from '../../testing/backend-process.ts';

const viewport = { width: 390, height: 844 };
const gap = 44;

const backend = await BackendProcess.open();
const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
const context = await browser.newContext({
  baseURL: backend.url,
  viewport,
  hasTouch: true,
  isMobile: true,
  reducedMotion: 'reduce', // or a banner may be caught mid-slide
});
const page = await context.newPage();
await page.goto('/');
await page.getByRole('radio', { name: 'English' }).waitFor();
await tap(page, 'Save');
await signIn(page, backend, '1000000005');
const home = page.locator('app-shop-categories');
await home.locator('app-product-card').first().waitFor();
const screens = [await takeScreenshot(page)];

await home.getByText('Fruit', { exact: true }).first().click();
await page.locator('app-shop-subcategories').getByRole('button', { name: 'Everyday fruit' }).click();
const row = (name: string) => page.locator('app-shop app-product-card').filter({ hasText: name });
for (const name of ['Apples, Royal Gala', 'Oranges, Nagpur'])
  await row(name).getByRole('button', { name: 'Add to cart' }).click();
screens.push(await takeScreenshot(page));

await row('Apples, Royal Gala').locator('.name').click();
await page
  .locator('app-product-details app-product-card, app-product-details app-feature-products')
  .first()
  .waitFor();
screens.push(await takeScreenshot(page));

await page.goto('/user-cart');
await tap(page, 'Checkout');
await page.locator('app-order-summary ion-footer .amount').waitFor();
screens.push(await takeScreenshot(page));
await browser.close();
await backend.close();

const corners = Buffer.from(
  `<svg><rect width="${viewport.width}" height="${viewport.height}" rx="28"/></svg>`,
);
const roundCorners = (screen: Buffer) =>
  sharp(screen)
    .composite([{ input: corners, blend: 'dest-in' }])
    .png()
    .toBuffer();
await sharp({
  create: {
    width: screens.length * (viewport.width + gap) + gap,
    height: viewport.height + 2 * gap,
    channels: 3,
    background: '#f7d9c8',
  },
})
  .composite(
    (await Promise.all(screens.map(roundCorners))).map((input, index) => ({
      input,
      top: gap,
      left: gap + index * (viewport.width + gap),
    })),
  )
  .webp({ quality: 85 })
  .toFile('docs/screens.webp');

/** Takes a screenshot after animations have finished. */
async function takeScreenshot(page: Page): Promise<Buffer> {
  await page.waitForTimeout(1000);
  return page.screenshot();
}
