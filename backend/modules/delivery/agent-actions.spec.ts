import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { OrderStatusMessage } from '#domain/chat/chat-message';
import { endpoints } from '#domain/cloud/protocol';
import type { WithId } from '#domain/cloud/values';
import { agentPositionPath, type AgentPosition } from '#domain/delivery/agent-position';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import { awaitsNewAgent } from '#domain/delivery/delivery-status';
import type { Order, OrderStatus } from '#domain/order/order';
import { TestShopper } from '../orders/testing/test-shopper.ts';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';

type Shop = Awaited<ReturnType<typeof startPaymentShop>>;
type Customer = Awaited<ReturnType<Shop['addCustomer']>>;

const destination = { lat: 9.96, lng: 76.24 };
const position = { latitude: 9.95, longitude: 76.25 };

let shop: Shop;
let admin: TestShopper;
let agent: TestShopper;
let customer: Customer;
const callers: Record<string, TestShopper> = {};

async function addStaff(role: string, page?: string): Promise<TestShopper> {
  const user = await shop.addCustomer();
  await shop.merge(`users/${user.uid}`, { role });
  if (page)
    await shop.set(`features/managers/managersList/${user.uid}`, { active: true, permissions: [page] });
  if (role === 'vendor') await shop.set(`features/multiVendor/vendors/${user.uid}`, { active: true });
  return user;
}

beforeAll(async () => {
  shop = await startPaymentShop();
  callers['admin'] = admin = await addStaff('admin');
  callers['order manager'] = await addStaff('manager', 'admin-orders');
  callers['product manager'] = await addStaff('manager', 'admin-products');
  callers['other agent'] = await addStaff('deliveryAgent');
  callers['vendor'] = await addStaff('vendor');
  callers['customer'] = customer = await shop.addCustomer();
  callers['other shopper'] = await shop.addCustomer();
  callers['guest'] = new TestShopper(await shop.server.connect(), '');
});
beforeEach(async () => {
  await shop.resetSettings();
  callers['agent'] = agent = await addStaff('deliveryAgent');
});

const assign = ({ orderId }: Order, { uid }: TestShopper) =>
  admin.call('orders-assignDeliveryAgent', { orderId, agentId: uid });
const start = ({ orderId }: Order, caller = agent, deliveryLatLng = destination) =>
  caller.call('delivery-startDelivery', { orderId, deliveryLatLng });
const reject = ({ id }: WithId<Order>, caller = agent) => caller.call('delivery-rejectOrder', { id });
const change = ({ orderId }: Order, status: OrderStatus, caller = agent) =>
  caller.call('orders-changeStatus', { orderId, status });
const collectCash = ({ orderId }: Order) => agent.call('payments-updatePaymentComplete', { orderId });
const move = (data: object = position, caller = agent) => caller.write(agentPositionPath(agent.uid), data);
const readPosition = (caller: TestShopper) =>
  caller.client
    .request<{ data: AgentPosition } | null>({ do: 'read', path: agentPositionPath(agent.uid) })
    .then(
      found => (found ? { latitude: found.data.latitude, longitude: found.data.longitude } : undefined),
      () => undefined,
    );

/** Places a cash order and assigns it to the agent. */
async function placeAssigned(buyer = customer): Promise<WithId<Order>> {
  const productId = await shop.addProduct({ prodPrice: 100, productQty: '10' });
  const order = await buyer.place(
    await buyer.order({ items: [[productId, 1]], fields: { autoConfirmOrder: true } }),
  );
  await buyer.settle('payments-paymentWithCash', order.id);
  await assign(order, agent);
  return order;
}

async function readNotes({ orderId, userId }: Order): Promise<OrderStatusMessage[]> {
  const messages = await admin.client.request<{ data: OrderStatusMessage }[]>({
    do: 'list',
    collection: `chats/${userId}/messages`,
    query: { where: [['orderId', '==', orderId]], orderBy: ['createdAt', 'ascending'] },
  });
  // The request for a review follows a delivery at some later time.
  return messages.map(({ data }) => data).filter(({ type }) => type === 'order');
}

describe("the customer's default agent", () => {
  const listAssigned = async () => {
    const orders = await agent.client.request<{ id: string }[]>({
      do: 'list',
      collection: 'orders',
      query: { where: [['deliveryAgentId', '==', agent.uid]] },
    });
    return orders.map(({ id }) => id);
  };

  async function placeFor(autoConfirmOrder: boolean) {
    await shop.merge('payment/info', { autoConfirmOrder });
    const buyer = await shop.addCustomer();
    await shop.merge(`users/${buyer.uid}`, { defaultDeliveryAgentId: agent.uid });
    const productId = await shop.addProduct();
    const order = await buyer.order({ items: [[productId, 1]], fields: { autoConfirmOrder } });
    return {
      ...(await buyer.place(order)),
      pay: (id: string) => buyer.settle('payments-paymentWithCash', id),
    };
  }

  it.each([
    ['that staff confirm first', false],
    ['that its payment confirms', true],
  ])('gets an order %s once the customer has agreed to pay', async (_, autoConfirmOrder) => {
    const order = await placeFor(autoConfirmOrder);
    if (!autoConfirmOrder) await change(order, 'Confirmed', admin);
    expect(await listAssigned()).toEqual([]);
    await order.pay(order.id);
    expect(await listAssigned()).toEqual([order.id]);
    expect(await start(order)).toMatchObject({ success: true });
  });

  it('gets what is left of an order after its vendor has reported a shortage', async () => {
    const order = await placeFor(false);
    const products = order.products.map(line => ({
      ...{ ...line, quantity: 2 },
      vendorStatus: { id: 'vera', status: 'prepared', unavailableQty: 1 },
    }));
    await shop.merge(`orders/${order.id}`, { products });
    await change(order, 'Confirmed', admin);
    await order.pay(order.id);
    expect(await listAssigned()).toEqual([order.id]);
  });

  it('gets an order that was confirmed after its promised time', async () => {
    const order = await placeFor(false);
    const payment = { completed: true, mode: 'upiManual' };
    await shop.merge(`orders/${order.id}`, { scheduledDate: new Date(0), payment });
    await change(order, 'Confirmed', admin);
    expect(await listAssigned()).toEqual([order.id]);
  });

  it('gets an order for a day that was closed once staff open one of its times again', async () => {
    const order = await placeFor(false);
    const day = new Date(Date.now() + 24 * 60 * 60_000);
    const [morning, evening] = [
      { start: '09:00 AM', end: '12:00 PM' },
      { start: '04:00 PM', end: '07:00 PM' },
    ];
    const payment = { completed: true, mode: 'upiManual' };
    await shop.merge(`orders/${order.id}`, { scheduledDate: day, scheduledTime: morning, payment });
    const saveSlots = (isMorningOpen: boolean) =>
      shop.set(`features/delivery/manageSlots/${slotsDocumentId(day, 'Asia/Kolkata')}`, {
        slots: [
          { ...morning, active: isMorningOpen, orderLimit: 9, orderCreated: 0 },
          { ...evening, active: false, orderLimit: 9, orderCreated: 0 },
        ],
      });
    await saveSlots(false);
    await change(order, 'Confirmed', admin);
    expect(await listAssigned()).toEqual([]);
    // As many orders without a day as one query returns.
    const { database } = shop.store;
    await database.query(
      `insert into document select 'orders', '-' || n, '{"status":"Confirmed"}', 0 from generate_series(1, 5000) n`,
    );
    onTestFinished(async () => {
      await database.query(`delete from document where collection = 'orders' and id like '-%'`);
    });
    await saveSlots(true);
    await expect.poll(listAssigned).toEqual([order.id]);
  });

  it.each<[what: string, prepare: (order: WithId<Order>) => Promise<unknown>]>([
    ['another agent was chosen for', order => assign(order, callers['other agent']!)],
    ['is picked up at the store', ({ id }) => shop.merge(`orders/${id}`, { storePickupObj: { charges: 0 } })],
  ])('does not get an order that %s', async (_, prepare) => {
    const order = await placeFor(false);
    await prepare(order);
    await change(order, 'Confirmed', admin);
    await order.pay(order.id);
    expect((await shop.readOrder(order.id)).deliveryAgentId).not.toBe(agent.uid);
  });

  it.each([
    ['is blocked', () => shop.merge(`users/${agent.uid}`, { active: false })],
    ['gets another role', () => shop.merge(`users/${agent.uid}`, { role: 'user' })],
    ['is gone', () => shop.server.backend.store.transaction(tx => tx.delete(`users/${agent.uid}`))],
  ])('leaves the next orders to staff, marked, once the agent %s', async (_, deactivate) => {
    const order = await placeFor(true);
    await deactivate();
    await order.pay(order.id);
    expect(awaitsNewAgent(await shop.readOrder(order.id))).toBe(true);
    await assign(order, callers['other agent']!);
    expect(awaitsNewAgent(await shop.readOrder(order.id))).toBe(false);
  });

  it("gets a subscription's deliveries without a notification, because they are created at midnight", async () => {
    const sendToUser = vi.spyOn(shop.server.backend.push, 'sendToUser');
    const { pay: _, ...order } = await placeFor(true);
    const payment = { completed: true, mode: 'razorpay', details: null };
    const delivery = { orderId: null, status: 'Confirmed', payment, subscription: { id: 's1' } };
    await shop.set(`orders/${order.id}-delivery`, { ...order, ...delivery, ledger: undefined });
    expect(await listAssigned()).toEqual([`${order.id}-delivery`]);
    await assign(order, agent);
    const notified = () => sendToUser.mock.calls.filter(([uid]) => uid === agent.uid);
    await expect.poll(() => notified().map(([, { body }]) => body)).toEqual([`ORD${order.orderId}`]);
  });
});

describe('starting and rejecting', () => {
  it('starts a delivery once, and finishes it with the cash collected', async () => {
    const order = await placeAssigned();
    const started = { success: true, status: 'Dispatched' };
    expect(await Promise.all([start(order), start(order)])).toEqual([started, started]);
    expect(await shop.readOrder(order.id)).toMatchObject({
      deliveryStatus: 'inProgress',
      deliveryLatLng: destination,
    });
    await expect(reject(order)).rejects.toMatchObject({ code: 'conflict' });

    await collectCash(order);
    await change(order, 'Delivered');
    expect(await shop.readOrder(order.id)).toMatchObject({
      status: 'Delivered',
      deliveryStatus: 'delivered',
      payment: { completed: true },
    });
    const notes = await readNotes(order);
    expect(notes.slice(notes.findIndex(({ status }) => status === 'deliveryStarted'))).toMatchObject([
      { status: 'deliveryStarted', agentId: agent.uid, deliveryLatLng: destination },
      { status: 'Dispatched' },
      { status: 'Delivered' },
    ]);
  });

  it.each(['Rejected', 'Cancelled', 'Delivered', 'Returned'])(
    'neither starts nor rejects an order that is %s',
    async status => {
      const order = await placeAssigned();
      await shop.merge(`orders/${order.id}`, { status });
      expect(await start(order)).toEqual({ success: false, status });
      await expect(reject(order)).rejects.toMatchObject({ code: 'conflict' });
      expect(await shop.readOrder(order.id)).toMatchObject({ status, deliveryStatus: 'notStarted' });
    },
  );

  it('keeps an order that the agent has dispatched without starting it, until it is delivered', async () => {
    const order = await placeAssigned();
    await change(order, 'Dispatched');
    await expect(reject(order)).rejects.toMatchObject({ code: 'conflict' });
    expect(await change(order, 'Delivered')).toMatchObject({ success: true });
  });

  it('takes every action away from an agent who rejected the order, until it is assigned again', async () => {
    const order = await placeAssigned();
    await Promise.all([reject(order), reject(order)]);
    for (const action of [start, collectCash, () => change(order, 'Dispatched')])
      await expect(action(order)).rejects.toMatchObject({ code: 'not-found' });
    await assign(order, agent);
    expect(await start(order)).toMatchObject({ success: true });
  });

  it.each([
    ['guest', 'signed-out'],
    ['customer', 'denied'],
    ['vendor', 'denied'],
    ['admin', 'denied'],
    ['other agent', 'not-found'],
  ])('does not let the %s start or reject', async (name, code) => {
    const order = await placeAssigned();
    for (const action of [start, reject])
      await expect(action(order, callers[name])).rejects.toMatchObject({ code });
  });

  it('rejects a destination that is not on the globe', async () => {
    const order = await placeAssigned();
    await expect(start(order, agent, { lat: 91, lng: 0 })).rejects.toMatchObject({ code: 'invalid' });
  });
});

it.each<[string, (order: WithId<Order>) => Promise<unknown>]>([
  ['rejects', order => reject(order)],
  ['has delivered', order => start(order).then(() => change(order, 'Delivered'))],
])("gives the customer the agent's name and phone until the agent %s", async (_, end) => {
  const order = await placeAssigned();
  const contact = { name: 'Rahul', phoneNo: '+911' };
  await shop.merge(`users/${agent.uid}`, contact);
  const getContact = (caller: TestShopper) => caller.call('orders-getDeliveryAgent', { orderId: order.id });
  expect(await getContact(customer)).toEqual(contact);
  expect(await getContact(callers['other shopper']!)).toBeNull();
  await end(order);
  expect(await getContact(customer)).toBeNull();
});

it.each<[what: string, deactivate: () => Promise<unknown>]>([
  ['is blocked', () => admin.write(`block/${agent.uid}`, { deleteData: false })],
  ['gets another role', () => admin.write(`users/${agent.uid}`, { role: 'user' })],
])('returns the open orders of an agent who %s, so that staff choose another one', async (_, deactivate) => {
  const [waiting, started, delivered] = [await placeAssigned(), await placeAssigned(), await placeAssigned()];
  for (const order of [started, delivered]) await start(order);
  await change(delivered, 'Delivered');
  const rejected = await placeAssigned();
  await reject(rejected);

  await deactivate();
  for (const { id } of [waiting, started])
    await vi.waitFor(async () => expect((await shop.readOrder(id)).isAgentUnavailable).toBe(true));
  for (const { id } of [waiting, started, rejected])
    expect((await shop.readOrder(id)).deliveryStatus).toBe('rejected');
  expect(await shop.readOrder(rejected.id)).not.toHaveProperty('isAgentUnavailable');
  expect((await shop.readOrder(delivered.id)).deliveryStatus).toBe('delivered');
  expect(await readPosition(customer)).toBeUndefined();

  const successor = callers['other agent']!;
  await assign(started, successor);
  expect(await shop.readOrder(started.id)).not.toHaveProperty('isAgentUnavailable');
  expect(await start(started, successor)).toEqual({ success: true, status: 'Dispatched' });
  expect(await change(started, 'Delivered', successor)).toMatchObject({ success: true });
});

it('lets only agents and order staff read the custom labels', async () => {
  await shop.set('ordersMetaData/customLabel', { labels: ['North'] });
  const readers = ['agent', 'other agent', 'admin', 'order manager'];
  for (const [name, caller] of Object.entries(callers)) {
    const record = await caller.read('ordersMetaData/customLabel').catch(() => undefined);
    expect(record?.labels, name).toEqual(readers.includes(name) ? ['North'] : undefined);
  }
});

describe("the agent's position", () => {
  it('is readable by the agent, by staff who see orders and by the customer on the way', async () => {
    await start(await placeAssigned());
    await move();
    const readers = ['agent', 'admin', 'order manager', 'customer'];
    for (const [name, caller] of Object.entries(callers))
      expect(await readPosition(caller), name).toEqual(readers.includes(name) ? position : undefined);
  });

  it('hides a position from before the delivery started', async () => {
    const order = await placeAssigned();
    await move();
    expect(await readPosition(customer)).toBeUndefined();
    await start(order);
    expect(await readPosition(customer)).toEqual({});
  });

  it.each<[string, (order: Order) => Promise<unknown>]>([
    ['delivered', order => change(order, 'Delivered')],
    ['cancelled', order => change(order, 'Cancelled', admin)],
    ['reassigned', order => assign(order, callers['other agent']!)],
  ])('leaves an open subscription when the order is %s', async (_, end) => {
    const neighbor = await shop.addCustomer();
    const order = await placeAssigned();
    for (const started of [order, await placeAssigned(neighbor)]) await start(started);
    let rows: AgentPosition[] = [];
    await customer.client.watch<AgentPosition>(
      'agentPositions',
      { where: [['$id', '==', agent.uid]] },
      update => (rows = update),
    );
    await move();
    await vi.waitFor(() => expect(rows).toMatchObject([position]));

    await end(order);
    await vi.waitFor(() => expect(rows).toEqual([]));
    expect(await readPosition(customer)).toBeUndefined();
    expect(await readPosition(neighbor)).toEqual(position);
  });

  it("stays readable while another of the customer's orders is on the way", async () => {
    const orders = [await placeAssigned(), await placeAssigned()];
    for (const order of orders) await start(order);
    await move();
    await change(orders[0]!, 'Delivered');
    expect(await readPosition(customer)).toEqual(position);
  });

  it.each<[caller: string, data: object]>([
    ['guest', position],
    ['customer', position],
    ['other agent', position],
    ['admin', position],
    ['agent', { latitude: 91 }],
    ['agent', { longitude: '76' }],
    ['agent', { customerIds: ['someone'] }],
  ])('cannot be written by the %s as %j', async (name, data) => {
    await start(await placeAssigned());
    await expect(move(data, callers[name])).rejects.toThrow('You may not write');
  });
});

describe('a position that the phone sends in the background', () => {
  const validBody = JSON.stringify({ ...position, source: 'phone' });
  const send = async (caller: TestShopper, { body = validBody, hoursLater = 0 } = {}) => {
    const token = caller.uid && (await caller.client.request<string>({ do: 'identityToken' }));
    const headers = { Authorization: `Bearer ${token}` };
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + hoursLater * 3_600_000);
    const url = shop.server.baseUrl + endpoints.agentPosition;
    const { status } = await fetch(url, { method: 'POST', headers, body });
    clock.mockRestore();
    return status;
  };

  it('is saved for an agent, and for nobody else', async () => {
    for (const [name, caller] of Object.entries(callers))
      expect([name, await send(caller)]).toEqual([name, name.includes('agent') ? 204 : 403]);
    expect(await readPosition(agent)).toEqual(position);
  });

  it.each(['', 'null', '{"latitude": 91, "longitude": 0}', '{"latitude": 9}'])(
    'is rejected if it is %j',
    async body => expect(await send(agent, { body })).toBe(400),
  );

  it('is accepted for a day without a new token, which the app cannot request in the background', async () => {
    expect(await send(agent, { hoursLater: 20 })).toBe(204);
    expect(await send(agent, { hoursLater: 30 })).toBe(401);
  });
});
