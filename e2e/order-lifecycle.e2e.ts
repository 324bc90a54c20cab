import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import type { Rating } from '#domain/rating/rating';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { readPdfPages } from '#testing/read-pdf';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { navigate, payWith, signIn, tap } from './support/actions.ts';
import { connectAs, connectAsAdmin } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';
import { confirm, pickPhoto } from './support/staff-actions.ts';

const { administrator, shopper, shopperWithLongName: reseller } = demoUsers;

/** Orders 24 eggs at ₹10.50 and two jars of pickle at ₹130.00, to be confirmed by the shop. */
async function placeOrder(backend: BackendProcess, customer: DemoUser) {
  await backend.put('payment/info', { ...pricingSettings.payment, autoConfirmOrder: false });
  const client = await connectAs(backend, customer);
  const buyer = new TestShopper(client, customer.uid);
  const items = [
    ['country-eggs', 2, '12'],
    ['mango-pickle', 2],
  ] as const;
  const { id, orderId } = await buyer.place(await buyer.order({ items }));
  client.socket.close();
  return { id, orderId: orderId!, read: async () => (await backend.list<Order>('orders'))[id]! };
}

async function dismiss(page: Page, text: string, button = 'OK'): Promise<void> {
  const dialog = page.locator('ion-alert', { hasText: text });
  await dialog.getByRole('button', { name: button, exact: true }).click();
  await dialog.waitFor({ state: 'detached' });
}

test('both sides, the chat, the stock, the wallet and the invoice agree on an order', async ({
  backend,
  page,
  newPage,
}) => {
  const readUser = async () => (await backend.list<User>('users'))[shopper.uid]!;
  const readPickle = async () => (await backend.list<Product>('products'))['mango-pickle']!;
  await backend.put(`users/${shopper.uid}`, {
    ...(await readUser()),
    wallet: { balance: 600, cashback: 0 },
  });
  await backend.put('products/mango-pickle', {
    ...(await readPickle()),
    productQty: '10',
    stopWhenNoQty: true,
  });
  const order = await placeOrder(backend, shopper);
  const admin = await newPage();
  await signIn(page, backend, shopper.phoneNo.slice(3));
  await signIn(admin, backend, administrator.phoneNo.slice(3));

  /** Opens the order on both sides and compares them with each other and with the stored data. */
  async function expectState(status: string, total: number, balance: number, stock: string): Promise<void> {
    const chat = Object.values(await backend.list<{ status?: string }>(`chats/${shopper.uid}/messages`));
    expect(chat.filter(message => message.status === status)).toHaveLength(1);
    expect([(await readUser()).wallet.balance, (await readPickle()).productQty]).toEqual([balance, stock]);
    for (const [side, route] of [
      [page, 'user-order-details'],
      [admin, 'order-details'],
    ] as const) {
      await side.goto(`/${route};of=${order.orderId}`);
      await side.locator('app-order-items app-order-status').getByText(status).waitFor();
      const rows = await side.locator('app-price-details dd').allInnerTexts();
      const amounts = rows.map(row => Number(row.replace('−', '-').replaceAll(/[^\d.-]/g, '')));
      expect(amounts.pop()).toBe(total);
      expect(amounts.reduce((sum, amount) => sum + amount)).toBeCloseTo(total, 1);
    }
  }
  const expectDocument = (field: 'invoice' | 'creditNote', text: string) =>
    vi.waitFor(
      async () => {
        const { url } = (await order.read())[field]!;
        expect((await readPdfPages(backend.url + url)).join('')).toContain(text);
      },
      { timeout: 30_000, interval: 500 },
    );

  await expectState('Pending', 512, 600, '8');
  await tap(admin, 'One less');
  await admin.getByText('23 pc').waitFor();
  await tap(admin, 'Confirm');
  await dismiss(admin, 'confirmed successfully');
  await expectState('Confirmed', 501.5, 600, '8');

  await page.goto('/tabs/tabs/chat-bot');
  await navigate(page, () => tap(page, 'do Payment'));
  await page.getByText('Use Saved Balance').click();
  await tap(page, 'Complete Payment');
  await confirm(page, 'Yes');
  await dismiss(page, 'Payment is successful');
  await expectDocument('invoice', 'Total₹501.50Paidfromwallet₹501.50');

  await tap(admin, 'Edit order');
  await admin.getByRole('group', { name: 'Mango pickle' }).getByRole('button', { name: 'One more' }).click();
  await tap(admin, 'Save');
  await admin.locator('app-unavailable-items').getByText('Mango pickle').waitFor();
  await expectDocument('invoice', 'Total₹371.50Paidfromwallet₹501.50Refundforunavailableitems-₹130.00');
  await tap(admin, 'Dispatched');
  await dismiss(admin, 'dispatched successfully');
  await expectState('Dispatched', 371.5, 98.5, '8');
  await tap(admin, 'Delivered');
  await dismiss(admin, 'delivered successfully');
  await expectState('Delivered', 371.5, 228.5, '8');

  await page.getByRole('slider', { name: 'Mango pickle' }).locator('ion-icon').nth(3).click();
  await page.getByRole('textbox', { name: 'Add a written review' }).fill('Just like at home');
  await tap(page, 'Submit');
  await dismiss(page, 'published once it is approved');
  await page.locator('app-rate-product').waitFor({ state: 'detached' });
  await page.getByRole('slider', { name: 'You Rated: Mango pickle' }).waitFor();
  await tap(page, 'Write your order review');
  await page.getByRole('textbox', { name: 'Add a written review' }).fill('Quick delivery');
  await pickPhoto(page, 'Add');
  await page.locator('app-image-attachments img').waitFor();
  await tap(page, 'Submit');
  await page.locator('app-order-review').getByText('Quick delivery').waitFor();
  await page.locator('app-order-review img').waitFor(); // uploaded after the review is stored
  expect((await order.read()).rating?.photos).toHaveLength(1);

  await page.goto('/tabs/tabs/chat-bot');
  await page.getByRole('button', { name: 'Rate order' }).waitFor();
  await tap(page, 'Rate order');
  await page.getByRole('textbox', { name: 'Add a written review' }).fill('Quick delivery, well packed');
  await tap(page, 'Submit');
  await page.locator('app-rate-order').waitFor({ state: 'detached' });
  await navigate(page, () => tap(page, 'View Order'));
  await page.locator('app-order-review').getByText('Quick delivery, well packed').waitFor();
  await page.locator('app-order-prices p', { hasText: 'Refund to wallet' }).getByText('+₹130.00').waitFor();
  await page
    .locator('app-unavailable-items p', { hasText: 'Refund to wallet' })
    .getByText('₹130.00')
    .waitFor();

  await tap(admin, 'Returned');
  await tap(admin, 'Select all');
  await tap(admin, 'Next');
  await dismiss(admin, 'sold again', 'Yes');
  await dismiss(admin, 'add refund amount', 'Yes');
  await dismiss(admin, 'Enter refund amount', 'Add');
  await dismiss(admin, 'returned successfully');
  await expectDocument('creditNote', 'Total₹371.50Refundedtowallet₹371.50');
  await expectState('Returned', 371.5, 600, '9');
  await admin.locator('app-order-review').getByText('Quick delivery').waitFor();
  await tap(page, 'View Credit Note');
  await page.locator('app-pdf-view').getByText('Credit Note', { exact: true }).waitFor();

  const ratings = 'products/mango-pickle/ratings';
  const rating = (await backend.list<Rating>(ratings))[shopper.uid]!;
  expect(rating).toMatchObject({ rating: 4, status: 'pending' });
  await backend.put(`${ratings}/${shopper.uid}`, { ...rating, status: 'approved' });
  await page.goto('/product-details;of=mango-pickle');
  await page.locator('app-product-ratings').getByText('Just like at home').waitFor();
});

test('a reseller signs, records a resale, reorders, and cancels after a conflict', async ({
  backend,
  page,
}) => {
  const order = await placeOrder(backend, reseller);
  await signIn(page, backend, reseller.phoneNo.slice(3));
  await page.goto('/tabs/tabs/user-order-history');
  await navigate(page, () => tap(page, 'View Order'));

  const pad = page.locator('app-signature-field canvas');
  await pad.dragTo(pad, { sourcePosition: { x: 20, y: 20 }, targetPosition: { x: 200, y: 90 } });
  await tap(page, 'Submit');
  await page.locator('app-order-signature img').waitFor();

  await navigate(page, () => tap(page, 'Add reselling details'));
  await tap(page, 'Save');
  await page.getByRole('alert').getByText('fill in all the details').waitFor();
  for (const [index, name] of ['Iyer Stores', 'Ravi'].entries())
    await page.getByLabel('Name').nth(index).fill(name);
  for (const label of ['Complete Address', 'City', 'Pincode']) await page.getByLabel(label).fill('403001');
  await page.getByLabel('State').click();
  await page.locator('app-states-modal').getByText('Goa').click();
  await page.locator('app-states-modal').waitFor({ state: 'detached' });
  const price = page.getByLabel('reselling price').last();
  await price.fill('129');
  await tap(page, 'Save');
  await page.getByText('Please correct it for Mango pickle').waitFor();
  await price.fill('150');
  await navigate(page, () => tap(page, 'Save'));
  expect((await order.read()).resale?.order.priceDetails.profit).toBe(40);

  await navigate(page, () => tap(page, 'View Order'));
  await navigate(page, () => tap(page, 'Reorder'));
  const cart = Object.values(await backend.list<CartItem>(`users/${reseller.uid}/cart`));
  expect(cart.map(({ price, quantity }) => [price, quantity])).toEqual([
    [126, 2],
    [130, 2],
  ]);
  expect(cart[0]).not.toHaveProperty('totalPieces');
  await navigate(page, async () => void (await page.goBack()));

  const cancel = async (beforeSubmit?: () => Promise<unknown>) => {
    await tap(page, 'Cancel Order');
    await dismiss(page, 'cancel this order', 'Yes');
    await page.getByRole('textbox', { name: 'Reason' }).fill('Ordered twice');
    await beforeSubmit?.();
    await tap(page, 'Submit and cancel order');
  };
  const admin = await connectAsAdmin(backend);
  const argument = { orderId: order.orderId, status: 'Confirmed' };
  await cancel(() => admin.request({ do: 'call', name: 'orders-changeStatus', argument }));
  admin.socket.close();
  await dismiss(page, 'changed in the meantime');
  await page.locator('app-order-items').getByText('Confirmed').waitFor();
  await cancel();
  await dismiss(page, 'cancelled successfully');
  expect((await order.read()).status).toBe('Cancelled');
});

test('staff answer the order chat and open invoice and resale, and the customer pays for what is available', async ({
  backend,
  page,
  newPage,
  onTestFinished,
}) => {
  const { id, orderId, read } = await placeOrder(backend, reseller);
  const [buyer, staff] = [await connectAs(backend, reseller), await connectAsAdmin(backend)];
  onTestFinished(() => [buyer, staff].forEach(({ socket }) => socket.close()));
  const call = (client: typeof staff, name: string, argument: object) =>
    client.request({ do: 'call', name, argument });
  const address = {
    complete: 'Church Road',
    pincode: '403001',
    city: 'Panaji',
    state: 'Goa',
    stateCode: '30',
  };
  await call(buyer, 'orders-saveResaleData', {
    orderId: id,
    reseller: { name: 'Iyer Stores', gstNo: '' },
    customer: { name: 'Ravi', gstNo: '', address },
    prices: [140, 150],
  });
  const admin = await newPage();
  await signIn(page, backend, reseller.phoneNo.slice(3));
  await signIn(admin, backend, administrator.phoneNo.slice(3));
  await page.goto('/tabs/tabs/chat-bot');
  await admin.goto('/tabs/tabs/admin-home');
  await navigate(admin, () => admin.locator('app-admin-home').getByText(reseller.name).click());

  const exchange = [
    [page, 'Can it come before noon?'],
    [admin, 'Yes, on the first van'],
  ] as const;
  for (const [side, text] of exchange) {
    // The customer's message leads staff from the inbox to the order.
    if (side === admin) await admin.locator('app-message-bubble', { hasText: 'New messages' }).waitFor();
    await navigate(side, () => side.getByRole('button', { name: 'View Order' }).last().click());
    await side.getByText(`Order: ORD${orderId}`).waitFor();
    await side.locator('app-order-items').waitFor();
    await tap(side, 'Chat');
    await side.locator('app-order-chat').getByRole('textbox').fill(text);
    await tap(side, 'Send');
  }
  for (const [side, text] of exchange) {
    const bubbles = side.locator('app-order-chat app-message-bubble');
    await bubbles.and(side.locator('.own')).getByText(text).waitFor();
    await bubbles.and(side.locator(':not(.own)')).waitFor();
    await tap(side, 'Close');
    await side.locator('app-order-chat').waitFor({ state: 'detached' });
  }

  await tap(admin, 'Generate Invoice');
  await admin.getByText('Invoice generated successfully').waitFor();
  await admin.route('**/worker-*.js', route => route.abort('connectionreset'), { times: 1 });
  await navigate(admin, () => tap(admin, 'View Invoice'));
  await tap(admin, 'Try again');
  await admin.locator('app-pdf-view').getByText('₹512.00').first().waitFor();
  await navigate(admin, async () => void (await admin.goBack()));
  await navigate(admin, () => tap(admin, 'View reselling details'));
  await expect.poll(() => admin.getByLabel('Name').first().inputValue()).toBe('Iyer Stores');
  expect(await admin.getByRole('button', { name: 'Save' }).count()).toBe(0);
  await navigate(admin, () => tap(admin, 'View Invoice'));
  await admin.locator('app-pdf-view').getByText('₹580.00').first().waitFor();

  const pickle = (await backend.list<Product>('products'))['mango-pickle']!;
  await backend.put('products/mango-pickle', { ...pickle, status: false });
  await call(staff, 'orders-changeStatus', { orderId, status: 'Confirmed' });
  await page.goto('/tabs/tabs/chat-bot');
  await navigate(page, () => tap(page, 'do Payment'));
  await page.locator('app-payment-form').getByText('₹512.00').first().waitFor();
  await call(staff, 'orders-saveUnavailableProducts', { orderId, unavailable: { 1: 2 } });
  await call(staff, 'orders-changeStatus', { orderId, status: 'Dispatched' });
  await payWith(page, 'Cash on delivery');
  await dismiss(page, 'changed in the meantime');
  await page.goto('/tabs/tabs/chat-bot');
  await navigate(page, () => tap(page, 'do Payment'));
  await page.locator('app-payment-form').getByText('₹252.00').first().waitFor();
  await payWith(page, 'Cash on delivery');
  await dismiss(page, 'set to cash');
  expect(await read()).toMatchObject({ status: 'Dispatched', payment: { details: { amount: 252 } } });
  await backend.put('products/mango-pickle', pickle);
});
