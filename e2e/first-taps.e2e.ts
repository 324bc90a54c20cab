import type { Locator, Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import type { Order } from '#domain/order/order';
import { BackendProcess } from '#testing/backend-process';
import { FlakyProxy } from '#testing/flaky-proxy';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { enterCode, signIn } from './support/actions.ts';
import { demoOrdersTest } from './support/fixtures.ts';

/*
 * The first taps after a start have the same result on a slow line as on a fast one. Every control is tapped as soon as that
 * is possible, whether or not the screen has loaded what the tap depends on.
 */

const LATENCY_MS = 600;

/** Two shops with the same data, so that the results can be compared. */
const test = demoOrdersTest.extend<{ otherBackend: BackendProcess }>({
  otherBackend: [
    async ({}, use) => {
      const backend = await BackendProcess.open({}, 'backend/main.ts');
      await backend.put('popups/launch', { active: false });
      await use(backend);
      await backend.close();
    },
    { scope: 'file' },
  ],
});

interface Line {
  page: Page;
  backend: BackendProcess;
  /** Taps the last visible control with this name. */
  tap: (name: string | RegExp, within?: Locator) => Promise<void>;
  /** Taps a button of the open dialog. */
  answer: (name: string) => Promise<void>;
}

interface FirstTaps {
  who: string;
  /** Undefined for a guest. */
  user?: DemoUser;
  tapTen: (line: Line) => Promise<void>;
  /** What the taps have changed in the shop. */
  readStored: (backend: BackendProcess) => Promise<unknown>;
}

const phoneNoOf = ({ phoneNo }: DemoUser) => phoneNo.slice(3);
const cardOf = (page: Page, name: string) =>
  page.locator('app-product-card:visible').filter({ hasText: name }).first();
const orderOf = (page: Page, orderId: number) =>
  page
    .locator(':is(app-order-card, app-delivery-order):visible')
    .filter({ has: page.getByText(`ORD${orderId}`, { exact: true }) });

const readOrder = async (backend: BackendProcess, number: number) => {
  const order = (await backend.list<Order>('orders'))[`demo-order-${number}`]!;
  const { status, deliveryStatus, totalAmountToPaid, payment, products } = order;
  const vendorStatuses = products.map(({ vendorStatus }) => vendorStatus?.status);
  return { status, deliveryStatus, totalAmountToPaid, isPaid: payment.completed, vendorStatuses };
};

async function readPurchases(backend: BackendProcess, { uid }: DemoUser) {
  const orders = Object.entries(await backend.list<Order>('orders'));
  const cart = await backend.list<CartItem>(`users/${uid}/cart`);
  return {
    orders: orders
      .filter(([id, { userId }]) => userId === uid && !id.startsWith('demo-'))
      .map(([, { totalAmountToPaid, products, status }]) => ({
        ...{ status, totalAmountToPaid },
        products: products.map(({ name, quantity }) => `${quantity} ${name}`),
      })),
    cart: Object.values(cart).map(({ name, quantity }) => `${quantity} ${name}`),
    wishlist: Object.keys(await backend.list(`users/${uid}/wishlist`)),
  };
}

/** Orders what is in the cart, and pays with cash. */
async function orderCart({ page, tap, answer }: Line): Promise<void> {
  await tap('Go to cart');
  await tap('Checkout');
  await tap('Place Order');
  await page.getByText('Cash on delivery').click();
  await answer('Yes');
  await answer('OK');
}

const firstTaps: readonly FirstTaps[] = [
  {
    who: 'a guest who signs in to buy',
    async tapTen(line) {
      const { page, backend, tap } = line;
      await page.getByText('Fruit', { exact: true }).first().click();
      await page.getByText('Everyday Fruit').click();
      await tap('Add to cart', cardOf(page, 'Apples, Royal Gala'));
      await page.getByLabel('phone number').fill(phoneNoOf(demoUsers.shopperWithLongName));
      await tap('Submit');
      await enterCode(page, backend, phoneNoOf(demoUsers.shopperWithLongName));
      await tap('One more', cardOf(page, 'Apples, Royal Gala'));
      await orderCart(line);
    },
    readStored: backend => readPurchases(backend, demoUsers.shopperWithLongName),
  },
  {
    who: 'a shopper',
    user: demoUsers.shopper,
    async tapTen(line) {
      const { page, tap } = line;
      await tap('Add to cart', cardOf(page, 'Farm milk'));
      await tap('One more', cardOf(page, 'Farm milk'));
      await tap('My Wishlist', cardOf(page, 'Pineapple'));
      await tap('Add to cart', cardOf(page, 'Bananas'));
      await tap('Add to cart', page.locator('ion-modal'));
      await orderCart(line);
    },
    readStored: backend => readPurchases(backend, demoUsers.shopper),
  },
  {
    who: 'a vendor',
    user: demoUsers.vendor,
    async tapTen({ page, tap, answer }) {
      await page.getByRole('tab', { name: 'Orders' }).click();
      await tap('View order', page.locator('app-order-card:visible').first());
      await tap('Ready to dispatch');
      await answer('Yes');
      await answer('OK');
      await tap('View order', page.locator('app-order-card:visible').first());
      await tap('Mark as dispatched');
      await answer('Yes');
      await answer('OK');
      await tap('Check Products To Deliver');
    },
    readStored: backend => Promise.all([17, 18, 19, 20].map(number => readOrder(backend, number))),
  },
  {
    who: 'a delivery agent',
    user: demoUsers.deliveryAgent,
    async tapTen({ page, tap, answer }) {
      await page.getByRole('tab', { name: 'Orders' }).click();
      await tap('Reject', orderOf(page, 14));
      await answer('Yes');
      await tap('Continue Delivery', orderOf(page, 12));
      await tap('Finish Navigation');
      await answer('Finish');
      await answer('OK');
      await tap('View Order', orderOf(page, 13));
      await tap('Back');
      await page.locator('ion-segment-button:visible', { hasText: 'Delivered' }).click();
    },
    readStored: backend => Promise.all([12, 13, 14].map(number => readOrder(backend, number))),
  },
  {
    who: 'a manager',
    user: demoUsers.manager,
    async tapTen({ page, tap, answer }) {
      await tap('menu');
      await page.locator('ion-menu').getByText('Orders', { exact: true }).click();
      await tap('View Order', orderOf(page, 19));
      await tap('Confirm');
      await answer('OK');
      await tap('View Order', orderOf(page, 18));
      await tap('Reject');
      await answer('Yes');
      await answer('OK');
      await page.locator('ion-segment-button:visible', { hasText: 'Completed' }).click();
    },
    readStored: backend => Promise.all([18, 19].map(number => readOrder(backend, number))),
  },
  {
    who: 'an administrator',
    user: demoUsers.administrator,
    async tapTen({ page, backend, tap }) {
      await backend.put('features/banners', { isActive: false });
      await tap('menu');
      await page.locator('ion-menu').getByText('Settings', { exact: true }).click();
      const settings = page.locator('app-all-settings');
      const tapSwitch = () => page.getByRole('switch').and(page.locator(':visible')).first().click();
      await settings.getByText('Banners', { exact: true }).click();
      await tapSwitch();
      await tap('Back');
      await settings.getByText('Best sellers', { exact: true }).click();
      await tapSwitch();
      await tap('Back');
      await settings.getByText('All vendors', { exact: true }).click();
      await tapSwitch();
    },
    readStored: backend => backend.list('features'),
  },
];

/** What dialogs and toasts have said, in their order. */
const RECORD_MESSAGES = `
  globalThis.messages = [];
  for (const event of ['ionAlertWillPresent', 'ionToastWillPresent'])
    addEventListener(event, ({ target }) => messages.push([target.header, target.message].filter(Boolean).join(': ')), { capture: true });`;

test.for(firstTaps)(
  '$who gets the same result on a slow line',
  async ({ user, tapTen, readStored }, { backend, otherBackend, newPage }) => {
    async function start(shop: BackendProcess, latencyMs: number) {
      const network = await FlakyProxy.to(shop.url);
      const page = await newPage({ baseURL: network.url });
      if (user) await signIn(page, shop, phoneNoOf(user));
      await page.context().addInitScript(RECORD_MESSAGES);
      network.delayResponses(latencyMs);
      await page.goto('/', { waitUntil: 'commit' });
      const tap: Line['tap'] = (name, within) =>
        (within ?? page).getByRole('button', { name }).and(page.locator(':visible')).last().click();
      const answer = (name: string) => tap(name, page.locator('ion-alert'));
      await tapTen({ page, backend: shop, tap, answer });
      const read = async () => ({
        stored: await readStored(shop),
        messages: await page.evaluate('messages'),
        screen: await page.locator('.ion-page:not(.ion-page-hidden):visible').last().innerText(),
      });
      return { network, read };
    }

    const [fast, slow] = await Promise.all([start(otherBackend, 0), start(backend, LATENCY_MS)]);
    // The last tap can still be at work on either line.
    await vi.waitFor(async () => expect(await slow.read()).toEqual(await fast.read()), { timeout: 30_000 });
    for (const { network } of [fast, slow]) network.close();
  },
);
