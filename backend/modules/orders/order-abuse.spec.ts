import { randomUUID } from 'node:crypto';
import { expect, it, vi } from 'vitest';
import { orderBalance } from '#domain/order/order-balance';
import { orderStatuses } from '#domain/order/order-status';
import type { OrderQuote } from '#domain/order/order-quote';
import type { AnyPath } from '#domain/cloud/document-types';
import { newUser } from '#domain/user/new-user';
import { housePosition, town } from '#backend/integrations/maps/fake/town';
import { MAX_MAPS_REQUESTS_PER_HOUR } from '#backend/services/maps-quota';
import { asCaller, callers } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { MAX_ORDERS_PER_HOUR } from './checkout/accept-order.ts';
import { homeAddress, TestShopper } from './testing/test-shopper.ts';

const server = await startTestServer();
const { store, maps } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));
const tea = { prodName: 'Tea', prodDesc: '', prodPrice: 100, productQty: '', status: true };
await merge('products/tea', tea);
await merge('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });

let lastNumber = 9_000_000_000;
async function createShopper(): Promise<TestShopper> {
  const phoneNo = `+91${++lastNumber}`;
  const { client, user } = await server.signIn(phoneNo);
  await merge(
    `users/${user.uid}`,
    newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date()),
  );
  return new TestShopper(client, user.uid);
}

const requestQuote = ({ client }: TestShopper, item: object = {}, address: object = homeAddress) =>
  client.request<OrderQuote>({
    do: 'call',
    name: 'orders-getOrderPaymentDetails',
    argument: { address, products: [{ productId: 'tea', quantity: 1, ...item }] },
  });

it('accepts one order per write, and a limited number per user and hour', async () => {
  const shopper = await createShopper();
  const order = await shopper.order({ items: [['tea', 1]] });
  const place = (count: number) =>
    shopper.client.request({
      do: 'write',
      writeId: randomUUID(),
      writes: Array.from({ length: count }, () => randomUUID()).map(id => ({
        kind: 'set',
        path: `orders/${id}`,
        data: { ...order, msgId: id },
      })),
    });
  await expect(place(2)).rejects.toMatchObject({ code: 'too-many' });
  for (let count = 0; count < MAX_ORDERS_PER_HOUR; count++) await place(1);
  await expect(place(1)).rejects.toMatchObject({ code: 'too-many' });
});

it('limits the notes of an order, which staff load with their lists', async () => {
  const shopper = await createShopper();
  const order = await shopper.order({ items: [['tea', 1]] });
  const products = order.products.flatMap(line => Array(11).fill({ ...line, commentMsg: 'x'.repeat(2000) }));
  await expect(shopper.place({ ...order, products })).rejects.toMatchObject({ code: 'too-large' });
});

it('stores only known fields in a quote, and bounds what the quotes of a user occupy', async () => {
  const shopper = await createShopper();
  const { quoteId } = await requestQuote(shopper, { padding: 'unknown' });
  expect(JSON.stringify(await store.read(`quotes/${quoteId}`))).not.toContain('padding');
  const large = { description: 'x'.repeat(3_000_000) };
  for (let count = 0; count < 3; count++) await requestQuote(shopper, large);
  await expect(requestQuote(shopper, large)).rejects.toMatchObject({ code: 'too-many' });
});

it.each([{ status: false }, { inactiveByVendor: true }])(
  'rejects an option of a product with %o',
  async fields => {
    const shopper = await createShopper();
    await store.transaction(tx => tx.set('products/mug', tea));
    await merge('products/mug/options/red', { ...tea, parentId: 'mug' });
    const createOrder = () =>
      shopper.order({ lines: [{ productId: 'red', parentProductId: 'mug', quantity: 1 }] });
    await shopper.place(await createOrder());
    await merge('products/mug', fields);
    await expect(shopper.place(await createOrder())).rejects.toThrow('order-changed');
  },
);

it.each(orderStatuses)(
  'shows another agent what is due for a %s order, and its customer only while it can be a parcel',
  async status => {
    const shopper = await createShopper();
    const { id, orderId, payment } = await shopper.place(await shopper.order({ items: [['tea', 1]] }));
    const cancelData = { reason: '', by: 'Asha (User)' };
    const ledger = { stock: [], coupon: '', freeProducts: [], slot: null, paid: { online: 50 } };
    const uploadedDoc = { name: 'Prescription', uploads: [{ url: '/files/prescription.jpg' }] };
    await merge(`orders/${id}`, {
      ...{ status, deliveryAgentId: callers.agent.uid, cancelData, ledger },
      ...{ uploadedDoc, invoice: { status: 'generated', url: '/files/invoice.pdf' } },
      payment: { ...payment, screenshot: '/files/bank-account.png' },
    });
    const where = [['orderId', '==', orderId]] as const;
    const showsCustomer = async (uid: string) => {
      const [order] = await asCaller(store, { ...callers.agent, uid }).list('orders', { where });
      expect(order).toMatchObject({ orderId, status });
      expect(orderBalance(order!)).toEqual(orderBalance((await store.read(`orders/${id}`))!));
      expect(JSON.stringify(order)).not.toContain('/files/');
      return /Asha|Princess Street|\+919/.test(JSON.stringify(order));
    };
    const isParcel = ['Confirmed', 'Dispatched'].includes(status);
    expect(await showsCustomer(callers.agent.uid)).toBe(true);
    expect(await showsCustomer('other')).toBe(isParcel);
    const replaced = { status: 'Pending', payment, paid: {} };
    const claim = { mode: 'upiManual', amount: 50, screenshot: '/files/bank-account.png', replaced };
    await merge(`orders/${id}`, { payment: { completed: true }, claim });
    expect(await showsCustomer('other')).toBe(isParcel);
    await expect(
      asCaller(store, callers.agent).list('orders', { where: [...where, ['address.phoneNo', '>', '+915']] }),
    ).rejects.toMatchObject({ code: 'denied' });
  },
);

it('prices delivery by the geocoded address, whatever position the client sends, and geocodes it once', async () => {
  const storePosition = housePosition(town.streets[0]!, 1);
  await merge('settings/store', { storeAddress: storePosition });
  await merge('features/delivery', { isKmBasedDelivery: true, chargesPerKm: '100' });
  const shopper = await createShopper();
  const geocode = vi.spyOn(maps, 'geocode');
  const address = { ...homeAddress, address: `5, ${town.streets[9]!.name}` };
  // The forged request comes first, so that a cached distance cannot hide it.
  const forged = await requestQuote(shopper, {}, { ...address, ...storePosition });
  const honest = await requestQuote(shopper, {}, address);
  expect(honest.delivery.deliveryCost).toBeGreaterThan(40);
  expect(forged.delivery).toEqual(honest.delivery);
  expect(geocode).toHaveBeenCalledOnce();
});

it("limits a user's maps requests across all functions", async () => {
  await merge('features/delivery', { isKmBasedDelivery: true });
  await merge('settings/store', { storeAddress: { lat: 10, lng: 76 } });
  const shopper = await createShopper();
  const geocode = { do: 'call', name: 'location-getLatLngFromAddress', argument: { city: 'Kochi' } } as const;
  await Promise.all(
    Array.from({ length: MAX_MAPS_REQUESTS_PER_HOUR }, () => shopper.client.request(geocode)),
  );
  await expect(shopper.client.request(geocode)).rejects.toMatchObject({ code: 'too-many' });
  await expect(requestQuote(shopper)).rejects.toMatchObject({ code: 'too-many' });
});
