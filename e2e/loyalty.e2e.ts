import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers } from '#backend/demo/users';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { goTo, navigate, payWith, signIn, signUp, tap } from './support/actions.ts';
import { connectAs, connectAsAdmin } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';
import { chooseAction, confirm, fill, openModal, openTab, row } from './support/staff-actions.ts';

const { administrator, shopper } = demoUsers;
const APPLES = 'Granny Smith';

const readUser = async (backend: BackendProcess, uid: string) => (await backend.list<User>('users'))[uid]!;
const summary = (page: Page) => page.locator('app-order-summary:visible');
const total = (page: Page) => summary(page).locator('ion-footer b');
const card = (page: Page, name: string) => page.locator('app-product-card:visible', { hasText: name });

/** Signs in the demo customer with an empty cart and no membership. */
async function signInShopper(page: Page, backend: BackendProcess): Promise<void> {
  const { membership: _, ...user } = await readUser(backend, shopper.uid);
  await backend.put(`users/${shopper.uid}`, user);
  const cart = `users/${shopper.uid}/cart`;
  for (const id of Object.keys(await backend.list(cart))) await backend.delete(`${cart}/${id}`);
  await signIn(page, backend, shopper.phoneNo.slice(3));
}

async function openFruit(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByText('Fruit', { exact: true }).first().click();
  await page.getByText('Everyday Fruit').click();
}

async function addToCart(page: Page, name: string): Promise<void> {
  await card(page, name)
    .getByText(/^\s*Add/)
    .click();
  await card(page, name).locator('app-quantity-stepper').waitFor();
}

async function checkOut(page: Page): Promise<void> {
  await page.goto('/user-cart');
  await tap(page, 'Checkout');
  await total(page).waitFor();
}

test('a coupon limited to one product is created, used and deleted', async ({ newPage, backend }) => {
  const admin = await newPage();
  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await admin.goto('/coupon-codes');
  await navigate(admin, () => tap(admin, 'Add new'));
  await fill(admin, {
    'Code name': 'welcome 50',
    'Total uses': '10',
    'Minimum order amount': '1',
    'Maximum discount': '500',
  });
  await admin.getByLabel('Discount', { exact: true }).fill('25');
  await admin.getByLabel('Valid until').fill('2099-12-31');
  await tap(admin, 'Save');
  await admin.locator('app-save-bar').getByText('WELCOME50 already exists!').waitFor();
  await fill(admin, { 'Code name': 'apple 25' });
  await navigate(admin, () => tap(admin, 'Save'));

  await navigate(admin, () => row(admin, 'APPLE25').getByText('0/10').click());
  await openTab(admin, 'Products');
  await admin.getByRole('radio', { name: /^only selected/i }).click();
  await openModal(admin, 'Add new');
  const picker = admin.locator('app-coupon-code-modal');
  for (const name of [APPLES, 'Pineapple']) {
    await picker.getByRole('searchbox').fill(name);
    const found = picker.locator('app-resource-row', { hasText: name }).first();
    await found.locator('ion-button').click();
    await found.getByText('added').waitFor();
  }
  await tap(admin, 'Done');
  await picker.waitFor({ state: 'detached' });
  await tap(admin, 'Delete: Pineapple');
  await admin.getByText('Product removed successfully!').waitFor();

  const page = await newPage();
  await signInShopper(page, backend);
  await openFruit(page);
  await addToCart(page, APPLES);
  await addToCart(page, 'Oranges');
  await expect.poll(async () => Object.keys(await backend.list(`users/${shopper.uid}/cart`))).toHaveLength(2);
  await checkOut(page);
  await summary(page).getByText('Apply coupon').click();
  const offered = page.locator('app-apply-coupons ion-card');
  await offered.filter({ hasText: 'APPLE25' }).getByText('Apply', { exact: true }).click();
  await summary(page).getByText('APPLE25 applied').waitFor();
  await tap(page, 'Place Order');
  await payWith(page, 'Cash on delivery');
  await page.getByText('Order has been placed successfully!').waitFor();
  const order = Object.values(await backend.list<Order>('orders')).find(
    ({ couponName }) => couponName === 'APPLE25',
  )!;
  const [apples, oranges] = order.products;
  expect([order.couponDiscount, oranges!.couponDiscount]).toEqual([apples!.price / 4, 0]);

  await navigate(admin, () => tap(admin, 'Back'));
  await row(admin, 'APPLE25').getByText('1/10').waitFor();
  await chooseAction(admin, 'APPLE25', 'Delete');
  await confirm(admin, 'Delete');
  await row(admin, 'APPLE25').waitFor({ state: 'detached' });
  await openFruit(page);
  await addToCart(page, APPLES);
  await page.getByText('Go to cart').click();
  await tap(page, 'Checkout');
  await summary(page).getByText('Apply coupon').click();
  await offered.first().waitFor();
  expect(await offered.filter({ hasText: 'APPLE25' }).count()).toBe(0);
});

test('a membership gives its benefits from its payment to its end', async ({ newPage, backend }) => {
  const page = await newPage();
  await signInShopper(page, backend);
  await goTo(page, 'My Membership');
  await tap(page, 'Buy 1 Month plan');
  await tap(page, 'Change plan');
  await page.getByRole('radio', { name: '12 Months' }).check();
  await tap(page, 'Buy 12 Months plan');
  await tap(page, 'Go to cart');
  await page.locator('app-cart-line', { hasText: '12 Months' }).waitFor();
  expect(await page.locator('app-cart-line').count()).toBe(1);

  const admin = await newPage();
  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await goTo(admin, 'Membership');
  await tap(admin, 'Remove 3');
  await fill(admin, { 'Discount on total bill': '10', 'Free delivery on orders above': '100' });
  await tap(admin, 'Save');
  await admin.getByText('The membership settings have been saved.').waitFor();
  await page.reload();
  await page.locator('app-cart-line').getByText('Not available').waitFor();

  await page.goto('/membership');
  await page.getByRole('radio', { name: '6 Months' }).check();
  await tap(page, 'Buy 6 Months plan');
  await tap(page, 'Go to cart');
  await tap(page, 'Checkout');
  await total(page).getByText('₹399.00').waitFor();
  await tap(page, 'Place Order');
  const [gateway] = await Promise.all([page.waitForEvent('popup'), payWith(page, 'Net banking')]);
  // A plain click would wait for the tab, which closes itself.
  await gateway.getByRole('button', { name: 'Pay', exact: true }).dispatchEvent('click');
  await page.getByText('Order has been placed successfully!').waitFor();
  await page.goto('/membership');
  await page.getByText('6 Months plan').waitFor();
  await page.getByText(/Total days left: 18\d/).waitFor();

  // The apples cost ₹120, and delivery ₹40.
  await openFruit(page);
  await addToCart(page, APPLES);
  await page.getByText('Go to cart').click();
  await tap(page, 'Checkout');
  await total(page).getByText('₹108.00').waitFor();

  const user = await readUser(backend, shopper.uid);
  const planConfig = { ...user.membership!.planConfig, validTill: '2020-01-01T00:00:00Z' };
  await backend.put(`users/${shopper.uid}`, { ...user, membership: { isMember: true, planConfig } });
  await total(page).getByText('₹160.00').waitFor();
});

test('a referral pays the friend at sign-up and the referrer at the first delivery', async ({
  newPage,
  backend,
}) => {
  const admin = await newPage();
  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await admin.goto('/referral-settings');
  await fill(admin, { 'Cashback for the referrer': '60', 'Cashback for friends': '0' });
  await tap(admin, 'Save');
  await admin.locator('app-save-bar').getByText('Please enter a cashback amount').waitFor();
  await fill(admin, { 'Cashback for friends': '35' });
  await tap(admin, 'Save');
  await admin.getByText('The referral settings have been saved.').waitFor();

  const page = await newPage();
  await signInShopper(page, backend);
  await goTo(page, 'Refer and Earn');
  await page.getByText(/Your friend gets ₹35.00 .* You get ₹60.00/).waitFor();
  await tap(page, 'Share');
  const link = await page.locator('app-user-referral .link b').innerText();
  const cashbackOf = async (uid: string) => (await readUser(backend, uid)).wallet!.cashback;
  const before = await cashbackOf(shopper.uid);

  const friendPage = await newPage();
  await friendPage.goto(link);
  await friendPage.getByRole('button', { name: 'menu' }).waitFor();
  await friendPage.reload(); // the invitation still counts
  await signUp(friendPage, backend, '9876543210', 'Lakshmi Iyer');
  const [uid, { phoneNo }] = Object.entries(await backend.list<User>('users')).find(
    ([, user]) => user.name === 'Lakshmi Iyer',
  )!;
  expect([await cashbackOf(uid), await cashbackOf(shopper.uid)]).toEqual([35, before]);

  const friend = new TestShopper(await connectAs(backend, { ...shopper, phoneNo }), uid);
  const staff = new TestShopper(await connectAsAdmin(backend), administrator.uid);
  await backend.put('payment/info', {
    ...(await backend.list<object>('payment'))['info'],
    autoConfirmOrder: false,
  });
  await backend.put('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '0' });
  await backend.put('features/multiRegion', { active: false });
  for (const quantity of [3, 4]) {
    const { orderId } = await friend.place(
      await friend.order({ items: [['pineapple-vazhakulam', quantity]] }),
    );
    for (const status of ['Confirmed', 'Dispatched', 'Delivered'])
      expect(await staff.call('orders-changeStatus', { orderId, status })).toEqual({
        success: true,
        status,
      });
    // Only a purchase that is paid counts.
    await staff.call('payments-updatePaymentComplete', { orderId });
    expect([await cashbackOf(uid), await cashbackOf(shopper.uid)]).toEqual([35, before + 60]);
  }
  for (const { client } of [friend, staff]) client.socket.close();
});

test('a product is bought from the wishlist and removed from it', async ({ page, backend }) => {
  const wishlist = `users/${shopper.uid}/wishlist`;
  for (const id of Object.keys(await backend.list(wishlist))) await backend.delete(`${wishlist}/${id}`);
  await backend.put(`${wishlist}/deleted`, { productId: 'no-longer-sold' });
  await signInShopper(page, backend);
  await openFruit(page);
  await card(page, APPLES).getByRole('button', { name: 'My wishlist' }).click();
  await expect.poll(async () => Object.keys(await backend.list(wishlist))).toHaveLength(2);
  await page.goto('/');
  await goTo(page, 'My Wishlist');
  await addToCart(page, APPLES);
  await page.locator('app-user-wishlist app-cart-footer').getByText('₹120.00').waitFor();
  await card(page, APPLES).getByRole('button', { name: 'Delete' }).click();
  await page.getByText('Your wishlist is empty').waitFor();
});
