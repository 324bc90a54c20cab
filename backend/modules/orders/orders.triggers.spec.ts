import { randomUUID } from 'node:crypto';
import { expect, it } from 'vitest';
import type { Coupon } from '#domain/coupon/coupon';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import type { AnyPath } from '#domain/cloud/document-types';
import { addDays, shopDay } from '#domain/time/shop-day';
import { TestShopper } from './testing/test-shopper.ts';
import { asCaller, callers } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { expirePayment } from './expire-payment.job.ts';

const server = await startTestServer();
const { store } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));
const timeZone = 'Asia/Kolkata';

async function shopper(phoneNo: string): Promise<TestShopper> {
  const { client, user } = await server.signIn(phoneNo);
  await merge(`users/${user.uid}`, { name: phoneNo, wallet: { balance: 0, cashback: 0 } });
  return new TestShopper(client, user.uid);
}
const asha = await shopper('+919000000001');
const ravi = await shopper('+919000000002');

const product = { prodDesc: '', discount: 0, categories: [], brands: [], gst: 0 };
await merge('features/delivery', {
  ...{ isAllowAllPincodes: true, defaultDeliveryAmt: '0', isDeliverySchedule: true, maxDaysOfDelivery: 7 },
  deliveryDays: ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'],
  timeSchedules: [{ start: '09:00 AM', end: '12:00 PM' }],
});
await merge('products/tea', { ...product, prodName: 'Tea', prodPrice: 100, productQty: '10' });
await merge('products/eggs', {
  ...{ ...product, prodName: 'Eggs', isPriceList: true, variantType: 'pieces', vendorId: 'vera' },
  priceList: [
    { weight: '6', price: 10, discountedPrice: null, totalQuantity: '5' },
    { weight: '12', price: 9, discountedPrice: null, totalQuantity: '' },
  ],
});
await merge('features/multiVendor/vendors/vera', { name: 'Vera', active: true });

const stock = async (id: string) => {
  const { productQty, priceList } = await asha.read(`products/${id}`);
  return priceList ? priceList.map(({ totalQuantity }) => totalQuantity) : productQty;
};
const cancel = (order: Order) => asha.cancelOrder(order, 'Too late');

it('numbers an order, notifies staff and vendors, and reserves stock until it is cancelled', async () => {
  const order = await asha.place(
    await asha.order({
      items: [
        ['tea', 2],
        ['eggs', 3, '6'],
        ['eggs', 1, '12'],
      ],
    }),
  );
  const { orderId, msgId, products, vendors, timeline } = order;
  expect(orderId).toBeGreaterThan(0);
  expect(timeline?.Pending?.time).toBeInstanceOf(Date);
  expect(vendors).toEqual([{ id: 'vera', status: 'notSet', vendor: { name: 'Vera' } }]);
  expect(products[1]).toMatchObject({ vendorStatus: { id: 'vera', status: 'notSet', unavailableQty: 0 } });
  expect(await store.read(`features/multiVendor/vendors/vera/orders/${order.id}`)).toMatchObject({
    order: { id: order.id },
    products: [
      { id: 'eggs', pack: { weight: '6' } },
      { id: 'eggs', pack: { weight: '12' } },
    ],
  });
  expect(await store.read(`chats/${asha.uid}/messages/${msgId}`)).toMatchObject({
    status: 'Pending',
    orderId,
  });
  expect(await store.read(`chats/${asha.uid}`)).toMatchObject({ unreadMsgs: 1, totalMsgs: 1 });
  expect(await stock('tea')).toBe('8');
  expect(await stock('eggs')).toEqual(['2', '']);

  await cancel(order);
  expect(await stock('tea')).toBe('10');
  expect(await stock('eggs')).toEqual(['5', '']);
  expect((await asha.read(`orders/${order.id}`)).timeline?.Cancelled?.time).toBeInstanceOf(Date);
});

it('returns the units of a cancelled order to a pack that was renamed meanwhile', async () => {
  const entry = { weight: '500 g', price: 40, discountedPrice: null, totalQuantity: '5' };
  await merge('products/flour', { ...product, prodName: 'Flour', isPriceList: true, priceList: [entry] });
  const order = await asha.place(await asha.order({ items: [['flour', 2, '500 g']] }));
  for (const [of, weight] of [
    ['500 g', 'Half a kilo'],
    ['Half a kilo', '0.5 kg'],
  ] as const) {
    const renamed = { ...entry, weight, edit: { of, fields: ['weight'] } };
    await asCaller(store, callers.admin).update('products/flour', { priceList: [renamed] });
  }
  expect(await stock('flour')).toEqual(['3']);
  await cancel(order);
  expect(await stock('flour')).toEqual(['5']);
});

it("sends an order to the vendor of the customer's region until the shop has no regions", async () => {
  await merge('features/multiRegion/regions/centre', { name: 'Centre', active: true, vendorId: 'vera' });
  await merge('categories/drinks', { name: 'Drinks', regionId: ['centre'] });
  await merge('products/tea', { categories: ['drinks'] });
  const placeOrder = async () => {
    const fields = { regionId: 'centre' };
    const order = await asha.place(await asha.order({ items: [['tea', 1]], fields }));
    await cancel(order);
    return order;
  };
  await merge('features/multiRegion', { active: true });
  expect(await placeOrder()).toMatchObject({ region: 'Centre', vendorIds: ['vera'] });

  // The customer's device still has the region, but the shop has no regions any more.
  await merge('features/multiRegion', { active: false });
  expect(await placeOrder()).toMatchObject({ region: '', vendorIds: [] });
});

it('sells the last unit to one of two concurrent orders and rejects the other', async () => {
  await merge('products/lamp', {
    ...product,
    prodName: 'Lamp',
    prodPrice: 9,
    productQty: '1',
    stopWhenNoQty: true,
  });
  const orders = await Promise.all([asha, ravi].map(customer => customer.order({ items: [['lamp', 1]] })));
  const placed = await Promise.allSettled([asha.place(orders[0]!), ravi.place(orders[1]!)]);
  const [winner] = placed.filter(result => result.status === 'fulfilled');
  const [loser] = placed.filter(result => result.status === 'rejected');
  expect(loser?.reason).toMatchObject({ code: 'invalid', message: 'not-enough-left' });

  // The unit is available to the order that reserved it, but not to another one of the same customer.
  const { id, userId } = winner!.value;
  const [buyer, other] = userId === asha.uid ? [asha, ravi] : [ravi, asha];
  const check = (customer: TestShopper, orderId?: string) =>
    customer.call('orders-manageInventory', { products: [{ productId: 'lamp', quantity: 1 }], orderId });
  expect(await check(buyer, id)).toEqual({ status: true });
  expect(await check(buyer)).toEqual({ status: false });
  await expect(check(other, id)).rejects.toMatchObject({ code: 'not-found' });
});

it('sells no more of a product than there is, although its stock was imported as a number', async () => {
  const fields = { ...product, prodName: 'Mug', prodPrice: 9, stopWhenNoQty: true };
  await merge('products/mug', { ...fields, productQty: 2 });
  const order = () => asha.order({ items: [['mug', 2]] });
  const placed = await asha.place(await order());
  await cancel(placed);
  expect(await stock('mug')).toBe('2');
  await merge('products/mug', { productQty: 0 });
  await expect(order().then(late => asha.place(late))).rejects.toThrow('not-enough-left');
});

it('stores an order once when it is resubmitted after a lost response', async () => {
  const order = await asha.order({ items: [['tea', 1]] });
  const id = randomUUID();
  const first = await asha.place(order, id);
  expect(await asha.place({ ...order, createdAt: new Date(), msgId: 'another' }, id)).toEqual(first);
  expect(await stock('tea')).toBe('9');
  await cancel(first);
});

it('reserves the coupon, free product and slot, and releases them on cancellation', async () => {
  const day = addDays(shopDay(new Date(), timeZone), 1, timeZone);
  const slot = { start: '09:00 AM', end: '12:00 PM' };
  const slots = `features/delivery/manageSlots/${slotsDocumentId(day, timeZone)}` as const;
  // Added on the command line, so its uses have never been counted.
  const coupon: Coupon = {
    ...{
      name: 'ONCE',
      qty: 1,
      perUser: 1,
      minOrderAmount: 0,
      type: 'flat',
      amount: 10,
      maxDiscount: 0,
    },
    ...{ validUpto: '2999-12-31', notApplicableProducts: [], createdAt: new Date() },
  };
  await merge(slots, { slots: [{ ...slot, active: true, orderLimit: 1, orderCreated: 0 }] });
  await merge('features/coupons/codes/once', coupon);
  await merge('settings/freeProductsLimit', { active: true });
  const offer = {
    active: true,
    orderAmount: 190,
    perUser: 1,
    product: { id: 'eggs', type: 'variant', variant: '6' },
  };
  await merge('settings/freeProductsLimit/limits/eggs', offer);

  const fields = { scheduledDate: day, scheduledTime: slot, freeProductsAdded: ['eggs'] };
  const input = { items: [['tea', 2] as const], coupon: 'ONCE', fields };
  const drafts = await Promise.all([asha, ravi].map(customer => customer.order(input)));
  const order = await asha.place(drafts[0]!);
  expect(order.products[1]).toMatchObject({ productId: 'eggs', orderType: 'free', price: 0 });
  expect(order).toMatchObject({ totalAmountToPaid: 190, scheduledTime: slot });
  const usage = async () => ({
    coupon: (await store.read('features/coupons/codes/once'))?.usage,
    slot: (await store.read(slots))?.slots[0]?.orderCreated,
    freeProducts: (await store.list('settings/freeProductsLimit/limits/eggs/usage')).length,
    eggs: (await stock('eggs'))?.[0],
  });
  expect(await usage()).toEqual({ coupon: 1, slot: 1, freeProducts: 1, eggs: '4' });

  await expect(ravi.place(drafts[1]!)).rejects.toMatchObject({ message: 'coupon-used-up' });
  // Nor can the day be ordered at any time.
  for (const scheduledTime of [slot, ''] as const) {
    const plain = { ...fields, scheduledTime, freeProductsAdded: [] };
    const order = await ravi.order({ ...input, coupon: undefined, fields: plain });
    await expect(ravi.place(order)).rejects.toMatchObject({ message: 'delivery-time-taken' });
  }

  await cancel(order);
  expect(await usage()).toEqual({ coupon: 0, slot: 0, freeProducts: 0, eggs: '5' });
  await expect(ravi.place(drafts[1]!)).resolves.toMatchObject({ status: 'Pending' });
});

it.each<[what: string, stored: object, expected: number]>([
  ['was never counted', {}, 1],
  ['was imported as a text', { usage: '3', orderCreated: '3' }, 4],
])('counts an order with a coupon and a delivery time whose use %s', async (_, stored, expected) => {
  const day = addDays(shopDay(new Date(), timeZone), 2, timeZone);
  const slot = { start: '09:00 AM', end: '12:00 PM' };
  const slots = `features/delivery/manageSlots/${slotsDocumentId(day, timeZone)}` as const;
  await merge(slots, { slots: [{ ...slot, active: true, orderLimit: 9, ...stored }] });
  const coupon = { name: 'NINE', qty: 9, perUser: 9, minOrderAmount: 0, type: 'flat', amount: 10 };
  const dates = { validUpto: '2999-12-31', createdAt: new Date() };
  await store.transaction(tx =>
    tx.set('features/coupons/codes/nine', { ...coupon, ...dates, ...stored } as never),
  );
  const fields = { scheduledDate: day, scheduledTime: slot };
  const order = await asha.place(await asha.order({ items: [['tea', 1]], coupon: 'NINE', fields }));
  expect((await store.read('features/coupons/codes/nine'))?.usage).toBe(expected);
  expect((await store.read(slots))?.slots[0]?.orderCreated).toBe(expected);
  await cancel(order);
});

it('refunds a cancelled order only once', async () => {
  const overlongId = 'x'.repeat(980); // too long for the id of the refund's wallet transaction
  await expect(asha.place(await asha.order({ items: [['tea', 1]] }), overlongId)).rejects.toMatchObject({
    code: 'invalid',
  });
  const order = await asha.place(await asha.order({ items: [['tea', 1]] }));
  await merge(`orders/${order.id}`, { ledger: { paid: { wallet: 30, cashback: 20, online: 50 } } });
  await cancel(order);
  await merge(`orders/${order.id}`, { status: 'Pending' });
  await merge(`orders/${order.id}`, { status: 'Rejected' });
  expect(await store.read(`users/${asha.uid}`)).toMatchObject({ wallet: { balance: 80, cashback: 20 } });
});

it('records who cancelled an order, ignoring the name sent by the client', async () => {
  const order = await asha.place(await asha.order({ items: [['tea', 1]] }));
  const request = { orderId: order.orderId, status: 'Cancelled', reason: 'Too late', by: 'Boss (Store)' };
  await asha.call('orders-changeStatus', request);
  expect((await asha.read(`orders/${order.id}`)).cancelData).toEqual({
    reason: 'Too late',
    by: '+919000000001 (User)',
  });
});

it('denies direct order updates by shoppers', async () => {
  const order = await asha.place(await asha.order({ items: [['tea', 1]] }));
  const path = `orders/${order.id}`;
  const cancelled = { status: 'Cancelled', cancelData: { reason: 'x', by: 'user' } };
  await expect(ravi.write(path, cancelled)).rejects.toMatchObject({ code: 'denied' });
  for (const fields of [{ status: 'Confirmed' }, { totalAmountToPaid: 1 }, cancelled])
    await expect(asha.write(path, fields)).rejects.toMatchObject({ code: 'denied' });
});

it('attaches uploaded images to lines, and accepts only documents uploaded for the order', async () => {
  const id = randomUUID();
  const token = await asha.client.request<string>({ do: 'identityToken' });
  const image =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const upload = async (path: string) => {
    const headers = { Authorization: `Bearer ${token}` };
    const response = await fetch(`${server.baseUrl}/files/${path}`, { method: 'POST', headers, body: image });
    return (await response.json()) as { url?: string; error?: string };
  };
  const { url = '' } = await upload(`orders/${id}/uploadedDoc/1.png`);
  const uploadedDoc = { name: 'Prescription', uploads: [{ url }] };
  const order = await asha.order({ items: [['tea', 1]], fields: { uploadedDoc } });
  await expect(asha.place(order)).rejects.toMatchObject({ code: 'invalid' });
  for (const uploads of [[{ url: `https://elsewhere.example${url}` }], [{ url }, { url }]])
    await expect(asha.place({ ...order, uploadedDoc: { name: '', uploads } }, id)).rejects.toMatchObject({
      code: 'invalid',
    });
  expect(await asha.place(order, id)).toMatchObject({ uploadedDoc });

  const comments = `ordersCommentImgs/${id}/images/tea`;
  await Promise.all([upload(`${comments}/1.png`), upload(`${comments}/2.png`)]);
  const { products } = await asha.read(`orders/${id}`);
  expect(products[0]!.commentImgs).toHaveLength(2);
  await merge(`orders/${id}`, { products: Array(99).fill(products[0]) });
  // Each image goes to every line of the product, and the order must stay small enough for staff to update.
  const results = await Promise.all([3, 4, 5].map(name => upload(`${comments}/${name}.png`)));
  expect(results.filter(({ error }) => error === 'denied')).toHaveLength(2);
  await merge(`orders/${id}`, { status: 'Dispatched' });
  expect(await upload(`${comments}/6.png`)).toMatchObject({ error: 'denied' });
  await merge('orders/others', { orderId: 1, userId: ravi.uid, status: 'Pending' });
  expect(await upload('ordersCommentImgs/others/images/tea/1.png')).toMatchObject({ error: 'denied' });
  expect(await upload('orders/others/uploadedDoc/1.png')).toMatchObject({ error: 'denied' });
});

it('releases stock after a failed payment, except for unavailable units', async () => {
  await merge('payment/info', { autoConfirmOrder: true });
  await merge('products/honey', { ...product, prodName: 'Honey', prodPrice: 90, productQty: '5' });
  const placed = await asha.order({ items: [['honey', 3]], fields: { autoConfirmOrder: true } });
  const order = await asha.place(placed);
  expect(order.payment).toEqual({ completed: false, mode: null, details: null, status: 'pending' });
  expect(await stock('honey')).toBe('2');
  await merge(`orders/${order.id}`, { unavailable: { 0: 1 } });
  const failed = { completed: false, mode: null, details: null, status: 'failed' };
  await asha.write(`orders/${order.id}`, { payment: failed });
  expect(await stock('honey')).toBe('4');

  // The payment is abandoned.
  const another = await asha.place({ ...placed, msgId: 'another1' });
  await store.transaction((await expirePayment.work(another.id, server.backend))!);
  expect((await asha.read(`orders/${another.id}`)).payment.status).toBe('failed');
  expect(await stock('honey')).toBe('4');

  // The failed payment succeeds later.
  await merge(`orders/${order.id}`, { payment: { completed: true, status: 'completed' } });
  expect(await stock('honey')).toBe('2');
  await merge('payment/info', { autoConfirmOrder: false });
});

it('shows vendors their own lines without customer data', async () => {
  const order = await asha.place(
    await asha.order({
      items: [
        ['tea', 1],
        ['eggs', 1, '12'],
      ],
    }),
  );
  const { client, user } = await server.signIn('+919000000009');
  await merge(`users/${user.uid}`, { role: 'vendor' });
  await merge(`features/multiVendor/vendors/${user.uid}`, { name: 'Vera', active: true });
  await merge(`orders/${order.id}`, { vendorIds: [user.uid] });
  const list = (query: object) =>
    client.request<{ data: Order }[]>({ do: 'list', collection: 'orders', query: query as never });
  const [seen] = await list({ where: [['status', '==', 'Pending']] });
  expect(seen!.data.orderId).toBe(order.orderId);
  expect(Object.keys(seen!.data)).not.toContain('address');
  expect(seen!.data.products[0]).toEqual({ productId: 'tea' });

  // The vendor of the order's region serves what no other vendor sells.
  await merge(`features/multiVendor/vendors/${user.uid}`, { showUserDetails: true });
  await merge(`orders/${order.id}`, { vendorId: user.uid });
  const seenInRegion = async () => (await list({ where: [['status', '==', 'Pending']] }))[0]!.data;
  expect(await seenInRegion()).toMatchObject({ address: { city: 'Kochi' }, products: [{ name: 'Tea' }, {}] });
  expect(Object.keys((await seenInRegion()).products[1]!)).toEqual(['productId', 'vendorStatus']);
  await merge(`orders/${order.id}`, { products: order.products.slice(1) });
  expect(Object.keys(await seenInRegion())).not.toContain('address');

  for (const hidden of ['userId', 'productsPrice', 'products'])
    await expect(list({ orderBy: [hidden, 'ascending'] })).rejects.toMatchObject({ code: 'denied' });
});

it('gives unique numbers and does not oversell with fifty concurrent orders', async () => {
  await merge('products/rice', {
    ...product,
    prodName: 'Rice',
    prodPrice: 80,
    productQty: '90',
    stopWhenNoQty: true,
  });
  const shoppers = await Promise.all(
    Array.from({ length: 50 }, (_, place) => shopper(`+91910000${String(place).padStart(4, '0')}`)),
  );
  const orders = await Promise.all(shoppers.map(customer => customer.order({ items: [['rice', 2]] })));
  const placed = await Promise.allSettled(shoppers.map((customer, place) => customer.place(orders[place]!)));
  const stored = await store.list('orders', { where: [['productsPrice', '==', 160]] });
  expect(placed.filter(({ status }) => status === 'fulfilled')).toHaveLength(45);
  expect(new Set(stored.map(({ orderId }) => orderId)).size).toBe(45);
  expect(stored.every(({ orderId }) => Number(orderId) > 0)).toBe(true);
  expect(await stock('rice')).toBe('0');
});
