import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { expect, it, onTestFinished } from 'vitest';
import { bookableDays } from '#domain/appointment/bookable-days';
import type { Order } from '#domain/order/order';
import { isPayable } from '#domain/order/order-balance';
import { PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import type { Rating } from '#domain/rating/rating';
import { productWith } from '#testing/product';
import { buildAddresses, demoUsers } from '#backend/demo/users';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { connectAs, startDemoServer } from '#backend/testing/demo-server';
import type { TestClient } from '#backend/testing/test-client';
import { commandSchema, runCommand } from './command.ts';
import { fromReadableJson } from './readable-json.ts';

const server = await startDemoServer();
const { store } = server.backend;
const guest = await connectAs('guest', server);
const shopper = new TestShopper(await connectAs('user', server), demoUsers.shopper.uid);

/** The shell examples of docs/records.md, by heading. */
const examples = new Map(
  readFileSync('docs/records.md', 'utf8')
    .split(/^## /m)
    .slice(1)
    .map(section => [section.split('\n')[0]!, /```sh\n(.*?)```/s.exec(section)![1]!]),
);

type RunExample = (placeholders?: Record<string, string>) => Promise<void>;

async function runExample(script: string, placeholders: Record<string, string> = {}): Promise<void> {
  for (const line of script.split('npm run documents -- ').slice(1)) {
    const [, action, path, json] = /^(\w+) (\S+)(?: '([^']*)')?\s*$/.exec(line)!;
    const command = {
      action,
      path: path!.replace(/[A-Z]+_ID/, name => placeholders[name]!),
      ...(json && { data: fromReadableJson(json) }),
    };
    await runCommand(commandSchema.parse(command), store);
  }
}

const list = async <T>(client: TestClient, collection: string, query: object = {}) =>
  (await client.request<{ id: string; data: T }[]>({ do: 'list', collection, query })).map(
    ({ id, data }) => ({ ...data, id }),
  );

/** Creates a shopper's account, and connects again after `change` has given it a role. */
async function signUpThen(phoneNo: string, change: (uid: string) => Promise<void>) {
  const { uid } = (await server.signIn(phoneNo)).user;
  await change(uid);
  return { uid, client: (await server.signIn(phoneNo)).client };
}

async function createJob(id: string): Promise<void> {
  const [job] = await list(await connectAs('admin', server), PICK_DROP_ORDERS);
  const user = { id: shopper.uid, name: 'Asha' };
  await store.transaction(tx =>
    tx.set(`${PICK_DROP_ORDERS}/${id}`, { ...job, user, status: 'pending', delivery: { cost: 80 } }),
  );
}

const checks: Record<string, (run: RunExample) => Promise<void>> = {
  async 'Feature flags'(run) {
    await run();
    expect(await server.backend.environment()).toMatchObject({ orderIdPrefix: 'VEL', multiVendor: true });
  },

  async 'Details of the shop'(run) {
    await run();
    expect(await shopper.read('settings/store')).toMatchObject({ notificationMessage: 'Closed on Monday' });
    expect(await shopper.read('settings/contactUs')).toMatchObject({ address: [{ heading: 'Our shop' }] });
    expect(await shopper.read('payment/info')).toMatchObject({ custom: { name: 'Bank transfer' } });
  },

  async 'Home page sections'(run) {
    await run();
    expect(
      await list(guest, 'widgets/favorites/products', { orderBy: ['sortedAt', 'descending'] }),
    ).toMatchObject([{ data: { prodName: 'Mango pickle' } }]);
    expect(await shopper.read('pages/homepage')).toMatchObject({ sections: [{}, { widgetID: 'favorites' }] });
  },

  async 'A form'(run) {
    await run();
    const submit = (formData: object) =>
      shopper.write(`forms/${randomUUID()}`, {
        widgetId: 'survey',
        userId: shopper.uid,
        createdAt: new Date(),
        formData,
      });
    await submit({ Email: 'asha@example.com', Size: 'M' });
    await expect(submit({ Email: 'asha@example.com', Size: 'S' })).rejects.toThrow();
  },

  async "Managers' rights"(run) {
    const { client } = await signUpThen('+919000000101', USER_ID => run({ USER_ID }));
    expect(await list(client, 'orders', { limit: 1 })).toHaveLength(1);
    await expect(client.write('brands/new', { name: 'New' })).rejects.toMatchObject({ code: 'denied' });
  },

  async 'Approving a customer'(run) {
    const { uid } = (await server.signIn('+919000000103')).user;
    const environment = await store.read('settings/environment');
    onTestFinished(() => store.transaction(tx => tx.set('settings/environment', environment!)));
    await store.transaction(tx => tx.merge('settings/environment', { appAccessOnApproval: true }));
    const addToWishlist = async () => {
      const { client } = await server.signIn('+919000000103');
      await client.write(`users/${uid}/wishlist/figs`, { productId: 'figs' });
    };
    await expect(addToWishlist()).rejects.toMatchObject({ code: 'denied' });
    await run({ USER_ID: uid });
    await addToWishlist();
  },

  async "A vendor's account"(run) {
    const { uid, client } = await signUpThen('+919000000102', USER_ID => run({ USER_ID }));
    const product = productWith({ vendorId: uid, brands: [] });
    await client.write('products/figs', { ...product, categories: ['fruit'] });
    await expect(client.write('products/cod', { ...product, categories: ['drinks'] })).rejects.toThrow();
    expect(await store.read('products/figs')).toMatchObject({ vendorName: 'Hill Farm', approved: false });
  },

  async 'Approving a product'(run) {
    const vendorId = demoUsers.vendor.uid;
    const product = productWith({ prodName: 'Dates', vendorId, approved: false, status: false });
    await store.transaction(tx => tx.set('products/dates', product));
    const listed = () => list(guest, 'products', { where: [['prodName', '==', 'Dates']] });
    expect(await listed()).toEqual([]);
    await run({ PRODUCT_ID: 'dates' });
    expect(await listed()).toHaveLength(1);
  },

  async 'Approving a rating'(run) {
    const count = async () => (await shopper.read('products/mango-pickle')).rating!.totalRatings;
    const rating = { rating: 5, review: '', userName: 'Bo', status: 'pending', createdAt: new Date() };
    await store.transaction(tx => tx.set('products/mango-pickle/ratings/bo', rating as Rating));
    const before = await count();
    await run({ USER_ID: 'bo' });
    expect(await count()).toBe(before + 1);
  },

  async 'Pricing a quotation'(run) {
    const request = await shopper.order({ items: [['mango-pickle', 1]] });
    const products = [{ productId: 'wedding-flowers', quantity: 1, orderType: 'quotation', price: 0 }];
    const { id, orderId } = await shopper.place({
      ...request,
      orderType: 'quotation',
      totalAmountToPaid: 0,
      products,
    } as unknown as Order);
    await run({ ORDER_ID: id });
    const admin = await connectAs('admin', server);
    await admin.request({
      do: 'call',
      name: 'orders-changeStatus',
      argument: { orderId, status: 'Confirmed' },
    });
    const order = await shopper.read(`orders/${id}`);
    expect([isPayable(order), order.totalAmountToPaid]).toEqual([true, 4200]);
  },

  async 'Price slabs'(run) {
    await run();
    const order = await shopper.order({ items: [['mango-pickle', 6]] });
    expect(order.products[0]).toMatchObject({ price: 110 });
  },

  async 'Prices without tax'(run) {
    await store.transaction(tx =>
      tx.set('products/lamp', productWith({ prodPrice: 100, discountedPrice: 0, gst: 8 })),
    );
    await run({ PRODUCT_ID: 'lamp' });
    expect(await shopper.order({ items: [['lamp', 1]] })).toMatchObject({ totalMrp: 108 });
  },

  async 'Free products'(run) {
    await run();
    const items = [['mango-pickle', 15]] as const;
    const order = await shopper.order({
      items,
      option: 'Express',
      fields: { autoConfirmOrder: true, freeProductsAdded: ['pickle'] },
    });
    const { products } = await shopper.place(order);
    expect(products).toContainEqual(
      expect.objectContaining({ productId: 'mango-pickle', orderType: 'free' }),
    );
  },

  async 'Delivery options'(run) {
    await run();
    const order = await shopper.order({ items: [['mango-pickle', 1]], option: 'Overnight' });
    expect(order.delivery).toBe(150);
  },

  async 'Pickup only'(run) {
    await run();
    const items = [['mango-pickle', 2]] as const;
    const fields = { autoConfirmOrder: true };
    await expect(shopper.place(await shopper.order({ items, fields }))).rejects.toThrow('not-deliverable');
    await shopper.place(await shopper.order({ items, fields, pickupCharges: 0 }));
  },

  async 'Delivery labels'(run) {
    const agent = await connectAs('deliveryAgent', server);
    const [{ id }] = (await list(agent, 'orders', { limit: 1 })) as [{ id: string }];
    await run({ ORDER_ID: id });
    expect(await agent.request({ do: 'read', path: 'ordersMetaData/customLabel' })).toMatchObject({
      data: { labels: ['Morning round'] },
    });
    expect(await store.read(`orders/${id}`)).toMatchObject({ label: 'Morning round' });
  },

  async 'Appointment schedules'(run) {
    await run({ PRODUCT_ID: 'candles' });
    const { appointment } = await shopper.read('products/candles');
    const { date, slots } = bookableDays(appointment!.schedules.single!, new Date(), 'Asia/Kolkata').at(-1)!;
    const book = (requestId: string) =>
      shopper.call('appointments-bookAppointment', {
        requestId,
        item: { id: 'candles' },
        schedule: { date, slot: slots[0] },
      });
    expect([await book('first'), await book('second')]).toEqual(['added', 'not_available']);
  },

  async 'Gateway keys'(run) {
    await run();
    expect(await server.backend.gateways.account('stripe')).toMatchObject({ kind: 'test', isActive: true });
    await expect(shopper.read('payment/stripe/private/keys')).rejects.toMatchObject({ code: 'denied' });
  },

  async 'Pick-and-drop prices'(run) {
    const [pickup, drop] = buildAddresses(demoUsers.shopper, new Date()).map(({ lat, lng }) => ({
      lat,
      lng,
    }));
    const cost = () => shopper.call<number>('pickDrop-getPickDropCost', { obj: { pickup, drop } });
    await store.transaction(tx => tx.merge('features/pickDrop', { costPerKm: 4 }));
    const before = await cost();
    await run();
    expect((await cost()) / before).toBeCloseTo(2, 1);
  },

  async 'Assigning a pick-and-drop job'(run) {
    await createJob('to-assign');
    await run({ JOB_ID: 'to-assign' });
    const where = [['delivery.agentId', '==', demoUsers.deliveryAgent.uid]];
    expect(await list(await connectAs('deliveryAgent', server), PICK_DROP_ORDERS, { where })).toContainEqual(
      expect.objectContaining({ id: 'to-assign', delivery: expect.objectContaining({ cost: 80 }) }),
    );
  },

  async 'Cancelling a pick-and-drop job'(run) {
    const balance = async () => (await shopper.read(`users/${shopper.uid}`)).wallet.balance;
    await createJob('to-cancel');
    const before = await balance();
    await run({ JOB_ID: 'to-cancel' });
    expect(await balance()).toBe(before + 80);
  },
};

it.each([...examples])('the example "%s" has the effect that it describes', (heading, script) =>
  checks[heading]!(placeholders => runExample(script, placeholders)),
);
