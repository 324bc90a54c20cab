import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import { newUser } from '#domain/user/new-user';
import type { BackendProcess } from '#testing/backend-process';
import { openRealShop, type RealShop } from '#testing/real-shop';
import de from '../src/assets/i18n/de.json' with { type: 'json' };
import en from '../src/assets/i18n/en.json' with { type: 'json' };
import { navigate, openMenu, tap } from './support/actions.ts';
import { test as baseTest } from './support/fixtures.ts';
import { fill, goBack, openSettings, openTab, pickPhoto } from './support/staff-actions.ts';

const test = baseTest.extend<{ shop: RealShop; backend: BackendProcess }>({
  shop: [
    async ({}, use) => {
      const shop = await openRealShop();
      await use(shop);
      await shop.close();
    },
    { scope: 'file' },
  ],
  backend: [async ({ shop }, use) => use(shop.backend), { scope: 'file' }],
});

const texts = (labels: object) => Object.values(labels).flatMap(section => Object.values(section as object));
const germanTexts = new Set(texts(de));
const englishTexts = new Set(texts(en).filter(text => !germanTexts.has(text)));

/** Checks that the screen shows no English label and no failure. */
async function checkTexts(page: Page): Promise<void> {
  const lines = (await page.locator('body').innerText()).split('\n');
  expect(lines.filter(line => englishTexts.has(line) || line === de.SHARED.some_issue_msg)).toEqual([]);
}

/** Taps a button, and checks the screen that it leaves. */
async function press(page: Page, name: string): Promise<void> {
  await checkTexts(page);
  await tap(page, name);
}

/** Opens an entry of the menu, which staff keep open on a laptop. */
const choose = (page: Page, entry: string) =>
  navigate(page, () => page.locator('ion-menu').getByText(entry, { exact: true }).click());

async function signUp(page: Page, shop: RealShop, phoneNo: string, name: string): Promise<void> {
  await openMenu(page);
  await press(page, de.SIDEMENU.login_signup);
  await page.getByLabel(de.HOME.phone_number).fill(phoneNo);
  await press(page, de.HOME.submit);
  const code = page.getByLabel(de.HOME.please_enter_otp_sent_to.replace('{{phone}}', phoneNo));
  await code.waitFor();
  await code.fill(shop.lastCode(`+49${phoneNo}`));
  await press(page, de.HOME.submit);
  await page.getByLabel(de.HOME.full_name).fill(name);
  await press(page, de.HOME.save);
  await page.locator('app-home').waitFor({ state: 'detached' });
}

async function save(page: Page, result: string): Promise<void> {
  await press(page, de.SHARED.save);
  await page.getByText(result).first().waitFor();
  await goBack(page);
}

async function enterSettings(page: Page): Promise<void> {
  await choose(page, de.SIDEMENU.settings);
  await openSettings(page, de.SIDEMENU.shop);
  await fill(page, {
    [de.ADMIN_SETTINGS.store_name]: 'Eisen Huber',
    [de.ADMIN_SETTINGS.phone_number]: '8912345678',
    [de.ADMIN_SETTINGS.store_address]: 'Sendlinger Straße 8',
    [de.ADMIN_SETTINGS.city]: 'München',
    [de.ADMIN_SETTINGS.welcome_message]: 'Grüß Gott!',
    [de.ADMIN_SETTINGS.message_for_comment]: 'Noch ein Wunsch?',
  });
  await save(page, de.ADMIN_SETTINGS.data_saved_successfully);
  await openSettings(page, de.ADMIN_PAYMENT_SETTINGS.header_text);
  await page
    .getByRole('switch', { name: de.ADMIN_PAYMENT_SETTINGS.cash_on_delivery, checked: true })
    .waitFor();
  await checkTexts(page);
  await goBack(page);
  await openSettings(page, de.DELIVERY_SETTINGS.header_text);
  await fill(page, { [de.DELIVERY_SETTINGS.default_delivery_amount]: '4.9' });
  await save(page, de.DELIVERY_SETTINGS.delivery_data_saved_successfully);
}

async function addFirstProduct(page: Page): Promise<void> {
  await choose(page, de.SIDEMENU.categories);
  await navigate(page, () => press(page, de.SHARED.add_new));
  await fill(page, { [de.CATEGORIES.category_name]: 'Schrauben' });
  await navigate(page, () => press(page, de.SHARED.save));

  await choose(page, de.SIDEMENU.products);
  await navigate(page, () => press(page, de.SHARED.add_new));
  await fill(page, {
    [de.NEW_PRODUCT.product_name]: 'Holzschrauben',
    [de.NEW_PRODUCT.product_description]: 'Verzinkt, 4 × 40 mm',
    [de.NEW_PRODUCT.price_mrp]: '9.95',
  });
  await openTab(page, de.NEW_PRODUCT.categories_and_brands);
  await page.getByRole('checkbox', { name: 'Schrauben', exact: true }).check();
  await openTab(page, de.NEW_PRODUCT.images);
  await pickPhoto(page, de.NEW_PRODUCT.add_images);
  await page.locator('app-gallery-field img').waitFor();
  await navigate(page, () => press(page, de.SHARED.save));
}

async function order(page: Page): Promise<void> {
  await navigate(page, () => page.getByText('Holzschrauben').first().click());
  await press(page, de.PRODUCT_DETAILS.add_to_cart);
  await navigate(page, () => press(page, de.PRODUCT_DETAILS.go_to_cart_alert_btn));
  await navigate(page, () => press(page, de.USER_CART.checkout));
  await fill(page, {
    [de.NEW_ADDRESS.name]: 'Jana Vogt',
    [de.NEW_ADDRESS.complete_address]: 'Marienplatz 1',
    [de.NEW_ADDRESS.city]: 'München',
    [de.NEW_ADDRESS.state_area_code]: '80331',
  });
  await navigate(page, () => press(page, de.NEW_ADDRESS.deliver_here));
  await page.locator('app-order-summary ion-footer').getByText('14,85 €').waitFor();
  await press(page, de.ORDER_SUMMARY.place_order);
  await press(page, de.SHARED.ok);
}

async function payInCash(page: Page): Promise<void> {
  await page.locator('ion-tab-button', { hasText: de.TABS.orders }).click();
  await navigate(page, () => press(page, de.USER_ORDER_HISTORY.view_order));
  await navigate(page, () => press(page, de.USER_ORDER_DETAILS.do_payment));
  await page.locator('app-payment-form ion-item', { hasText: de.SHARED.cash_on_delivery }).click();
  await press(page, de.SHARED.yes);
  await press(page, de.SHARED.ok);
}

test('an owner opens a shop in Germany, and its first customer orders and pays in cash', async ({
  shop,
  newPage,
}) => {
  const owner = await newPage({ language: null, device: 'laptop' });
  expect(await owner.title()).toBe('Eisen Huber');
  await signUp(owner, shop, '15112345678', 'Sepp Huber');
  const [ownerId] = Object.keys(await shop.backend.list('users'));
  await shop.backend.change(`users/${ownerId}`, { role: 'admin' });
  await owner.reload();
  await owner.locator('app-terms-conditions').waitFor();
  expect(await owner.locator('ion-menu').isVisible()).toBe(false);
  await tap(owner, de.TERMS_CONDITIONS.i_accept); // the terms themselves are always in English
  await enterSettings(owner);
  await addFirstProduct(owner);

  const customer = await newPage({ language: null });
  await signUp(customer, shop, '1711234567', 'Jana Vogt');
  await order(customer);

  const proceed = async (step: string) => {
    await navigate(owner, () => press(owner, de.ADMIN_ORDERS.view_order));
    await press(owner, step);
    await navigate(owner, () => press(owner, de.SHARED.ok));
  };
  await choose(owner, de.SIDEMENU.orders);
  await proceed(de.ORDER_DETAILS.confirm);
  await payInCash(customer);
  await proceed(de.SHARED.dispatched);
  await proceed(de.SHARED.delivered);
  expect(Object.values(await shop.backend.list<Order>('orders'))).toMatchObject([
    { status: 'Delivered', totalAmountToPaid: 14.85, payment: { mode: 'cash', completed: true } },
  ]);
});

test('a customer who registered with Google in the phone app gets in with the phone number in a browser', async ({
  shop,
  newPage,
}) => {
  const user = { name: 'Ali Demir', email: '', phoneNo: '+491727654321', loginMode: 'google' } as const;
  await shop.backend.put('accounts/from-google', { displayName: user.name, email: '' });
  await shop.backend.put('users/from-google', newUser(user, new Date()));
  const page = await newPage({ language: null });
  await signUp(page, shop, '1727654321', user.name);
  expect(page.context().pages()).toHaveLength(1);
});
