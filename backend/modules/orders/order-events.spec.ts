import { randomUUID } from 'node:crypto';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import { awaitsNewAgent } from '#domain/delivery/delivery-status';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import { owedByHand } from '#domain/order/order-balance';
import { findOrderObstacles } from '#domain/order/order-obstacles';
import { isOpenOrder, type OrderStatus } from '#domain/order/order-status';
import { nextStatuses } from '#domain/order/status-transitions';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import type { VendorLineStatus } from '#domain/order/order-line';
import type { Product } from '#domain/product/product';
import { awaitsFirstDay } from '#domain/subscription/ordered-days';
import { createPlan } from '#domain/subscription/subscription-plan';
import { toShopTime } from '#domain/time/shop-clock';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { paymentProofPath } from '../payments/payments.uploads.ts';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';
import { readShopNow } from './read-shop-now.ts';
import { homeAddress } from './testing/test-shopper.ts';

/*
 * Every kind of order meets every event. A cell says what staff find marked after the event, how the order ends if everybody then
 * does what the app offers, and what the customer has paid in the end. Every order is for three units at 100.
 */

const shop = await startPaymentShop();
const { store } = shop;
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;
const TIME_ZONE = 'Asia/Kolkata';
const DAY_MS = 24 * 60 * 60_000;
const BALANCE = 1000;

async function addStaff(role: string): Promise<Customer> {
  const user = await shop.addCustomer();
  await shop.merge(`users/${user.uid}`, { role });
  return user;
}
const admin = await addStaff('admin');
const vendor = await addStaff('vendor');
await shop.merge('settings/environment', { multiVendor: true });
await shop.set('features/multiVendor', { active: true });
const setVendorActive = (active: boolean) =>
  shop.set(`features/multiVendor/vendors/${vendor.uid}`, { name: 'Vera', active });

const products = { tea: '', milk: '', sofa: '', cup: '' };
beforeEach(async () => {
  await setVendorActive(true);
  await resetCustomers();
  await shop.resetSettings();
  await shop.set('settings/store', { storeAddress: { address: '21, Market Road' } });
  await shop.merge('payment/info', { upiManual: { active: true, upiId: 'shop@upi', qrCode: '' } });
  await shop.set('features/delivery', {
    ...{ isAllowAllPincodes: true, isStorePickup: true, defaultDeliveryAmt: '0' },
  });
  const range = { min: 1, max: 10 };
  await shop.set('settings/subscription', {
    ...{ isActive: true, isCashAllowed: true },
    ...{ dailyDeliveries: range, weeklyDeliveries: range, monthlyDeliveries: range },
  });
  const plans = [100, 300].map(price => ({ months: price / 100, price, discountedPrice: price }));
  await shop.set('features/membership', { active: true, name: 'Club', plans });
  const add = (fields: Partial<Product> = {}) =>
    shop.addProduct({ prodPrice: 100, gst: 0, productQty: '', vendorId: vendor.uid, ...fields });
  products.tea = await add();
  products.milk = await add({
    subscription: { isAllowed: true, dailyDiscount: 0, weeklyDiscount: 0, monthlyDiscount: 0 },
  });
  products.sofa = await add({ productType: 'quotation' });
  products.cup = await add({ vendorId: '' });
  await shop.set('settings/freeProductsLimit', { active: true });
  await shop.set('settings/freeProductsLimit/limits/cup', {
    ...{ active: true, orderAmount: 10, perUser: 100, product: { id: products.cup, type: 'default' } },
  });
});

type Text<T> = Extract<T, string>;
/** A new type of order or line needs its row. Appointments are booked, not ordered. */
type Kind =
  | 'goods'
  | 'pickup'
  | 'goods and membership'
  | 'goods in cash'
  | 'day in cash'
  | `${Text<Order['orderType']>} order`
  | `${Exclude<Text<CartItem['orderType']>, 'appointment' | 'quotation'>} line`;

/** What an order holds before its payment. The days of a subscription are agreed before they get an order. */
const kinds: Record<Kind, (customer: Customer) => Promise<string>> = {
  goods: customer => place(customer, { items: [[products.tea, 3]] }),
  'goods in cash': customer => place(customer, { items: [[products.tea, 3]] }),
  pickup: customer => place(customer, { items: [[products.tea, 3]], pickupCharges: 0 }),
  'goods and membership': customer =>
    place(customer, { items: [[products.tea, 2]], lines: [membership(100)] }),
  'free line': customer =>
    place(customer, { items: [[products.tea, 3]], fields: { freeProductsAdded: ['cup'] } }),
  'membership line': customer => place(customer, { lines: [membership(300)] }),
  'subscription line': customer => place(customer, { lines: [subscription(3, 1)] }),
  'quotation order': async customer => {
    const fields = { orderType: 'quotation' } as const;
    const id = await place(customer, { items: [[products.sofa, 3]], fields });
    // Staff agree the prices outside the app.
    const [line] = (await shop.readOrder(id)).products;
    const amounts = { productsPrice: 300, totalMrp: 300, totalAmountToPaid: 300 };
    await shop.merge(`orders/${id}`, { products: [{ ...line, price: 100, mrpPrice: 100 }], ...amounts });
    return id;
  },
  'subscription order': async customer => {
    const id = await place(customer, { lines: [subscription(2, 3)] });
    await pay({ kind: 'subscription line', customer, id });
    return orderToday(customer);
  },
  'day in cash': async customer => {
    const plan = {
      ...subscription(2, 3).subData!,
      product: { productId: products.milk },
      amountPayable: 600,
    };
    await customer.call('subscriptions-payWithCash', {
      requestId: randomUUID(),
      plan: { ...plan, address: homeAddress, billingAddress: homeAddress },
    });
    return orderToday(customer);
  },
};

const names = Object.keys(kinds) as Kind[];
/** One for each kind of order. Signing in takes as long as all that follows, so they return for every event. */
const customers = await Promise.all(names.map(() => shop.addCustomer({ balance: BALANCE, cashback: 0 })));
const newUsers = await Promise.all(customers.map(async ({ uid }) => (await store.read(`users/${uid}`))!));

/** Leaves the customers nothing but their balance. */
async function resetCustomers(): Promise<void> {
  await store.transaction(async tx => {
    for (const collection of ['subscriptions', 'orders'] as const)
      for (const { id } of await tx.list(collection)) await tx.delete(`${collection}/${id}`);
    for (const user of newUsers) await tx.set(`users/${user.id}`, user);
  });
}

async function place(customer: Customer, input: Parameters<Customer['order']>[0]): Promise<string> {
  const autoConfirmOrder = input.fields?.orderType !== 'quotation';
  const order = await customer.order({ ...input, fields: { autoConfirmOrder, ...input.fields } });
  return (await customer.place(order)).id;
}

const membership = (price: number) =>
  ({
    ...{ name: 'Club', price, quantity: 1, orderType: 'membership' },
    membershipSettings: { plan: { months: price / 100 } },
  }) as Partial<CartItem>;

function subscription(length: number, qtyPerDay: number): Partial<CartItem> {
  const subData = createPlan({ type: 'daily', length, qtyPerDay });
  return { productId: products.milk, quantity: length * qtyPerDay, orderType: 'subscription', subData };
}

/** Creates the order of the subscription's first day now. */
async function orderToday({ uid }: Customer): Promise<string> {
  const [{ id } = { id: '' }] = await store.list('subscriptions', { where: [['userId', '==', uid]] });
  const day = toShopTime(new Date(), TIME_ZONE).day;
  // At any hour at which the test runs, the time of this delivery is not over.
  const deliverySlot = { start: '12:00 AM', end: '12:00 AM' };
  await shop.merge(`subscriptions/${id}`, { ordersAt: [day, '2999-01-01'], deliverySlot });
  await store.transaction(tx => tx.enqueue('createDeliveryOrder', { subscriptionId: id, day }));
  const findOrder = () => store.list('orders', { where: [['subscription.id', '==', id]] });
  return (await vi.waitUntil(async () => (await findOrder())[0], { timeout: 20_000 })).id;
}

/** Pays as the kind says, or with the wallet. What the app offers no payment for is recorded by staff. */
async function pay({ kind, customer, id }: Sale): Promise<void> {
  const { status, orderId, totalAmountToPaid: walletAmount } = await shop.readOrder(id);
  if (kind === 'quotation order') {
    if (status === 'Pending') await change(id, 'Confirmed');
    await admin.call('payments-updatePaymentComplete', { orderId });
  } else if (kind === 'goods in cash') await customer.settle('payments-paymentWithCash', id);
  else if (kind !== 'subscription order' && kind !== 'day in cash')
    await customer.settle('payments-completePaymentWithWallet', id, { walletAmount });
}

const change = async (id: string, status: OrderStatus) => moveOrder(admin, await shop.readOrder(id), status);

/** Orders without goods complete themselves in the background. */
const completed = () =>
  vi.waitUntil(
    async () => !(await store.database.query(`select id from job where name = 'completeOrder'`)).length,
    { timeout: 20_000 },
  );

/** Staff move the order on until there is nothing left to do. */
async function deliver(id: string): Promise<void> {
  for (let order = await shop.readOrder(id); isOpenOrder(order); order = await shop.readOrder(id)) {
    if (awaitsFirstDay(order)) return;
    await change(id, nextStatuses(order, 'admin').at(-1)!);
  }
}

async function callOff(id: string, status: 'Cancelled' | 'Returned'): Promise<void> {
  if (status === 'Cancelled' && isOpenOrder(await shop.readOrder(id))) return change(id, 'Cancelled');
  await deliver(id);
  const refundAmount = 300;
  expect(await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount })).toEqual({
    status: true,
  });
}

async function findMarks(id: string): Promise<string[]> {
  const order = { ...(await shop.readOrder(id)), id };
  const { active } = (await store.read(`features/multiVendor/vendors/${vendor.uid}`))!;
  const obstacles = await store.transaction(async tx =>
    findOrderObstacles(order, { ...(await readShopNow(order, tx)), isVendorActive: () => active }),
  );
  return [
    ...Object.values(obstacles),
    ...(awaitsNewAgent(order) ? ['agent'] : []),
    ...(order.claim && !obstacles.money ? ['claimed'] : []),
    ...(owedByHand(order) ? ['refund'] : []),
  ];
}

/** What the customer has paid in all, less what they get back. */
async function sumPaid(customer: Customer): Promise<number> {
  const orders = await store.list('orders', { where: [['userId', '==', customer.uid]] });
  const byHand = orders.map(order => (order.ledger?.paid?.other ?? 0) - owedByHand(order));
  return roundMoney(BALANCE - (await customer.balances())[0] + sum(byHand));
}

/** The vendor reports on their goods, of which `missing` units are not there. */
async function report(id: string, status: VendorLineStatus, missing = 0): Promise<void> {
  const line = (await shop.readOrder(id)).products.findIndex(({ vendorId }) => vendorId === vendor.uid);
  await vendor.call('vendors-setVendorStatus', {
    ...{ orderDocId: id, status, unavailable: missing ? { [line]: missing } : {} },
  });
}

interface Sale {
  kind: Kind;
  id: string;
  customer: Customer;
}
type Cell = `${string} → ${OrderStatus}, pays ${number}` | 'cannot happen';
type OtherEvent =
  | 'the customer cancels'
  | 'staff confirm it unpaid'
  | 'one unit returned'
  | 'a vendor lacks one unit'
  | 'a vendor saves that one unit is missing'
  | 'a vendor cancels'
  | 'the vendor is switched off'
  | 'the products are withdrawn'
  | 'the products are withdrawn before the payment'
  | 'the day is closed'
  | 'the day passes'
  | 'the shop closes'
  | 'the customer is blocked'
  | 'the agent is blocked'
  | 'a claimed payment is refused'
  | 'a claimed payment is accepted';
interface Event {
  /** Happens before the payment. The days of a subscription have been agreed by then. */
  isBeforePayment?: true;
  happen: (sale: Sale) => Promise<unknown>;
  /** What everybody does about it. Without it, staff deliver the order. */
  answer?: (sale: Sale) => Promise<unknown>;
  cell: Cell;
  others?: Partial<Record<Kind, Cell>>;
}

/** A membership is complete as soon as it is paid, and a subscription's purchase has nothing to deliver before its first day. */
const neverDelivered = { 'membership line': 'cannot happen', 'subscription line': 'cannot happen' } as const;
const merge =
  (fields: object) =>
  ({ id }: Sale): Promise<unknown> =>
    shop.merge(`orders/${id}`, fields);
/** They hold nothing that somebody has to pack. */
const withoutGoods = (cell: Cell) => ({ 'membership line': cell, 'subscription line': cell });
/** A subscription's day is confirmed from the start. */
const withoutDays = { 'subscription order': 'cannot happen', 'day in cash': 'cannot happen' } as const;
/** Staff have taken the money outside the app, and give it back in the same way. */
const paidByHand = { 'quotation order': 'refund → Cancelled, pays 0' } as const;
const tomorrow = new Date(Date.now() + DAY_MS);

/** A new status needs its column. */
const events: Record<OrderStatus | OtherEvent, Event> = {
  Pending: {
    isBeforePayment: true,
    happen: merge({ payment: { status: 'failed' } }),
    answer: pay,
    cell: ' → Delivered, pays 300',
    others: withoutDays,
  },
  Rejected: {
    isBeforePayment: true,
    happen: ({ id }) => change(id, 'Rejected'),
    cell: ' → Rejected, pays 0',
    others: withoutDays,
  },
  Confirmed: { happen: async () => {}, cell: ' → Delivered, pays 300' },
  Cancelled: {
    happen: ({ id }) => callOff(id, 'Cancelled'),
    cell: ' → Cancelled, pays 0',
    others: { ...paidByHand, 'membership line': ' → Returned, pays 0' },
  },
  Dispatched: {
    happen: async ({ id }) => {
      await change(id, 'Dispatched');
      await callOff(id, 'Cancelled');
    },
    cell: ' → Cancelled, pays 0',
    others: { ...paidByHand, ...neverDelivered },
  },
  Delivered: { happen: ({ id }) => deliver(id), cell: ' → Delivered, pays 300' },
  Returned: {
    happen: ({ id }) => callOff(id, 'Returned'),
    cell: ' → Returned, pays 0',
    others: { 'subscription line': 'cannot happen' },
  },
  'the customer cancels': {
    isBeforePayment: true,
    happen: async ({ id, customer }) => {
      expect(await customer.cancel(id)).toMatchObject({ success: true });
    },
    cell: ' → Cancelled, pays 0',
    // Staff reject a request for quotation.
    others: { ...withoutDays, 'quotation order': 'cannot happen' },
  },
  'staff confirm it unpaid': {
    isBeforePayment: true,
    happen: ({ id }) => change(id, 'Confirmed'),
    answer: pay,
    cell: 'unpaid → Delivered, pays 300',
    others: withoutDays,
  },
  'one unit returned': {
    happen: async ({ id }) => {
      await deliver(id);
      const refund = { order: { id }, returned: { 0: 1 }, refundAmount: 100, toWallet: false };
      expect(await admin.call('orders-returnOrderByAdmin', refund)).toEqual({ status: true });
    },
    cell: 'refund → Delivered, pays 200',
    // A membership is one item.
    others: { 'membership line': 'refund → Returned, pays 200', 'subscription line': 'cannot happen' },
  },
  'a vendor lacks one unit': {
    happen: ({ id }) => report(id, 'prepared', 1),
    cell: 'vendor → Delivered, pays 200',
    others: withoutGoods('cannot happen'),
  },
  'a vendor saves that one unit is missing': {
    happen: ({ id }) => report(id, 'notSet', 1),
    cell: ' → Delivered, pays 200',
    others: withoutGoods('cannot happen'),
  },
  'a vendor cancels': {
    happen: ({ id }) => report(id, 'cancelled'),
    cell: ' → Cancelled, pays 0',
    others: {
      ...withoutGoods('cannot happen'),
      'goods and membership': ' → Delivered, pays 100',
      'quotation order': 'refund → Cancelled, pays 0',
    },
  },
  'the vendor is switched off': {
    happen: () => setVendorActive(false),
    cell: 'vendorInactive → Delivered, pays 300',
    others: withoutGoods(' → Delivered, pays 300'),
  },
  'the products are withdrawn': {
    happen: withdrawProducts,
    cell: ' → Delivered, pays 300',
  },
  'the products are withdrawn before the payment': {
    isBeforePayment: true,
    happen: withdrawProducts,
    answer: sale => pay(sale).catch(() => sale.customer.cancel(sale.id)),
    cell: ' → Cancelled, pays 0',
    others: {
      ...withoutDays,
      'membership line': ' → Delivered, pays 300',
      // Staff have agreed to sell it.
      'quotation order': ' → Delivered, pays 300',
    },
  },
  'the day is closed': {
    happen: async ({ id }) => {
      await shop.merge(`orders/${id}`, { scheduledDate: tomorrow });
      const slot = { start: '09:00 AM', end: '10:00 AM', active: false, orderLimit: 5, orderCreated: 0 };
      const day = slotsDocumentId(tomorrow, TIME_ZONE);
      await shop.set(`features/delivery/manageSlots/${day}`, { slots: [slot] });
    },
    cell: 'closed → Delivered, pays 300',
    others: withoutGoods(' → Delivered, pays 300'),
  },
  'the day passes': {
    happen: merge({ scheduledDate: new Date(Date.now() - DAY_MS) }),
    cell: 'passed → Delivered, pays 300',
    others: withoutGoods(' → Delivered, pays 300'),
  },
  'the shop closes': {
    happen: () => shop.merge('settings/store', { shopInactive: true }),
    cell: ' → Delivered, pays 300',
  },
  'the agent is blocked': {
    happen: async ({ id }) => {
      const agent = await addStaff('deliveryAgent');
      const { orderId } = await shop.readOrder(id);
      await admin.call('orders-assignDeliveryAgent', { orderId, agentId: agent.uid });
      await shop.merge(`users/${agent.uid}`, { active: false });
      await vi.waitUntil(async () => awaitsNewAgent(await shop.readOrder(id)), { timeout: 20_000 });
    },
    cell: 'agent → Delivered, pays 300',
    others: neverDelivered,
  },
  'a claimed payment is refused': {
    isBeforePayment: true,
    happen: claimPayment,
    answer: async sale => {
      const { orderId, claim } = await shop.readOrder(sale.id);
      await admin.call('payments-reviewManualPayment', { orderId, amount: claim!.amount, answer: 'refused' });
      await pay(sale);
    },
    cell: 'claimed → Delivered, pays 300',
    others: withoutDays,
  },
  'a claimed payment is accepted': {
    isBeforePayment: true,
    happen: claimPayment,
    answer: async ({ id }) => {
      const { orderId, claim } = await shop.readOrder(id);
      await admin.call('payments-reviewManualPayment', {
        orderId,
        amount: claim!.amount,
        answer: 'accepted',
      });
    },
    cell: 'claimed → Delivered, pays 300',
    others: withoutDays,
  },
  // The last event, because it signs the customers out.
  'the customer is blocked': {
    happen: ({ customer }) => shop.merge(`users/${customer.uid}`, { active: false }),
    cell: ' → Delivered, pays 300',
  },
};

async function withdrawProducts(): Promise<void> {
  for (const id of Object.values(products)) await shop.merge(`products/${id}`, { status: false });
}

async function claimPayment({ id, customer }: Sale): Promise<void> {
  if ((await shop.readOrder(id)).orderType === 'quotation') await change(id, 'Confirmed');
  await shop.set(paymentProofPath(id), { url: 'proof' });
  const { order } = await shop.choose(await shop.readOrder(id));
  await customer.call('payments-completeManualPayment', { order, mode: 'upiManual', screenshot: 'proof' });
}

it.each(Object.entries(events))('%s', { timeout: 120_000 }, async (_, event) => {
  /** Some events change the whole shop, so every order is placed before the first of them. */
  const forAll = <Item, Result>(
    items: readonly Item[],
    work: (item: Item, index: number) => Promise<Result>,
  ) => Promise.all(items.map(work));
  const sales = await forAll(names, async (kind, index) => {
    const customer = customers[index]!;
    const sale = { kind, customer, id: await kinds[kind](customer) };
    if (!event.isBeforePayment) await pay(sale);
    return sale;
  });
  await completed();
  const possible = sales.filter(({ kind }) => event.others?.[kind] !== 'cannot happen');
  await forAll(possible, event.happen);
  await completed();
  const marks = await forAll(possible, ({ id }) => findMarks(id));
  await forAll(possible, async sale => event.answer?.(sale));
  await completed();
  await forAll(possible, ({ id }) => deliver(id));
  const cells = await forAll(sales, async sale => {
    const index = possible.indexOf(sale);
    if (index < 0) return 'cannot happen';
    const { status } = await shop.readOrder(sale.id);
    const otherDays = sale.kind === 'subscription order' ? 300 : 0;
    return `${marks[index]!.join(', ')} → ${status}, pays ${(await sumPaid(sale.customer)) - otherDays}`;
  });
  const expected = { ...Object.fromEntries(names.map(name => [name, event.cell])), ...event.others };
  // The purchase of a subscription is complete once its last day has an order.
  const purchase = expected['subscription line']!.replace('Delivered', 'Confirmed');
  expect(Object.fromEntries(names.map((name, index) => [name, cells[index]]))).toEqual({
    ...expected,
    'subscription line': purchase,
  });
});
