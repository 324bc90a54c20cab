import { TestBed } from '@angular/core/testing';
import { NavController } from '#app/platform/ionic';
import { BackendProcess } from '#testing/backend-process';
import type { CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import { calculateTerms } from '#domain/payment/payment-terms';
import { noShares } from '#domain/payment/wallet-shares';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import { withDefaults } from '#domain/settings/read-settings';
import { Bus } from '#app/bus/bus';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Connection } from '#app/platform/cloud/connection';
import { Documents } from '#app/platform/cloud/documents';
import { Files } from '#app/platform/cloud/files';
import { Functions } from '#app/platform/cloud/functions';
import { UnansweredError } from '#app/platform/cloud/unanswered-error';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { Dialogs } from '../dialogs/dialogs.ts';
import { TestApp } from '../testing/test-app.ts';
import { findRejection, isRejectedAs } from './find-rejection.ts';
import type { OrderToPay } from './order-payment.topics.ts';
import type { CheckoutFields, OrderAwaitingPayment } from './order.topics.ts';
import { OrderService } from './order.service.ts';

const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const cakeToOrder = { prodName: 'Cake to order', productType: 'quotation', prodDesc: '', status: true };
let backend: BackendProcess;
let app: TestApp;
let uid: string;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  uid = await app.signIn('+911000000005');
  await backend.put('payment/info', {}); // no minimum order amount
  await TestBed.inject(CartService).resetCart();
});

const cart = () =>
  TestBed.inject(CartService)
    .products()
    ?.map(({ name }) => name);
const orders = () => app.documents.list('orders', { where: [['userId', '==', uid]] });

async function addToCart(...ids: string[]): Promise<WithId<CartItem>[]> {
  const pricing = { uid, isRetailer: false, RFQFeature: true, at: new Date(), timeZone: 'Asia/Kolkata' };
  for (const id of ids) {
    const product = (await app.documents.read(`products/${id}`))!;
    await TestBed.inject(CartService).addProductToCart(createCartItem(product, {}, pricing));
  }
  return [...TestBed.inject(CartService).products()!];
}

/** "Buy now" lines are not in the cart, and have no id. */
const toBuyNow = (item: WithId<CartItem>) => ({ ...item, id: '' });

/** Builds the arguments that the order summary page would publish for these items. */
async function prepareCheckout(items: WithId<CartItem>[], fields: Partial<CheckoutFields> = {}) {
  await TestBed.inject(LocalStore).set('productsInCart', items);
  const address = (await app.documents.read(`users/${uid}`))!.defaultAddress!;
  const [quote] = await app.request(
    'delivery-settings:publishOrderPaymentDetails',
    'delivery-settings:getOrderPaymentDetails',
    address,
    items,
    true,
  );
  const {
    products,
    isOnlyMembership: _,
    freeDeliveryByMembership: __,
    ...amounts
  } = amountsToPay({ quote, isTaxed: true });
  const details: CheckoutFields = {
    ...amounts,
    ...{ totalMrp: quote.totalMrp, discountOnMrp: quote.discountOnMrp, couponId: '', couponName: '' },
    ...{ billingAddress: address, customerGstNo: '', autoConfirmOrder: false, estimatedDeliveryTime: '' },
    ...{ scheduledDate: '', scheduledTime: '', storePickupObj: {}, instantDelivery: { selected: false } },
    metaData: { source: 'android', inventoryManaged: true },
    ...fields,
  };
  return [products, {}, address, details] as const;
}

it('stores the order with its images and removes the ordered items from the cart', async () => {
  const [bread, milk] = await addToCart('baguette', 'farm-milk-full-cream');
  const uploadedDoc = { name: 'Prescription', uploads: [{ url: pixel }] };
  const [products, , address, details] = await prepareCheckout([bread!], { uploadedDoc });
  const earlierIds = (await orders()).map(({ id }) => id);
  await app.request(
    'order:orderSuccessfullyPlaced',
    'order:placeOrder',
    products,
    { baguette: [pixel] },
    address,
    details,
  );

  const order = (await orders()).find(({ id }) => !earlierIds.includes(id))!;
  expect(order).toMatchObject({ status: 'Pending', totalAmountToPaid: details.totalAmountToPaid });
  expect(order.uploadedDoc!.uploads[0]!.url).toContain(`/files/orders/${order.id}/uploadedDoc/`);
  expect(order.products[0]!.commentImgs).toHaveLength(1);
  await expect.poll(cart).toEqual([milk!.name]);
  expect(await TestBed.inject(LocalStore).get('productsInCart')).toBeUndefined();
});

it.each(['upload', 'response'])('attaches an image once although its %s was lost', async lost => {
  const files = TestBed.inject(Files);
  const send = files.upload.bind(files);
  const upload = vi.spyOn(files, 'upload').mockImplementationOnce(async (...args) => {
    if (lost === 'response') await send(...args);
    throw new ApiError('unavailable');
  });
  const [products, , ...checkout] = await prepareCheckout(await addToCart('baguette'));
  const images = { baguette: [pixel, pixel] };
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', products, images, ...checkout);
  await expect.poll(() => upload.mock.calls.length).toBe(3);
  await upload.mock.results.at(-1)!.value;
  const id = upload.mock.lastCall![0].split('/')[1]!;
  const order = await app.documents.read(`orders/${id}`);
  expect(order!.products[0]!.commentImgs).toHaveLength(2);
});

it('clears the cart although the connection is lost for long right after the order', async () => {
  const connection = TestBed.inject(Connection);
  const send = connection.request.bind(connection);
  vi.spyOn(connection, 'request').mockImplementation(async (body, timeoutMs) => {
    const isDeletion = body.do === 'write' && body.writes.some(({ kind }) => kind === 'delete');
    if (isDeletion && timeoutMs !== Infinity) throw new ApiError('unavailable');
    return send(body, timeoutMs);
  });
  const checkout = await prepareCheckout(await addToCart('baguette', 'farm-milk-full-cream'));
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await expect.poll(() => app.documents.list(`users/${uid}/cart`)).toEqual([]);
  expect(cart()).toEqual([]);
});

/** Acts like a connection that is lost before the ordered items are deleted. */
async function orderWithoutDeletingItems(...ids: string[]): Promise<void> {
  const connection = TestBed.inject(Connection);
  const send = connection.request.bind(connection);
  const request = vi
    .spyOn(connection, 'request')
    .mockImplementation((body, timeoutMs) =>
      body.do === 'write' && body.writes.some(({ kind }) => kind === 'delete')
        ? new Promise<never>(() => {})
        : send(body, timeoutMs),
    );
  const checkout = await prepareCheckout(await addToCart(...ids));
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await expect.poll(cart).toEqual([]);
  expect(await app.documents.list(`users/${uid}/cart`)).toHaveLength(ids.length);
  request.mockRestore();
}

function restartApp(): void {
  TestBed.resetTestingModule();
  app = TestApp.start(backend);
}

it('clears the cart although the app was closed while the connection was lost right after the order', async () => {
  await orderWithoutDeletingItems('baguette', 'farm-milk-full-cream');
  restartApp();
  await expect.poll(cart).toEqual([]);
  await expect.poll(() => app.documents.list(`users/${uid}/cart`)).toEqual([]);
});

it('clears the cart although another user has ordered on the same device since', async () => {
  await orderWithoutDeletingItems('baguette');
  await app.request('auth:logoutSuccess', 'auth:logout');
  restartApp();
  await app.signIn('+911000000007');
  const ordered = await addToCart('baguette');
  await TestBed.inject(CartService).deleteOrdered(ordered.map(({ id }) => id));
  await app.request('auth:logoutSuccess', 'auth:logout');
  await app.signIn('+911000000005');
  await expect.poll(() => app.documents.list(`users/${uid}/cart`)).toEqual([]);
});

it('leaves the cart unchanged after a "buy now" order', async () => {
  const items = await addToCart('baguette');
  const checkout = await prepareCheckout(items.map(toBuyNow));
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await expect.poll(() => TestBed.inject(LocalStore).get('productsInCart')).toEqual([]);
  await orders(); // one round trip: enough time for a cart deletion to happen
  expect(cart()).toEqual([items[0]!.name]);
});

it('clears the cart although another tab has opened "buy now" for the same item since', async () => {
  const items = await addToCart('baguette');
  const checkout = await prepareCheckout(items);
  await TestBed.inject(LocalStore).set('productsInCart', items.map(toBuyNow));
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await expect.poll(cart).toEqual([]);
  expect(await TestBed.inject(LocalStore).get('productsInCart')).toHaveLength(1);
});

it('leaves the cart unchanged after a "buy now" order although another tab has opened the cart since', async () => {
  const items = await addToCart('baguette', 'farm-milk-full-cream');
  const checkout = await prepareCheckout([toBuyNow(items[0]!)]);
  await TestBed.inject(LocalStore).set('productsInCart', items);
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await orders(); // one round trip: enough time for a cart deletion to happen
  expect(cart()).toHaveLength(2);
});

it('orders the cart although another tab has ordered a "buy now" product meanwhile', async () => {
  const items = await addToCart('baguette');
  const checkout = await prepareCheckout(items);
  const buyNow = await prepareCheckout(items.map(toBuyNow));
  for (const order of [buyNow, checkout])
    expect(await TestBed.inject(Bus).request('order:placeOrder', ...order)).toMatchObject({
      succeeded: true,
    });
  await expect.poll(cart).toEqual([]);
});

it('keeps an item in the cart that only a later checkout in another tab contains', async () => {
  const [bread, milk] = await addToCart('baguette', 'farm-milk-full-cream');
  const checkout = await prepareCheckout([bread!]);
  await TestBed.inject(LocalStore).set('productsInCart', [bread!, milk!]);
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await expect.poll(cart).not.toContain(bread!.name);
  await orders(); // one round trip: enough time for another deletion to happen
  expect(cart()).toEqual([milk!.name]);
});

/** The next write succeeds but its response is lost, and the following read fails. */
function dropNextResponse(): void {
  const documents = TestBed.inject(Documents);
  const { set, read } = documents;
  vi.spyOn(documents, 'set').mockImplementationOnce(async (...write) => {
    await set.apply(documents, write);
    throw new Error('no network');
  });
  vi.spyOn(documents, 'read').mockRejectedValueOnce(new Error('no network')).mockImplementation(read);
}

it('reports an order that was stored despite a lost response, and clears the cart', async () => {
  const checkout = await prepareCheckout(await addToCart('baguette'));
  const before = (await orders()).length;
  dropNextResponse();
  const recovered = app.next('order:orderSuccessfullyPlaced');
  expect(await app.request('requestFailed', 'order:placeOrder', ...checkout)).toEqual(['order:placeOrder']);
  await recovered;
  expect(await orders()).toHaveLength(before + 1);
  await expect.poll(cart).toEqual([]);
});

/** Acts like a connection that is lost after the server has stored the order. */
async function orderWithoutResponse(...ids: string[]): Promise<void> {
  const checkout = await prepareCheckout(await addToCart(...ids));
  const documents = TestBed.inject(Documents);
  const { set } = documents;
  vi.spyOn(documents, 'set').mockImplementationOnce(async (...write) => {
    await set.apply(documents, write);
    return new Promise<never>(() => {});
  });
  const before = (await orders()).length;
  TestBed.inject(Bus).publish('order:placeOrder', ...checkout);
  await expect.poll(async () => (await orders()).length).toBe(before + 1);
  expect(cart()).toHaveLength(ids.length);
}

it('recovers an order when the app was closed before the response arrived', async () => {
  await orderWithoutResponse('baguette');
  restartApp();
  await expect.poll(() => TestBed.inject(LocalStore).get('productsInCart')).toBeUndefined();
  await expect.poll(cart).toEqual([]);
});

it('recovers an order when its user signed out before the response arrived, and another one ordered', async () => {
  await orderWithoutResponse('baguette');
  await app.request('auth:logoutSuccess', 'auth:logout');
  uid = await app.signIn('+911000000006');
  const checkout = await prepareCheckout(await addToCart('baguette'));
  await app.request('order:orderSuccessfullyPlaced', 'order:placeOrder', ...checkout);
  await app.request('auth:logoutSuccess', 'auth:logout');
  uid = await app.signIn('+911000000005');
  await expect.poll(() => app.documents.list(`users/${uid}/cart`)).toEqual([]);
});

it('removes the ordered items from the cart even if the app is closed while photos are uploaded', async () => {
  const [products, , address, details] = await prepareCheckout(await addToCart('baguette'));
  const upload = vi.spyOn(TestBed.inject(Files), 'upload').mockReturnValue(new Promise<never>(() => {}));
  TestBed.inject(Bus).publish('order:placeOrder', products, { baguette: [pixel] }, address, details);
  await expect.poll(() => upload.mock.calls).toHaveLength(1);
  await expect.poll(cart).toEqual([]);
});

it('creates no duplicate order when retrying after a lost response', async () => {
  await backend.put('products/cake-to-order', cakeToOrder);
  const [products, , address, details] = await prepareCheckout(await addToCart('cake-to-order'));
  const request = { ...details, products, address, orderType: 'quotation' } as const;
  const before = (await orders()).length;
  dropNextResponse();
  const service = TestBed.inject(OrderService);
  expect(await service.normalPlaceOrder(request)).toBe(false);
  expect(await service.normalPlaceOrder(request)).toBe(true);
  expect(await orders()).toHaveLength(before + 1);
});

it('reports a total that the server rejects, and keeps the cart', async () => {
  const [products, images, address, details] = await prepareCheckout(await addToCart('baguette'));
  const cheap = { ...details, totalAmountToPaid: 1 };
  const { error } = await TestBed.inject(Bus).request('order:placeOrder', products, images, address, cheap);
  expect(findRejection(error)).toBe('order-changed');
  expect(cart()).toHaveLength(1);
});

it('does not order a cart again that another device has ordered', async () => {
  const checkout = await prepareCheckout(await addToCart('baguette', 'farm-milk-full-cream'));
  const [{ id }] = TestBed.inject(CartService).products() as [WithId<CartItem>];
  const before = (await orders()).length;
  await backend.delete(`users/${uid}/cart/${id}`);
  const { error } = await TestBed.inject(Bus).request('order:placeOrder', ...checkout);
  expect(findRejection(error)).toBe('order-changed');
  expect(await orders()).toHaveLength(before);
});

it.each([
  ['baguette', false],
  ['cake-to-order', true],
])('requests a quotation for %s: %s', async (id, isQuoted) => {
  await backend.put('products/cake-to-order', cakeToOrder);
  const [products, , address, details] = await prepareCheckout(await addToCart(id));
  const request = { ...details, products, address, orderType: 'quotation' } as const;
  const before = (await orders()).length;
  expect(await TestBed.inject(OrderService).normalPlaceOrder(request)).toBe(isQuoted);
  expect(await orders()).toHaveLength(before + Number(isQuoted));
  await expect.poll(cart).toHaveLength(isQuoted ? 0 : 1);
});

/** Goes through the checkout of a shop that takes payment first, up to the payment page. */
async function openPrepaidOrder(): Promise<OrderToPay> {
  await backend.put('payment/info', { autoConfirmOrder: true } satisfies PaymentInfo);
  const navigateForward =
    vi.fn<(path: string, options: { state: { orderData: OrderAwaitingPayment } }) => void>();
  TestBed.inject(NavController).navigateForward = navigateForward as never;
  const checkout = await prepareCheckout(await addToCart('baguette'), { autoConfirmOrder: true });
  await app.request('order:autoConfirmPlaceOrder', 'order:autoConfirmPlaceOrder', ...checkout, true);
  await expect.poll(() => navigateForward.mock.calls).toHaveLength(1);
  expect(navigateForward.mock.calls[0]![0]).toBe('auto-confirm-payment');
  const { orderData } = navigateForward.mock.calls[0]![1].state;
  return {
    ...orderData,
    ...calculateTerms(orderData, { ...noShares, isPartial: false }, withDefaults('payment/info')),
  };
}

it('stores a prepaid order only when it is paid, and once despite a second request', async () => {
  const before = (await orders()).length;
  const order = await openPrepaidOrder();
  expect(await orders()).toHaveLength(before);

  const paid = app.request('order:ac_modeSetToCashSuccess', 'order:ac_payWithCash', order);
  TestBed.inject(Bus).publish('order:ac_payWithCash', { ...order });
  await paid;
  expect(await orders()).toHaveLength(before + 1);
  const stored = await app.documents.read(`orders/${order.orderDocId}`);
  expect(stored?.payment).toEqual({
    completed: false,
    mode: 'cash',
    details: { amount: order.totalAmountToPaid },
  });
  await expect.poll(cart).toHaveLength(0);
});

it('clears the cart after a cash order whose response was lost', async () => {
  const order = await openPrepaidOrder();
  const before = (await orders()).length;
  const functions = TestBed.inject(Functions);
  const { call } = functions;
  vi.spyOn(functions, 'call').mockImplementationOnce(async (...request) => {
    await call.apply(functions, request);
    throw new Error('no network');
  });
  vi.spyOn(TestBed.inject(Documents), 'read').mockRejectedValueOnce(new Error('no network'));
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  TestBed.inject(Bus).publish('order:ac_payWithCash', order);
  await expect.poll(cart).toEqual([]);
  expect(await orders()).toHaveLength(before + 1);
});

it.each([
  ['could not be sent', new ApiError('unavailable'), true, ['SHARED.offline', 'failure']],
  ['has lost its answer', new UnansweredError(), false, ['SHARED.not_answered', 'warning']],
])('does not call a payment failed that %s', async (_, error, isOffline, result) => {
  const order = await openPrepaidOrder();
  vi.spyOn(TestBed.inject(Functions), 'call').mockRejectedValueOnce(error);
  vi.spyOn(TestBed.inject(Documents), 'read').mockRejectedValueOnce(new ApiError('unavailable'));
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  TestBed.inject(Connectivity).isOffline.set(isOffline);
  const present = vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue(undefined);
  TestBed.inject(Bus).publish('order:ac_payWithCash', order);
  await expect.poll(() => present.mock.calls).toEqual([result]);
});

it('asks for another payment mode when the shop has withdrawn the chosen one', async () => {
  const order = await openPrepaidOrder();
  await backend.put('payment/info', { autoConfirmOrder: true, isCod: false } satisfies PaymentInfo);
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  const presentResult = vi.spyOn(TestBed.inject(Dialogs), 'presentResult').mockResolvedValue(undefined);
  const navigateBack = vi.fn();
  TestBed.inject(NavController).navigateBack = navigateBack;
  TestBed.inject(Bus).publish('order:ac_payWithCash', order);
  await expect.poll(() => navigateBack.mock.calls).toEqual([['order-summary']]);
  expect(presentResult).toHaveBeenCalledWith('PAYMENT.mode_not_offered', 'warning');
  expect(cart()).toHaveLength(1);
});

it('says that items are sold out when a failed payment is retried, instead of promising a refund', async () => {
  const order = await openPrepaidOrder();
  await app.documents.set('orders/retried', order as Order);
  const payment = { completed: false, mode: null, details: null, status: 'failed' } as const;
  await app.documents.update('orders/retried', { payment });
  await backend.change('products/baguette', { productQty: '0', stopWhenNoQty: true });
  onTestFinished(() => backend.change('products/baguette', { productQty: '', stopWhenNoQty: false }));
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  const present = vi.spyOn(TestBed.inject(Dialogs), 'presentFinalResult').mockResolvedValue(undefined);
  TestBed.inject(Bus).publish('order:payWithCash', { ...order, payment, id: 'retried' });
  await expect.poll(() => present.mock.calls).toEqual([['SHARED.remove_ofs_products', 'warning']]);
});

it('reports cash that staff record for an order that is already paid', async () => {
  await app.signIn('+911000000001');
  const payment = { completed: true, mode: 'paytm', details: null };
  await backend.put('orders/paid', {
    orderId: 9001,
    status: 'Confirmed',
    userId: uid,
    products: [],
    payment,
  });
  const { error } = await TestBed.inject(Bus).request('order:updatePaymentComplete', 9001);
  expect(isRejectedAs('already-paid', error)).toBe(true);
});
