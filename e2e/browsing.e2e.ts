import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { demoUsers } from '#backend/demo/users';
import { enterCode, signIn, tap, submitPhoneNumber } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('a customer fills the cart from a product list, which keeps its scroll position', async ({
  page,
  backend,
}) => {
  const list = page.locator('app-shop:not(.ion-page-hidden)');
  const names = list.locator('app-product-card .name');
  const card = (name: string) => list.locator('app-product-card', { hasText: name });
  /** The vertical position of the last product, to check that scrolling is restored. */
  const lastProductY = async () => Math.round((await names.last().boundingBox())!.y);

  await signIn(page, backend, demoUsers.shopper.phoneNo.slice(3));
  await page.locator('ion-tab-button', { hasText: 'Categories' }).click();
  await page.locator('app-all-categories').getByRole('button', { name: 'Vegetables' }).click();
  await page.locator('app-shop-subcategories').getByRole('button', { name: 'For every day' }).click();

  // Add two pack sizes of one product and two units of another.
  await card('Tomatoes').getByRole('button', { name: '500 g' }).click();
  const packs = page.locator('app-pricelist-modal');
  await packs.getByRole('button', { name: 'Add to cart' }).first().click();
  await packs.getByRole('button', { name: 'One more' }).waitFor();
  await packs.getByRole('button', { name: 'Add to cart' }).click();
  await packs.getByRole('button', { name: 'Add to cart' }).waitFor({ state: 'detached' });
  await packs.getByRole('button', { name: 'close' }).click();
  await packs.waitFor({ state: 'detached' });
  await card('Carrots').getByRole('button', { name: 'Add to cart' }).click();
  await card('Carrots').getByRole('button', { name: 'One more' }).click();
  const footer = list.locator('app-cart-footer');
  await footer.getByText('₹162.00').waitFor();

  await tap(page, 'Sort');
  await page.getByRole('button', { name: 'Name - A to Z' }).click();
  await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
  await expect
    .poll(() => names.allInnerTexts())
    .toSatisfy((shown: string[]) => shown.length > 1 && shown.join() === shown.toSorted().join());

  await names.last().scrollIntoViewIfNeeded();
  await list.locator('ion-infinite-scroll').waitFor({ state: 'detached' }); // the last page has loaded
  const yBeforeLeaving = await lastProductY();
  await names.last().click();
  await page.locator('app-product-details').waitFor();
  await page.locator('app-product-details ion-back-button').click();
  await list.waitFor();
  await expect.poll(lastProductY).toBe(yBeforeLeaving); // after the animation
  await page.goBack(); // leads on to the page before the list, not to the product again
  await page.locator('app-shop-subcategories:not(.ion-page-hidden)').waitFor();
  await list.waitFor({ state: 'detached' });
  await page.goForward();
  await list.waitFor();

  await footer.getByRole('button').click();
  const lines = page.locator('app-user-cart app-cart-line');
  await lines.first().waitFor();
  expect(await lines.count()).toBe(3);
});

// The products would move under the finger, and a tap on "Add to cart" would open one of them.
test('a product list gets no shorter when its end has loaded', async ({ backend, newPage }) => {
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await page.getByText('Fruit', { exact: true }).first().click();
  await page.getByText('Everyday Fruit').click();
  const list = page.locator('app-shop');
  await list.getByRole('button', { name: 'Add to cart' }).first().waitFor();
  const readHeight = () =>
    page.evaluate<number>(
      `document.querySelector('app-shop ion-content').getScrollElement().then(({ scrollHeight }) => scrollHeight)`,
    );
  network.delayResponses(1000);
  const end = list.locator('ion-infinite-scroll');
  await end.scrollIntoViewIfNeeded();
  await list.getByText('Loading more products').waitFor();
  const height = await readHeight();
  await end.waitFor({ state: 'detached' });
  expect(await readHeight()).toBeGreaterThanOrEqual(height);
  network.close();
});

test('a guest who signs in to add a product gets it, and no text selection that slows the list', async ({
  page,
  backend,
}) => {
  await page.getByText('Fruit', { exact: true }).first().tap();
  await page.getByText('Everyday Fruit').tap();
  const card = page.locator('app-shop app-product-card', { hasText: 'Watermelon' });
  await card.getByRole('button', { name: 'Add to cart' }).tap();
  const phoneNo = demoUsers.shopperWithLongName.phoneNo.slice(3);
  await submitPhoneNumber(page.locator('app-home'), phoneNo);
  await enterCode(page, backend, phoneNo);
  await page.locator('app-home').waitFor({ state: 'detached' });

  await card.getByRole('button', { name: 'One more' }).tap();
  // A leftover caret can only be detected by the selectionchange event that clearing it fires.
  const hadSelection = await page.evaluate(`new Promise(resolve => {
    document.addEventListener('selectionchange', () => resolve(true));
    getSelection().empty();
    setTimeout(resolve, 200, false);
  })`);
  expect(hadSelection).toBe(false);
});
