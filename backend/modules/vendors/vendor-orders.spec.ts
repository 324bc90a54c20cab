import { beforeAll, describe, expect, it } from 'vitest';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { VendorLineStatus } from '#domain/order/order-line';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { TestShopper, type OrderInput } from '../orders/testing/test-shopper.ts';
import { defaultPaymentInfo, startPaymentShop } from '../payments/testing/payment-shop.ts';

let shop: Awaited<ReturnType<typeof startPaymentShop>>;
let customer: Awaited<ReturnType<typeof shop.addCustomer>>;
let admin: TestShopper;
let baker: TestShopper;
let farmer: TestShopper;
let items: NonNullable<OrderInput['items']>;
const others: Record<string, TestShopper> = {};

async function addUser(role: string, vendor?: object): Promise<TestShopper> {
  const user = await shop.addCustomer();
  await shop.merge(`users/${user.uid}`, { role });
  if (vendor) await shop.set(`features/multiVendor/vendors/${user.uid}`, { name: 'Vera', ...vendor });
  return user;
}

beforeAll(async () => {
  shop = await startPaymentShop();
  customer = await shop.addCustomer({ balance: 700, cashback: 0 });
  admin = await addUser('admin');
  baker = await addUser('vendor', { active: true, showUserDetails: true });
  farmer = await addUser('vendor', { active: true });
  Object.assign(others, {
    admin,
    customer,
    agent: await addUser('deliveryAgent'),
    guest: new TestShopper(await shop.server.connect(), ''),
    'inactive vendor': await addUser('vendor', { active: false }),
    'vendor without lines': await addUser('vendor', { active: true, showUserDetails: true }),
  });
  const add = (prodPrice: number, vendorId: string) =>
    shop.addProduct({ prodPrice, vendorId, productQty: '999' });
  items = [
    [await add(100, baker.uid), 3],
    [await add(50, farmer.uid), 4],
    [await add(20, baker.uid), 1],
    [await add(180, ''), 1],
  ];
});

/** Places an order of 700: lines 0 and 2 are the baker's, line 1 is the farmer's and line 3 the shop's. */
async function place(autoConfirmOrder = false): Promise<WithId<Order>> {
  await shop.set('payment/info', { ...defaultPaymentInfo, autoConfirmOrder });
  return customer.place(await customer.order({ items, fields: { autoConfirmOrder } }));
}

const report = (vendor: TestShopper, { id }: WithId<Order>, status: VendorLineStatus, unavailable = {}) =>
  vendor.call('vendors-setVendorStatus', { orderDocId: id, status, unavailable });
const changeStatus = ({ orderId }: Order, status: string) =>
  admin.call('orders-changeStatus', { orderId, status });

async function summarize({ id }: WithId<Order>) {
  const { products, vendors, totalAmountToPaid } = await shop.readOrder(id);
  return {
    lines: products.map(({ vendorStatus: line }) => line && `${line.status} ${line.unavailableQty}`),
    shares: vendors!.map(({ status }) => status),
    total: totalAmountToPaid,
  };
}

it('charges what is in the parcel if the shop dispatches after the vendor has only saved a shortage', async () => {
  const order = await place();
  await changeStatus(order, 'Confirmed');
  await report(baker, order, 'notSet', { 0: 2 });
  expect(await summarize(order)).toMatchObject({ total: 700 });
  expect(await changeStatus(order, 'Dispatched')).toMatchObject({ success: true });
  expect(await summarize(order)).toMatchObject({ total: 500 });
  expect((await shop.readOrder(order.id)).unavailable).toMatchObject({ 0: 2 });
});

describe('reports', () => {
  it('keeps both reports when two vendors answer at the same moment, and lowers the total once', async () => {
    const order = await place();
    const answer = () => [report(baker, order, 'prepared', { 0: 1 }), report(farmer, order, 'prepared')];
    await Promise.all([...answer(), ...answer()]);
    expect(await summarize(order)).toEqual({
      lines: ['prepared 1', 'prepared 0', 'prepared 0', undefined],
      shares: ['prepared', 'prepared'],
      total: 600,
    });

    await Promise.all([report(baker, order, 'dispatched'), changeStatus(order, 'Confirmed')]);
    expect(await summarize(order)).toMatchObject({ shares: ['dispatched', 'prepared'], total: 600 });
    expect(await shop.readOrder(order.id)).toMatchObject({ status: 'Confirmed', unavailablePrice: 100 });
  });

  it('lets a vendor correct a saved quantity, but not restore a cancelled line', async () => {
    const order = await place();
    await report(baker, order, 'notSet', { 0: 2, 2: 1 });
    await report(farmer, order, 'notSet');
    expect(await summarize(order)).toEqual({
      lines: ['notSet 2', 'notSet 0', 'cancelled 1', undefined],
      shares: ['partiallyCancelled', 'partiallyCancelled'],
      total: 680,
    });

    await report(baker, order, 'prepared', { 0: 0, 2: 0 });
    expect(await summarize(order)).toMatchObject({
      lines: ['prepared 0', 'notSet 0', 'cancelled 1', undefined],
      total: 680,
    });
  });

  it('does not deduct again what staff have marked unavailable', async () => {
    const order = await place();
    await admin.call('orders-saveUnavailableProducts', {
      orderId: order.orderId,
      unavailable: { 0: 2, 1: 1 },
    });
    expect((await baker.read(`orders/${order.id}`)).unavailable).toEqual({ 0: 2, 2: 0 });
    await report(baker, order, 'prepared', { 0: 1 });
    await report(farmer, order, 'prepared', { 1: 2 });
    expect(await summarize(order)).toMatchObject({ total: 400 });
  });

  it('refunds a cancelled share of a prepaid order on delivery', async () => {
    const order = await place(true);
    await customer.settle('payments-completePaymentWithWallet', order.id, { walletAmount: 700 });
    await report(farmer, order, 'cancelled');
    expect(await summarize(order)).toMatchObject({ shares: ['notSet', 'cancelled'], total: 700 });
    await moveOrder(admin, order, 'Dispatched', 'Delivered');
    expect(await customer.balances()).toEqual([200, 0]);
  });

  it('takes nothing out of an order that is on its way, which the customer cannot cancel once a vendor has handed over', async () => {
    const order = await place();
    for (const status of ['prepared', 'dispatched'] as const) await report(baker, order, status);
    expect(await customer.cancelOrder(order)).toMatchObject({ success: false });
    await moveOrder(admin, order, 'Confirmed', 'Dispatched');
    for (const [status, unavailable] of [
      ['cancelled'],
      ['notSet', { 1: 1 }],
      ['prepared', { 1: 1 }],
    ] as const)
      await expect(report(farmer, order, status, unavailable)).rejects.toMatchObject({ code: 'conflict' });
    await report(farmer, order, 'prepared');
    expect(await summarize(order)).toMatchObject({ shares: ['dispatched', 'prepared'], total: 700 });
  });

  it.each<[string, VendorLineStatus | 'Rejected' | undefined, VendorLineStatus, object, string]>([
    ["another vendor's line", undefined, 'notSet', { 1: 1 }, 'invalid'],
    ["the shop's line", undefined, 'notSet', { 3: 1 }, 'invalid'],
    ['more than was ordered', undefined, 'notSet', { 0: 4 }, 'invalid'],
    ['a negative quantity', undefined, 'notSet', { 0: -1 }, 'invalid'],
    ['dispatching before preparing', undefined, 'dispatched', {}, 'conflict'],
    ['cancelling a prepared share', 'prepared', 'cancelled', {}, 'conflict'],
    ['other quantities for a prepared share', 'prepared', 'prepared', { 0: 1 }, 'conflict'],
    ['preparing a cancelled share', 'cancelled', 'prepared', {}, 'conflict'],
    ['a report on a closed order', 'Rejected', 'prepared', {}, 'conflict'],
  ])('rejects %s', async (_, earlier, status, unavailable, code) => {
    const order = await place();
    if (earlier)
      await (earlier === 'Rejected' ? changeStatus(order, earlier) : report(baker, order, earlier));
    const before = await summarize(order);
    await expect(report(baker, order, status, unavailable)).rejects.toMatchObject({ code });
    expect(await summarize(order)).toEqual(before);
  });
});

describe('access', () => {
  let order: WithId<Order>;
  beforeAll(async () => void (order = await place()));
  const listEntries = (caller: TestShopper) =>
    caller.client.request({
      do: 'list',
      collection: `features/multiVendor/vendors/${baker.uid}/orders`,
      query: {},
    });

  it.each([
    ['admin', 'denied'],
    ['customer', 'denied'],
    ['agent', 'denied'],
    ['guest', 'signed-out'],
    ['inactive vendor', 'denied'],
    ['vendor without lines', 'not-found'],
  ])("lets no %s report or read a vendor's order list", async (name, code) => {
    await expect(report(others[name]!, order, 'cancelled')).rejects.toMatchObject({ code });
    await expect(listEntries(others[name]!)).rejects.toMatchObject({
      code: expect.stringMatching(/denied|signed-out/),
    });
  });

  it('lets vendors read their order list, but not write the order', async () => {
    expect(await listEntries(baker)).toContainEqual(expect.objectContaining({ id: order.id }));
    await expect(baker.write(`orders/${order.id}`, { vendors: [] })).rejects.toMatchObject({
      code: 'denied',
    });
  });

  it('shows the destination only to a vendor of the order with showUserDetails', async () => {
    const read = (vendor: TestShopper, id = order.id) => vendor.read(`orders/${id}`);
    expect(await read(baker)).toMatchObject({ address: { name: 'Asha', phoneNo: order.address.phoneNo } });
    expect(JSON.stringify(await read(farmer))).not.toMatch(/Asha|Princess|\+91/);
    expect(await read(others['vendor without lines']!)).toEqual({ id: order.id });

    const pickup = await place();
    const storePickupObj = { charges: 0, storeAddress: { address: 'Market Road' } };
    await shop.merge(`orders/${pickup.id}`, { storePickupObj });
    expect(await read(baker, pickup.id)).toMatchObject({ storePickupObj });
    expect(await read(baker, pickup.id)).not.toHaveProperty('address');

    await shop.merge(`features/multiVendor/vendors/${baker.uid}`, { showUserDetails: false });
    await expect.poll(() => read(baker)).not.toHaveProperty('address');
  });
});
