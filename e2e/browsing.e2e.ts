import { expect } from 'vitest';
import { demoUsers } from '#backend/demo/users';
import { enterCode, signIn, tap, typeNumber } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey(
  'a shopper fills the cart from the shelves, and comes back to where she was',
  async ({ phone, shop }) => {
    const list = phone.locator('app-shop:not(.ion-page-hidden)');
    const names = list.locator('app-product-card .name');
    const card = (name: string) => list.locator('app-product-card', { hasText: name });
    /** Of the last product on the screen: where it was, there it is again. */
    const place = async () => Math.round((await names.last().boundingBox())!.y);

    await signIn(phone, shop, demoUsers.shopper.phoneNo.slice(3));
    await phone.locator('ion-tab-button', { hasText: 'Categories' }).click();
    await phone.locator('app-all-categories').getByRole('button', { name: 'Vegetables' }).click();
    await phone.locator('app-shop-subcategories').getByRole('button', { name: 'For every day' }).click();

    // Two packs of one thing, and two pieces of another.
    await card('Tomatoes').getByRole('button', { name: '500 g' }).click();
    const packs = phone.locator('app-pricelist-modal');
    await packs.getByRole('button', { name: 'Add Item' }).first().click();
    await packs.getByRole('button', { name: 'Add Item' }).click();
    await packs.getByRole('button', { name: 'Add Item' }).waitFor({ state: 'detached' });
    await packs.getByRole('button', { name: 'close' }).click();
    await packs.waitFor({ state: 'detached' });
    await card('Carrots').getByRole('button', { name: 'Add Item' }).click();
    await card('Carrots').getByRole('button', { name: 'One more' }).click();
    const footer = list.locator('app-cart-footer');
    await footer.getByText('₹162.00').waitFor();

    await tap(phone, 'Sort');
    await phone.getByRole('button', { name: 'Name - A to Z' }).click();
    await phone.locator('ion-action-sheet').waitFor({ state: 'detached' });
    await names.first().waitFor();
    const sorted = await names.allInnerTexts();
    expect(sorted).toEqual([...sorted].sort());

    await names.last().scrollIntoViewIfNeeded();
    await list.locator('ion-infinite-scroll').waitFor({ state: 'detached' }); // there is no more
    const left = await place();
    await names.last().click();
    await phone.locator('app-product-details').waitFor();
    await phone.locator('app-product-details ion-back-button').click();
    await list.waitFor();
    expect(await place()).toBe(left);

    await footer.getByRole('button').click();
    const lines = phone.locator('app-user-cart app-cart-line');
    await lines.first().waitFor();
    expect(await lines.count()).toBe(3);
  },
);

journey('signing in over a list leaves no caret behind that would slow it', async ({ phone, shop }) => {
  await phone.getByText('Fruit', { exact: true }).first().tap();
  await phone.getByText('Everyday Fruit').tap();
  const card = phone.locator('app-shop app-product-card', { hasText: 'Watermelon' });
  await card.getByRole('button', { name: 'Add Item' }).tap();
  const phoneNo = demoUsers.shopperWithLongName.phoneNo.slice(3);
  await typeNumber(phone.locator('app-home'), phoneNo);
  await enterCode(phone, shop, phoneNo);
  await phone.locator('app-home').waitFor({ state: 'detached' });

  await card.getByRole('button', { name: 'Add Item' }).tap();
  await card.getByRole('button', { name: 'One more' }).waitFor();
  // Such a caret shows only in that taking it away is a change.
  const wasThere = await phone.evaluate(`new Promise(tell => {
    document.addEventListener('selectionchange', () => tell(true));
    getSelection().empty();
    setTimeout(tell, 200, false);
  })`);
  expect(wasThere).toBe(false);
});
