import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular';
import { BackendProcess } from '#testing/backend-process';
import type { CartItem } from '#domain/cart/cart-item';
import { createCartItem } from '#domain/cart/create-cart-item';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { amountsToPay } from '#domain/pricing/amounts-to-pay';
import type { Product } from '#domain/product/product';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { User } from '#domain/user/user';
import { Bus } from '#app/bus/bus';
import { Documents } from '#app/platform/cloud/documents';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { TestApp } from '../testing/test-app.ts';
import type { CheckoutFields, OrderAwaitingPayment } from './order.topics.ts';
import { OrderService } from './order.service.ts';

const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const cakeToOrder = { prodName: 'Cake to order', productType: 'quotation', prodDesc: '', status: true };
let shop: BackendProcess;
let phone: TestApp;
let uid: string;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(async () => {
  localStorage.clear();
  phone = TestApp.start(shop);
  uid = await phone.signIn('+911000000005');
  await shop.put('payment/info', {}); // no order is too small
  await TestBed.inject(CartService).resetCart();
});

const cart = () =>
  TestBed.inject(CartService)
    .products()
    .map(({ name }) => name);
const orders = () => phone.documents.list<Order>('orders', { where: [['userId', '==', uid]] });

async function inCart(...ids: string[]): Promise<WithId<CartItem>[]> {
  const buyer = { uid, isRetailer: false, at: new Date(), timeZone: 'Asia/Kolkata' };
  for (const id of ids) {
    const product = (await phone.documents.read<Product>(`products/${id}`))!;
    await TestBed.inject(CartService).addProductToCart(createCartItem(product, {}, buyer));
  }
  return [...TestBed.inject(CartService).products()];
}

/** What the summary hands over for these lines. */
async function settled(lines: WithId<CartItem>[], fields: Partial<CheckoutFields> = {}) {
  await TestBed.inject(LocalStore).set('productsInCart', lines);
  const address = (await phone.documents.read<User>(`users/${uid}`))!.defaultAddress!;
  const [quote] = await phone.ask(
    'delivery-settings:publishOrderPaymentDetails',
    'delivery-settings:getOrderPaymentDetails',
    address,
    lines,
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

it('stores the order with its pictures, and takes what was ordered out of the cart', async () => {
  const [bread, milk] = await inCart('baguette', 'farm-milk-full-cream');
  const uploadedDoc = { name: 'Prescription', uploads: [{ url: pixel }] };
  const [products, , address, details] = await settled([bread!], { uploadedDoc });
  const earlier = (await orders()).map(({ id }) => id);
  await phone.ask(
    'order:orderSuccessfullyPlaced',
    'order:placeOrder',
    products,
    { baguette: [pixel] },
    address,
    details,
  );

  const order = (await orders()).find(({ id }) => !earlier.includes(id))!;
  expect(order).toMatchObject({ status: 'Pending', totalAmountToPaid: details.totalAmountToPaid });
  expect(order.uploadedDoc!.uploads[0]!.url).toContain(`/files/orders/${order.id}/uploadedDoc/`);
  expect(order.products[0]!.commentImgs).toHaveLength(1);
  await expect.poll(cart).toEqual([milk!.name]);
  expect(await TestBed.inject(LocalStore).get('productsInCart')).toBeUndefined();
});

it('leaves the cart as it is when something was bought at once', async () => {
  const lines = await inCart('baguette');
  const placed = await settled(lines);
  await TestBed.inject(LocalStore).set('buyNowOrder', true);
  await phone.ask('order:orderSuccessfullyPlaced', 'order:placeOrder', ...placed);
  await expect.poll(() => TestBed.inject(LocalStore).get('productsInCart')).toBeUndefined();
  await orders(); // in the time of a question to the shop it would have gone
  expect(cart()).toEqual([lines[0]!.name]);
});

/** The next write arrives, but its answer does not, and for a while the shop cannot be asked. */
function loseNextAnswer(): void {
  const documents = TestBed.inject(Documents);
  const { set, read } = documents;
  vi.spyOn(documents, 'set').mockImplementationOnce(async (...write) => {
    await set.apply(documents, write);
    throw new Error('no network');
  });
  vi.spyOn(documents, 'read').mockRejectedValueOnce(new Error('no network')).mockImplementation(read);
}

it('tells of an order that was placed after all, and takes it out of the cart', async () => {
  const placed = await settled(await inCart('baguette'));
  const before = (await orders()).length;
  loseNextAnswer();
  const found = phone.next('order:orderSuccessfullyPlaced');
  expect(await phone.ask('requestFailed', 'order:placeOrder', ...placed)).toEqual(['order:placeOrder']);
  await found;
  expect(await orders()).toHaveLength(before + 1);
  await expect.poll(cart).toEqual([]);
});

it('finds an order again that the app was closed over', async () => {
  const placed = await settled(await inCart('baguette'));
  const documents = TestBed.inject(Documents);
  const { set } = documents;
  vi.spyOn(documents, 'set').mockImplementationOnce(async (...write) => {
    await set.apply(documents, write);
    return new Promise<never>(() => {});
  });
  const before = (await orders()).length;
  TestBed.inject(Bus).publish('order:placeOrder', ...placed);
  await expect.poll(async () => (await orders()).length).toBe(before + 1);
  expect(cart()).toHaveLength(1);

  TestBed.resetTestingModule();
  phone = TestApp.start(shop);
  await expect.poll(() => TestBed.inject(LocalStore).get('productsInCart')).toBeUndefined();
  await expect.poll(cart).toEqual([]);
});

it('places no second order when the answer to the first one was lost', async () => {
  await shop.put('products/cake-to-order', cakeToOrder);
  const [products, , address, details] = await settled(await inCart('cake-to-order'));
  const request = { ...details, products, address, orderType: 'quotation' } as const;
  const before = (await orders()).length;
  loseNextAnswer();
  const service = TestBed.inject(OrderService);
  expect(await service.normalPlaceOrder(request)).toBe(false);
  expect(await service.normalPlaceOrder(request)).toBe(true);
  expect(await orders()).toHaveLength(before + 1);
});

it('says when the shop does not agree to the price, and keeps the cart', async () => {
  const [products, images, address, details] = await settled(await inCart('baguette'));
  const cheap = { ...details, totalAmountToPaid: 1 };
  expect(await phone.ask('order:orderRefused', 'order:placeOrder', products, images, address, cheap)).toEqual(
    ['order-changed'],
  );
  expect(cart()).toHaveLength(1);
});

it.each([
  ['baguette', false],
  ['cake-to-order', true],
])('asks for a quotation of %s: %s', async (id, isQuoted) => {
  await shop.put('products/cake-to-order', cakeToOrder);
  const [products, , address, details] = await settled(await inCart(id));
  const request = { ...details, products, address, orderType: 'quotation' } as const;
  const before = (await orders()).length;
  expect(await TestBed.inject(OrderService).normalPlaceOrder(request)).toBe(isQuoted);
  expect(await orders()).toHaveLength(before + Number(isQuoted));
  await expect.poll(cart).toHaveLength(isQuoted ? 0 : 1);
});

it('keeps an order that is paid first on the phone, until it goes to the gateway', async () => {
  await shop.put('payment/info', { autoConfirmOrder: true } satisfies PaymentInfo);
  const opened = vi.fn<(path: string, how: { state: { orderData: OrderAwaitingPayment } }) => void>();
  TestBed.inject(NavController).navigateForward = opened as never;
  const before = (await orders()).length;
  const placed = await settled(await inCart('baguette'), { autoConfirmOrder: true });
  const service = TestBed.inject(OrderService);
  await phone.ask('order:autoConfirmPlaceOrder', 'order:autoConfirmPlaceOrder', ...placed, true);
  await expect.poll(() => opened.mock.calls).toHaveLength(1);
  expect(opened.mock.calls[0]![0]).toBe('auto-confirm-payment');
  expect(await orders()).toHaveLength(before);

  const { orderData } = opened.mock.calls[0]![1].state;
  const prepared = await service.ac_prepareOrderForPayment(orderData, 'cashfree');
  expect(prepared?.payableAmnt).toBe(orderData.totalAmountToPaid);
  const stored = await phone.documents.read<Order>(`orders/${prepared?.order.orderDocId}`);
  expect(stored?.payment).toMatchObject({ completed: false, status: 'pending' });
});
