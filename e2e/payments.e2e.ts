import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { ClientRequest } from '#domain/cloud/protocol';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { UPI_QR_PATH } from '#backend/demo/images/urls';
import { demoPricing, pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { navigate, payWith, replaceBuild, runUntil, signIn, tap } from './support/actions.ts';
import { connectAsAdmin } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';

const { shopper } = demoUsers;
const PLACED = 'Order has been placed successfully!';

async function setUp(
  page: Page,
  backend: BackendProcess,
  info: PaymentInfo = {},
  balance = 0,
): Promise<void> {
  await backend.put('payment/info', { ...pricingSettings.payment, ...info });
  await backend.put('features/delivery', pricingSettings.delivery);
  await setBalance(backend, balance);
  const cart = `users/${shopper.uid}/cart`;
  for (const id of Object.keys(await backend.list(cart))) await backend.delete(`${cart}/${id}`);
  await signIn(page, backend, shopper.phoneNo.slice(3));
}

const readShopper = async (backend: BackendProcess) => (await backend.list<User>('users'))[shopper.uid]!;

const setBalance = async (backend: BackendProcess, balance: number) =>
  backend.put(`users/${shopper.uid}`, { ...(await readShopper(backend)), wallet: { balance, cashback: 0 } });

/** Orders apples for ₹160.00, including delivery, and stops on the payment page. */
async function checkOut(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByText('Fruit', { exact: true }).first().click();
  await page.getByText('Everyday Fruit').click();
  await page
    .locator('app-product-card:visible', { hasText: 'Granny Smith' })
    .getByText(/^\s*Add/)
    .click();
  await page.getByText('Go to cart').click();
  await tap(page, 'Checkout');
  await page.locator('app-order-summary ion-footer .amount').waitFor();
  await tap(page, 'Place Order');
  await page.getByText('Payment modes').waitFor();
}

/** Answers on the sandbox's page, which `open` opens in a new tab. */
async function atGateway(
  page: Page,
  open: () => Promise<void>,
  amount: string,
  choice = 'Pay',
): Promise<void> {
  const [tab] = await Promise.all([page.waitForEvent('popup', { timeout: 30_000 }), open()]);
  await tab.getByText(amount).waitFor();
  await page.getByText('Waiting for your payment').waitFor();
  // A plain click would wait for the tab, which closes itself.
  await tab.getByRole('button', { name: choice, exact: true }).dispatchEvent('click');
}

/** Acknowledges the result and returns the newest order. */
async function finish(page: Page, backend: BackendProcess, message = PLACED): Promise<Order> {
  await page.locator('ion-alert').getByText(message).waitFor();
  await tap(page, 'OK');
  await page.locator('app-user-order-history').waitFor();
  return Object.values(await backend.list<Order>('orders')).sort((a, b) => b.orderId! - a.orderId!)[0]!;
}

/** Opens the page of an existing order by its URL, without the state that the app's pay buttons pass. */
const openOrderPayment = (page: Page, { orderId }: Order) => page.goto(`/order-payment;of=${orderId}`);

/** Makes the first call of this function fail. Takes effect with the next page load. */
async function failFirstCall(page: Page, name: string): Promise<void> {
  let hasFailed = false;
  await page.routeWebSocket(/./, socket => {
    const server = socket.connectToServer();
    socket.onMessage(message => {
      const request = JSON.parse(String(message)) as ClientRequest;
      if (hasFailed || request.do !== 'call' || request.name !== name) return server.send(message);
      hasFailed = true;
      socket.send(JSON.stringify({ id: request.id, error: 'unavailable', message: '' }));
    });
  });
}

async function acknowledgeError(page: Page): Promise<void> {
  const alert = page.locator('ion-alert', { hasText: 'Something went wrong.' });
  await alert.getByRole('button', { name: 'OK' }).click();
  await alert.waitFor({ state: 'detached' });
}

const paidWith = (mode: string) => ({ status: 'Confirmed', payment: { completed: true, mode } });

test('keeps one loading indicator from the payment mode to the result', async ({ page, backend }) => {
  await setUp(page, backend);
  await checkOut(page);
  await page.evaluate(`
    globalThis.openedIndicators = 0;
    new MutationObserver(records => {
      for (const { addedNodes } of records)
        openedIndicators += [...addedNodes].filter(({ nodeName }) => nodeName === 'ION-LOADING').length;
    }).observe(document, { childList: true, subtree: true });
  `);
  await payWith(page, 'Cash on delivery');
  await finish(page, backend);
  expect(await page.evaluate('openedIndicators')).toBe(1);
});

test('a new order is paid through each gateway', async ({ page, backend }) => {
  await setUp(page, backend);
  for (const [mode, row] of Object.entries({
    razorpay: 'Net banking',
    paytm: 'Paytm',
    cashfree: 'Cashfree',
  })) {
    await checkOut(page);
    await atGateway(page, () => payWith(page, row), '160.00');
    expect(await finish(page, backend)).toMatchObject(paidWith(mode));
  }

  await checkOut(page);
  await payWith(page, 'PayPal');
  await atGateway(
    page,
    () => page.locator('app-paypal').getByRole('button', { name: 'PayPal' }).click(),
    '160.00',
  );
  expect(await finish(page, backend)).toMatchObject(paidWith('paypal'));

  await checkOut(page);
  const countOrders = async () => Object.keys(await backend.list('orders')).length;
  const before = await countOrders();
  await runUntil(page, 'ionModalDidPresent', () => payWith(page, 'Stripe'));
  const card = page.frameLocator('app-stripe iframe');
  await card.getByLabel('Card number').fill('4242');
  await card.getByRole('button', { name: 'Make Payment' }).click();
  await card.getByText('Your card number is incomplete.').waitFor();
  expect(await countOrders()).toBe(before);
  await card.getByLabel('Card number').fill('4242424242424242');
  await card.getByRole('button', { name: 'Make Payment' }).click();
  expect(await finish(page, backend)).toMatchObject(paidWith('stripe'));
});

test('a reload during a payment asks for no second payment', async ({ page, backend }) => {
  await setUp(page, backend);
  await checkOut(page);
  const [gateway] = await Promise.all([page.waitForEvent('popup'), payWith(page, 'Paytm')]);
  await gateway.getByText('160.00').waitFor();
  const id = new URL(gateway.url()).pathname.split('/').at(-1);
  await page.reload();
  await page.getByText(/^Order: ORD\d+$/).waitFor();
  await gateway.getByRole('button', { name: 'Bank answers in a minute' }).dispatchEvent('click');
  await page.getByText('Your payment is not confirmed yet.').waitFor();
  await page.request.post(`/pay/sandbox/${id}`, { form: { choice: 'pay' } });
  await page.getByText('There is nothing to pay for this order.').waitFor();
  const orders = Object.values(await backend.list<Order>('orders'));
  expect(orders.sort((a, b) => b.orderId! - a.orderId!)[0]).toMatchObject(paidWith('paytm'));
});

test('a payment starts with the current build of the server', async ({ page, backend }) => {
  await setUp(page, backend);
  await checkOut(page);
  const countOrders = async () => Object.keys(await backend.list('orders')).length;
  const before = await countOrders();
  const isReloaded = await replaceBuild(page);
  await payWith(page, 'Paytm');
  const question = page.locator('ion-toast', { hasText: 'To go on, the app has to load again.' });
  await question.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(isReloaded).toBe(true);
  await atGateway(page, () => payWith(page, 'Paytm'), '160.00');
  expect(await finish(page, backend)).toMatchObject(paidWith('paytm'));
  expect(await countOrders()).toBe(before + 1);
});

test('a payment mode is not used after the shop has withdrawn it', async ({ page, backend }) => {
  await setUp(page, backend);
  await checkOut(page);
  const before = Object.keys(await backend.list('orders')).length;
  await backend.put('payment/info', { ...pricingSettings.payment, upiManual: { active: false } });
  await payWith(page, 'Manual payment');
  await page.getByText('The payment modes have changed.').waitFor();
  await tap(page, 'OK');
  await page.locator('app-payment-form').getByText('Manual payment').waitFor({ state: 'detached' });
  expect(Object.keys(await backend.list('orders'))).toHaveLength(before);
});

test('cashback is used up to the limit that the shop has now', async ({ page, backend }) => {
  await setUp(page, backend);
  await backend.change(`users/${shopper.uid}`, { wallet: { balance: 0, cashback: 60 } });
  await backend.change('settings/wallet', { minOrderAmnt: 0 });
  await checkOut(page);
  await page.getByText('Use Saved Balance').click();
  await page.getByText('−₹60.00').waitFor();
  await backend.change('settings/wallet', { maxWalletAmntPerOrder: 20 });
  await payWith(page, 'Paytm');
  await page.getByText('The payment modes have changed.').waitFor();
  await tap(page, 'OK');
  await page.getByText('−₹20.00').waitFor();
  await atGateway(page, () => payWith(page, 'Paytm'), '140.00');
  expect(await finish(page, backend)).toMatchObject({ ...paidWith('paytm'), cashbackAmount: 20 });

  // The wallet balance makes up for the lower limit, so the customer still has nothing to pay.
  await backend.change(`users/${shopper.uid}`, { wallet: { balance: 200, cashback: 60 } });
  await backend.change('settings/wallet', { maxWalletAmntPerOrder: 60 });
  await checkOut(page);
  await page.getByText('Use Saved Balance').click();
  await page.getByText('Wallet balance covers the whole payment').waitFor();
  await backend.change('settings/wallet', { maxWalletAmntPerOrder: 20 });
  await tap(page, 'Place Order');
  await tap(page, 'Yes');
  await page.getByText('The payment modes have changed.').waitFor();
  await tap(page, 'OK');
  await tap(page, 'Place Order');
  await tap(page, 'Yes');
  expect(await finish(page, backend)).toMatchObject({ cashbackAmount: 20, walletAmount: 140 });
});

test('the wallet pays for all or part of an order, and so does cash', async ({ page, backend }) => {
  await setUp(page, backend, { codPercentage: 30 }, 220);
  await checkOut(page);
  await page.getByText('Use Saved Balance').click();
  await page.getByText('Wallet balance covers the whole payment').waitFor();
  await setBalance(backend, 60); // spent on another device
  await page.getByText('−₹60.00').waitFor();
  await setBalance(backend, 220);
  for (let tick = 0; tick < 2; tick++) await page.getByText('Use Saved Balance').click();
  await page.getByText('Wallet balance covers the whole payment').waitFor();
  await tap(page, 'Place Order');
  await tap(page, 'Yes');
  expect(await finish(page, backend)).toMatchObject({ ...paidWith('wallet'), walletAmount: 160 });

  await checkOut(page);
  await page.locator('ion-segment-button', { hasText: 'Pay partially' }).click();
  await page.getByText('Use Saved Balance').click();
  await atGateway(page, () => payWith(page, 'Paytm'), '70.00');
  const order = await finish(page, backend);
  expect(order).toMatchObject({ walletAmount: 60, payment: { mode: 'cash', details: { amount: 30 } } });
  expect((await readShopper(backend)).wallet?.balance).toBe(0);

  // Staff request the rest in the chat. Paying replaces their request with a confirmation.
  const admin = await connectAsAdmin(backend);
  await admin.request({
    do: 'call',
    name: 'payments-sendPaymentRequest',
    argument: { orderId: order.orderId },
  });
  await page.goto('/tabs/tabs/chat-bot');
  await tap(page, 'do Payment');
  await atGateway(page, () => payWith(page, 'Cashfree'), '30.00');
  expect(await finish(page, backend, 'Payment is successful!')).toMatchObject(paidWith('cashfree'));
  await page.goto('/tabs/tabs/chat-bot');
  await page.locator('app-order-note').last().getByText('Payment is successful').waitFor();
  expect(await page.getByText('do Payment').count()).toBe(0);
});

test('a declined order is paid later, without the surcharge of the first try', async ({ page, backend }) => {
  const extraChargePaytm = { charge: 5, type: 'flat', chargeName: '', maxCharge: 0 };
  await backend.put('payment/paytm', { active: true, merchantId: 'sandbox', extraChargePaytm });
  await setUp(page, backend);
  await checkOut(page);
  await atGateway(page, () => payWith(page, 'An extra charge of ₹5.00'), '165.00', 'Decline');
  const order = await finish(page, backend, 'Your payment failed.');
  expect(order).toMatchObject({ status: 'Pending', payment: { status: 'failed' } });

  await openOrderPayment(page, order);
  await atGateway(page, () => payWith(page, 'Net banking'), '160.00', 'Pay, but never return');
  await page.context().pages().at(-1)!.getByText('has not been told').waitFor();
  await tap(page, 'Cancel');
  const paid = await finish(page, backend, 'Payment is successful!');
  expect(paid).toMatchObject({ ...paidWith('razorpay'), orderId: order.orderId, totalAmountToPaid: 160 });
});

test('a payment outside the app is completed with its proof, also at the second try', async ({
  page,
  backend,
}) => {
  // The image can show all that the customer needs.
  const custom = { active: true, name: 'Bank transfer', image: { url: UPI_QR_PATH }, textMandatory: true };
  await setUp(page, backend, { custom });
  const saveDetails = async () => {
    const [file] = await Promise.all([page.waitForEvent('download'), tap(page, 'Take a screenshot')]);
    expect(file.suggestedFilename()).toBe('UPI-INFO.jpg');
  };
  await failFirstCall(page, 'payments-completeManualPayment');
  await checkOut(page);
  await payWith(page, 'Manual payment');
  await saveDetails();
  await tap(page, 'Upload payment screenshot');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, 'Gallery')]);
  await chooser.setFiles('backend/demo/images/upi-qr.png');
  await tap(page, 'Complete payment');
  await acknowledgeError(page);
  await tap(page, 'Complete payment');
  const { status, claim } = await finish(page, backend);
  expect([status, claim?.mode]).toEqual(['Confirmed', 'upiManual']);
  expect((await page.request.get(claim!.screenshot!)).ok()).toBe(true);

  await checkOut(page);
  await navigate(page, () => payWith(page, 'Bank transfer'));
  await saveDetails();
  await page.goBack();
  await page.locator('app-user-order-history').getByText('Pending').waitFor();
  await page.goForward();
  await tap(page, 'Complete payment');
  await page.getByText('Please add some details').waitFor();
  await page.getByPlaceholder('Enter the details here').last().fill('Reference 4711');
  await tap(page, 'Complete payment');
  const order = await finish(page, backend);
  expect(order.claim).toMatchObject({ optionName: 'Bank transfer', textDetails: 'Reference 4711' });
  await openOrderPayment(page, order);
  await page.getByText('There is nothing to pay for this order.').waitFor();
});

test('a pending order is reordered if it has changed', async ({ page, backend }) => {
  await setUp(page, backend);
  await checkOut(page);
  await atGateway(page, () => payWith(page, 'Net banking'), '160.00', 'Decline');
  const order = await finish(page, backend, 'Your payment failed.');
  // The cart must then show the order's products, and not this request for quotation.
  const flowers = (await backend.list<Product>('products'))['wedding-flowers']!;
  await backend.put(
    `users/${shopper.uid}/cart/flowers`,
    createCartItem({ ...flowers, id: 'wedding-flowers' }, {}, demoPricing(shopper.uid)),
  );
  // A stock check that fails must not ask the customer to cancel the order.
  await failFirstCall(page, 'orders-manageInventory');
  await openOrderPayment(page, order);
  await payWith(page, 'Paytm');
  await acknowledgeError(page);

  // The shop can supply one of two apples, and no longer sells the jam.
  const readOrder = async () =>
    Object.entries(await backend.list<Order>('orders')).find(([, { orderId }]) => orderId === order.orderId)!;
  const [id] = await readOrder();
  const apples = { ...order.products[0]!, quantity: 2 };
  const jam = { ...apples, productId: 'quince-jam', name: 'Quince jam' };
  await backend.change(`orders/${id}`, { products: [apples, jam], unavailable: { 0: 1 } });
  await openOrderPayment(page, order);
  await payWith(page, 'Paytm');
  await tap(page, 'Cancel and create new');
  const lineOf = (name: string) => page.locator('app-user-cart app-cart-line', { hasText: name });
  await lineOf('Quince jam').getByText('Out of stock').waitFor();
  await lineOf('Granny Smith').waitFor();
  expect((await readOrder())[1].status).toBe('Cancelled');
});

test('the rest of a partly paid order is still payable after delivery', async ({ page, backend }) => {
  const extraChargePaytm = { charge: 5, type: 'flat', chargeName: '', maxCharge: 0 };
  await backend.put('payment/paytm', { active: true, merchantId: 'sandbox', extraChargePaytm });
  await setUp(page, backend, { codPercentage: 30 }, 60);
  await checkOut(page);
  await page.locator('ion-segment-button', { hasText: 'Pay partially' }).click();
  await page.getByText('Use Saved Balance').click();
  await atGateway(page, () => payWith(page, 'Paytm'), '70.00');
  const order = await finish(page, backend);

  // A confirmed order is paid as it stands, whatever the catalog says now.
  const [id] = Object.entries(await backend.list<Order>('orders')).find(
    ([, { orderId }]) => orderId === order.orderId,
  )!;
  const products = order.products.map(line => ({ ...line, gst: 28 }));
  await backend.put(`orders/${id}`, { ...order, products, status: 'Delivered' });
  await openOrderPayment(page, order);
  await page.getByRole('checkbox', { name: 'Use Saved Balance', checked: true, disabled: true }).waitFor();
  await atGateway(page, () => payWith(page, 'Cashfree'), '35.00');
  expect(await finish(page, backend, 'Payment is successful!')).toMatchObject({
    ...paidWith('cashfree'),
    status: 'Delivered',
  });
});
