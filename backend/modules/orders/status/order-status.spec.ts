import { beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderStatus } from '#domain/order/order';
import { orderBalance, type RefundOutcome } from '#domain/order/order-balance';
import { orderStatuses } from '#domain/order/order-status';
import type { StatusChangeResult } from '#domain/order/status-transitions';
import type { Product } from '#domain/product/product';
import { defaultPaymentInfo, startPaymentShop } from '../../payments/testing/payment-shop.ts';
import { TestShopper } from '../testing/test-shopper.ts';

type Shop = Awaited<ReturnType<typeof startPaymentShop>>;
type Customer = Awaited<ReturnType<Shop['addCustomer']>>;

let shop: Shop;
let admin: TestShopper;
let agent: TestShopper;
let owner: Customer;
const callers: Record<string, TestShopper> = {};

beforeAll(async () => {
  shop = await startPaymentShop();
  const staff = [
    ['admin', 'admin'],
    ['order manager', 'manager', 'admin-orders'],
    ['chat manager', 'manager', 'admin-home'],
    ['assigned agent', 'deliveryAgent'],
    ['other agent', 'deliveryAgent'],
    ['vendor', 'vendor'],
  ] as const;
  for (const [name, role, page] of staff) {
    const { uid } = (callers[name] = await shop.addCustomer());
    await shop.merge(`users/${uid}`, { role, name: 'Meera' });
    if (page) await shop.set(`features/managers/managersList/${uid}`, { active: true, permissions: [page] });
    if (role === 'vendor') await shop.set(`features/multiVendor/vendors/${uid}`, { active: true });
  }
  callers['owner'] = owner = await shop.addCustomer();
  callers['other shopper'] = await shop.addCustomer();
  callers['guest'] = new TestShopper(await shop.server.connect(), '');
  admin = callers['admin']!;
  agent = callers['assigned agent']!;
});
beforeEach(() => shop.resetSettings());

const change = (caller: TestShopper, { orderId }: Order, status: OrderStatus, fields = {}) =>
  caller.call<StatusChangeResult>('orders-changeStatus', { orderId, status, ...fields });
async function returnOrder(
  caller: TestShopper,
  { id }: { id: string },
  refundAmount: number,
  returned?: object,
) {
  const request = { order: { id }, refundAmount, returned };
  return (await caller.call<{ status: boolean }>('orders-returnOrderByAdmin', request)).status;
}
const markUnavailable = ({ orderId }: Order, unavailable: object, caller = admin) =>
  caller.call('orders-saveUnavailableProducts', { orderId, unavailable });
const assign = ({ orderId }: Order, agentId: string) =>
  admin.call('orders-assignDeliveryAgent', { orderId, agentId });
const twice = <T>(request: () => Promise<T>) => Promise.all([request(), request()]);

async function deliver(order: Order): Promise<void> {
  for (const status of ['Confirmed', 'Dispatched', 'Delivered'] as const)
    for (const { success } of await twice(() => change(admin, order, status)))
      expect(success, status).toBe(true);
}

async function deliverForCash(customer: Customer): Promise<void> {
  const order = await place(customer);
  await customer.settle('payments-paymentWithCash', order.id);
  await deliver(order);
}

/** Places an order for 3 of 10 units at 100 each. */
async function place(customer: Customer, autoConfirmOrder = true, productQty = '10') {
  await shop.set('payment/info', { ...defaultPaymentInfo, autoConfirmOrder });
  const productId = await shop.addProduct({ prodPrice: 100, productQty });
  const order = await customer.order({ items: [[productId, 3]], fields: { autoConfirmOrder } });
  return { ...(await customer.place(order)), productId };
}

const payFromWallet = (customer: Customer, { id }: WithId<Order>, shares = {}) =>
  customer.settle('payments-completePaymentWithWallet', id, { walletAmount: 300, ...shares });

describe('transitions', () => {
  const shopTransitions = [
    ...['Pending>Rejected', 'Pending>Confirmed', 'Confirmed>Cancelled', 'Confirmed>Dispatched'],
    ...['Dispatched>Cancelled', 'Dispatched>Delivered', 'Delivered>Returned'],
  ];

  it.each([
    ['admin', false, shopTransitions],
    ['order manager', true, shopTransitions],
    ['owner', false, ['Pending>Cancelled', 'Confirmed>Cancelled']],
    ['owner', true, ['Pending>Cancelled']],
    ['assigned agent', false, ['Pending>Dispatched', 'Confirmed>Dispatched', 'Dispatched>Delivered']],
    ['chat manager', false, []],
    ['other agent', false, []],
    ['other shopper', false, []],
    ['vendor', false, []],
    ['guest', false, []],
  ])('lets the %s (order paid: %s) make only these: %j', async (name, isPaid, allowed) => {
    const order = await place(owner);
    const path = `orders/${order.id}`;
    const caller = callers[name]!;
    const access = { deliveryAgentId: agent.uid, vendorIds: [callers['vendor']!.uid] };
    await shop.merge(path, { ...access, payment: { completed: isPaid } });
    const made: string[] = [];
    for (const from of orderStatuses)
      for (const to of orderStatuses.filter(status => status !== from)) {
        await shop.merge(path, { status: from });
        await expect(caller.write(path, { status: to })).rejects.toThrow();
        const request = to === 'Returned' ? returnOrder(caller, order, 0) : change(caller, order, to);
        await request.catch(() => undefined);
        const { status } = await shop.readOrder(order.id);
        if (status !== from) made.push(`${from}>${status}`);
      }
    expect(made).toEqual(allowed);
  });

  it('lets customers cancel within the time limit, and later only what they can no longer pay as ordered', async () => {
    onTestFinished(() => shop.merge('settings/store', { cancelTimeForUser: '' }));
    await shop.merge('settings/store', { cancelTimeForUser: '10:00' });
    const customer = await shop.addCustomer();
    const [inTime, late, cash, changed, heavier, limited, confirmed] = [
      await place(customer),
      await place(customer),
      await place(customer),
      await place(customer),
      await place(customer),
      await place(customer),
      await place(customer),
    ];
    await customer.settle('payments-paymentWithCash', cash.id);
    await change(admin, confirmed, 'Confirmed');
    for (const { id } of [late, cash, changed, heavier, limited, confirmed])
      await shop.merge(`orders/${id}`, { createdAt: new Date(Date.now() - 11 * 60_000) });
    for (const { productId } of [cash, changed, confirmed])
      await shop.merge(`products/${productId}`, { prodPrice: 150 });
    // The app offers no payment for these, either.
    await shop.merge(`products/${heavier.productId}`, { shippingWeight: 900 });
    await shop.merge(`products/${limited.productId}`, { maxQty: 9 });
    const results: boolean[] = [];
    for (const order of [inTime, late, cash, changed, heavier, limited, confirmed])
      results.push((await change(customer, order, 'Cancelled')).success);
    expect(results).toEqual([true, false, false, true, true, true, false]);
    expect(await change(admin, cash, 'Cancelled')).toMatchObject({ success: true });
  });

  it('lets exactly one side win when the shop confirms while the customer cancels', async () => {
    const customer = await shop.addCustomer();
    for (const isShopFirst of [true, false, true, false]) {
      const order = await place(customer, false);
      const requests = [
        () => change(admin, order, 'Confirmed'),
        () => change(customer, order, 'Cancelled', { from: 'Pending' }),
      ];
      const results = await Promise.all((isShopFirst ? requests : requests.reverse()).map(send => send()));
      const { status, timeline } = await shop.readOrder(order.id);
      expect(results).toEqual(expect.arrayContaining([true, false].map(success => ({ success, status }))));
      expect(Object.keys(timeline!).sort()).toEqual([status, 'Pending']);
      expect(await shop.stockOf(order.productId)).toBe(status === 'Confirmed' ? '7' : '10');
    }
    expect([...(await customer.notes('Confirmed')), ...(await customer.notes('Cancelled'))]).toHaveLength(4);
  });

  it('accepts no quotation before staff have entered its prices', async () => {
    const order = await place(owner);
    const path = `orders/${order.id}`;
    await shop.merge(path, { orderType: 'quotation', totalAmountToPaid: 0, autoConfirmOrder: false });
    await assign(order, agent.uid);
    await expect(change(admin, order, 'Confirmed')).rejects.toMatchObject({ code: 'conflict' });
    await expect(change(agent, order, 'Dispatched')).rejects.toMatchObject({ code: 'conflict' });
    await expect(admin.call('payments-updatePaymentComplete', order)).rejects.toThrow('not-payable');
    await shop.merge(path, { totalAmountToPaid: 300 });
    expect(await change(admin, order, 'Confirmed')).toMatchObject({ success: true });
  });

  it.each([
    ['admin', 'Meera (Store)'],
    ['order manager', 'Meera (manager)'],
  ])('refunds once and names the %s who cancels a paid order', async (name, by) => {
    const customer = await shop.addCustomer({ balance: 300, cashback: 0 });
    const order = await place(customer);
    await payFromWallet(customer, order);
    await twice(() => change(callers[name]!, order, 'Cancelled', { reason: 'Closed today' }));
    expect((await shop.readOrder(order.id)).cancelData).toEqual({ reason: 'Closed today', by });
    expect(await customer.balances()).toEqual([300, 0]);
    expect(await customer.notes('Cancelled')).toMatchObject([{ author: 'admin', orderId: order.orderId }]);
  });

  it('records the cash when the shop delivers, but not when an agent does', async () => {
    for (const [caller, completed] of [
      [admin, true],
      [agent, false],
    ] as const) {
      const order = await place(owner);
      await owner.settle('payments-paymentWithCash', order.id);
      await assign(order, agent.uid);
      await change(caller, order, 'Dispatched');
      await change(caller, order, 'Delivered');
      expect(await shop.readOrder(order.id)).toMatchObject({
        status: 'Delivered',
        payment: { completed },
        ledger: { paid: { other: completed ? 300 : 0 } },
      });
    }
  });
});

describe('delivery', () => {
  it('credits the refund, cashback and referral bonus once, within their limits', async () => {
    await shop.set('settings/wallet/cashbacks/low', { orderAmount: 100, cashback: 5, perUser: 1 });
    await shop.set('settings/wallet/cashbacks/high', { orderAmount: 200, cashback: 20, perUser: 1 });
    await shop.set('settings/wallet/cashbacks/top', { orderAmount: 250, cashback: 99, perUser: 0 });
    await shop.set('settings/wallet/cashbacks/unlimited', { orderAmount: 250, cashback: 99 });
    await shop.set('settings/referral', { active: true, referrerCashback: 50, cashbackCount: 2 });
    const referrer = await shop.addCustomer();
    const addFriend = async (balance = 0) => {
      const friend = await shop.addCustomer({ balance, cashback: 0 });
      await shop.merge(`users/${friend.uid}`, { referrer: { userId: referrer.uid } });
      return friend;
    };
    const friend = await addFriend(300);
    const order = await place(friend);
    await payFromWallet(friend, order);
    await twice(() => markUnavailable(order, { 0: 1 }));
    expect(await shop.readOrder(order.id)).toMatchObject({ totalAmountToPaid: 300, unavailablePrice: 100 });
    await deliver(order);
    expect(await friend.balances()).toEqual([100, 20]);
    for (const status of ['Dispatched', 'Delivered']) expect(await friend.notes(status)).toHaveLength(1);

    const unpaid = await place(friend);
    await deliver(unpaid);
    expect(await friend.balances()).toEqual([100, 20]);
    await twice(() => admin.call('payments-updatePaymentComplete', { orderId: unpaid.orderId }));
    expect(await friend.balances()).toEqual([100, 25]);
    await deliverForCash(friend);
    expect(await friend.balances()).toEqual([100, 25]);
    expect(await referrer.balances()).toEqual([0, 50]);
    const canEarnMore = () => referrer.call('referral-canEarnReward', undefined);
    expect(await canEarnMore()).toBe(true);
    for (const other of [await addFriend(), await addFriend()]) await deliverForCash(other);
    expect(await referrer.balances()).toEqual([0, 100]);
    expect(await canEarnMore()).toBe(false);
    for (const id of ['low', 'high']) await shop.merge(`settings/wallet/cashbacks/${id}`, { perUser: 0 });
  });

  it('refunds only the items that became unavailable after the payment, and cashback as cashback', async () => {
    const customer = await shop.addCustomer({ balance: 50, cashback: 150 });
    const order = await place(customer);
    await markUnavailable(order, { 0: 1 });
    await payFromWallet(customer, order, { walletAmount: 50, cashbackAmount: 150 });
    await markUnavailable(order, { 0: 2 });
    await deliver(order);
    expect(await customer.balances()).toEqual([50, 50]);
  });

  it('assigns only an agent, only to an open order, and does not reset a started delivery', async () => {
    const order = await place(owner);
    await expect(assign(order, owner.uid)).rejects.toMatchObject({ code: 'invalid' });
    await assign(order, agent.uid);
    expect(await shop.readOrder(order.id)).toMatchObject({ status: 'Pending', deliveryStatus: 'notStarted' });
    await shop.merge(`orders/${order.id}`, { deliveryStatus: 'inProgress' });
    await assign(order, agent.uid);
    await deliver(order);
    expect((await shop.readOrder(order.id)).deliveryStatus).toBe('delivered');
    await expect(assign(order, callers['other agent']!.uid)).rejects.toMatchObject({ code: 'conflict' });
  });
});

describe('editing', () => {
  it('takes unavailable items off the total and the cash once, and never adds them back', async () => {
    const order = await place(owner);
    await owner.settle('payments-paymentWithCash', order.id);
    await assign(order, agent.uid);
    for (const count of [1, 1, 2, 0]) await markUnavailable(order, { 0: count }, agent);
    expect(await shop.readOrder(order.id)).toMatchObject({
      ...{ unavailable: { 0: 2 }, unavailablePrice: 200, totalAmountToPaid: 100 },
      payment: { details: { amount: 100 } },
    });
    for (const counts of [{ 0: 4 }, { 1: 1 }, { 0: -1 }, { 0: 1.5 }, { length: 1 }])
      await expect(markUnavailable(order, counts)).rejects.toMatchObject({ code: 'invalid' });
    for (const name of ['owner', 'other agent', 'chat manager', 'vendor', 'guest'])
      await expect(markUnavailable(order, { 0: 3 }, callers[name]), name).rejects.toThrow();
    await deliver(order);
    await expect(markUnavailable(order, { 0: 3 })).rejects.toMatchObject({ code: 'conflict' });
  });

  it.each([
    ['is still unpaid', false],
    ['staff have recorded as paid', true],
  ])(
    'confirms an order that %s after a failed payment without the items that have sold out since',
    async (_, isPaid) => {
      const ids = await Promise.all(['2', '2', '3'].map(productQty => shop.addProduct({ productQty })));
      const [tea, cake, eggs] = ids as [string, string, string];
      const stocks = () => Promise.all(ids.map(shop.stockOf));
      const fields = { autoConfirmOrder: true };
      const items = [[tea, 2] as const, [cake, 2] as const, [eggs, 3] as const];
      const order = await owner.place(await owner.order({ items, fields }));
      await shop.merge(`orders/${order.id}`, { payment: { status: 'failed' } });
      await shop.merge(`products/${cake}`, { productQty: '0' });
      await shop.merge(`products/${eggs}`, { productQty: '1' });
      if (isPaid) await admin.call('payments-updatePaymentComplete', { orderId: order.orderId });
      await assign(order, agent.uid);
      await expect(change(agent, order, 'Dispatched')).rejects.toThrow('not-enough-left');
      await expect(change(admin, order, 'Confirmed')).rejects.toThrow('not-enough-left');
      await markUnavailable(order, { 1: 2, 2: 2 });
      expect(await change(admin, order, 'Confirmed')).toMatchObject({ success: true });
      expect(await stocks()).toEqual(['0', '0', '0']);
      await change(admin, order, 'Cancelled');
      expect(await stocks()).toEqual(['2', '0', '1']);
    },
  );

  it.each([
    [
      'a backorder after the shop has stopped taking them',
      { productQty: '0', stopWhenNoQty: false },
      { stopWhenNoQty: true },
    ],
    ['an item whose stock is tracked only now', { productQty: '' }, { productQty: '2' }],
  ])('confirms a paid order with %s', async (_, atOrder, later) => {
    const cake = await shop.addProduct(atOrder);
    const fields = { autoConfirmOrder: true };
    const order = await owner.place(await owner.order({ items: [[cake, 3]], fields }));
    await admin.call('payments-updatePaymentComplete', { orderId: order.orderId });
    await shop.merge(`products/${cake}`, later);
    const stock = await shop.stockOf(cake);
    expect(await change(admin, order, 'Confirmed')).toMatchObject({ success: true });
    expect(await shop.stockOf(cake)).toBe(stock);
  });

  it('confirms with another number of pieces, and follows it with the total and the stock', async () => {
    await shop.set('payment/info', { ...defaultPaymentInfo, autoConfirmOrder: false });
    const priceList = [{ weight: '6', price: 10, discountedPrice: 10, totalQuantity: '10' }];
    const id = await shop.addProduct({
      isPriceList: true,
      variantType: 'pieces',
      priceList,
    } as Partial<Product>);
    const order = await owner.place(await owner.order({ items: [[id, 3, '6']] }));
    const results = await twice(() => change(admin, order, 'Confirmed', { pieces: { 0: 7 } }));
    expect(results).toMatchObject([{ success: true }, { success: true }]);
    expect(await change(admin, order, 'Confirmed', { pieces: { 0: 8 } })).toMatchObject({ success: false });
    expect(await shop.readOrder(order.id)).toMatchObject({
      totalAmountToPaid: 70,
      products: [{ price: 70 }],
    });
    expect((await admin.read(`products/${id}`)).priceList).toMatchObject([{ totalQuantity: '8' }]);
  });

  it.each([
    [0, 10],
    [1, 9],
  ])(
    'restocks a returned order to which staff had added pieces, with %d unavailable',
    async (missing, left) => {
      await shop.set('payment/info', { ...defaultPaymentInfo, autoConfirmOrder: false });
      const priceList = [{ weight: '6', price: 10, discountedPrice: 10, totalQuantity: '10' }];
      const fields = { isPriceList: true, variantType: 'pieces', priceList } as Partial<Product>;
      const id = await shop.addProduct(fields);
      const order = await owner.place(await owner.order({ items: [[id, 3, '6']] }));
      const stock = async () => Number((await admin.read(`products/${id}`)).priceList![0]!.totalQuantity);
      await change(admin, order, 'Confirmed', { pieces: { 0: 30 } });
      expect(await stock()).toBe(5);
      await markUnavailable(order, { 0: missing });
      await deliver(order);
      await returnOrder(admin, order, 0);
      expect(await stock()).toBe(left);
    },
  );

  it('lets staff take pieces out of a paid order, but not add any that nobody has paid', async () => {
    const priceList = [{ weight: '6', price: 10, discountedPrice: 10, totalQuantity: '10' }];
    const fields = { isPriceList: true, variantType: 'pieces', priceList } as Partial<Product>;
    const items = [[await shop.addProduct(fields), 3, '6']] as const;
    const order = await owner.place(await owner.order({ items, fields: { autoConfirmOrder: true } }));
    await admin.call('payments-updatePaymentComplete', { orderId: order.orderId });
    const confirm = (pieces: number) => change(admin, order, 'Confirmed', { pieces: { 0: pieces } });
    expect(await confirm(19)).toEqual({ success: false, status: 'Pending' });
    expect(await confirm(17)).toMatchObject({ success: true });
    const stored = await shop.readOrder(order.id);
    expect(orderBalance(stored)).toMatchObject({ price: 170, refund: { byHand: 10 } });
  });

  it.each([
    ['a paid backorder', false, 0, 12],
    ['an order with unavailable items', true, 2, 6],
  ])(
    'reserves what is left after a failed payment for %s that is confirmed with fewer pieces',
    async (_, stopWhenNoQty, missing, pieces) => {
      const priceList = [{ weight: '6', price: 10, discountedPrice: 10, totalQuantity: '3' }];
      const fields = { isPriceList: true, variantType: 'pieces', priceList } as Partial<Product>;
      const id = await shop.addProduct({ ...fields, stopWhenNoQty });
      const items = [[id, 3, '6']] as const;
      const order = await owner.place(await owner.order({ items, fields: { autoConfirmOrder: true } }));
      await shop.merge(`orders/${order.id}`, { payment: { status: 'failed' } });
      await shop.merge(`products/${id}`, { priceList: [{ ...priceList[0]!, totalQuantity: '1' }] });
      if (missing) await markUnavailable(order, { 0: missing });
      else await admin.call('payments-updatePaymentComplete', { orderId: order.orderId });
      expect(await change(admin, order, 'Confirmed', { pieces: { 0: pieces } })).toMatchObject({
        success: true,
      });
      expect((await admin.read(`products/${id}`)).priceList).toMatchObject([{ totalQuantity: '0' }]);
    },
  );

  it('changes only the payment mode, and not away from cash', async () => {
    const customer = await shop.addCustomer();
    const { id, orderId, payment } = await place(customer);
    const setMode = (mode: string) => customer.call('orders-setPaymentMode', { orderId, mode });
    await setMode('paytm');
    expect((await shop.readOrder(id)).payment).toEqual({ ...payment, mode: 'paytm' });
    expect(await customer.notes('PaymentMsg')).toEqual([]);
    await expect(setMode('cash')).rejects.toMatchObject({ code: 'invalid' });
    await customer.settle('payments-paymentWithCash', id);
    await expect(setMode('paytm')).rejects.toMatchObject({ code: 'conflict' });
  });
});

it('refunds a return once, at most what is still paid, and restocks what was delivered', async () => {
  const customer = await shop.addCustomer({ balance: 300, cashback: 0 });
  const order = await place(customer);
  await payFromWallet(customer, order);
  await markUnavailable(order, { 0: 1 });
  await deliver(order);
  for (const amount of [-1, 0.505, 201]) expect(await returnOrder(admin, order, amount)).toBe(false);
  expect(await twice(() => returnOrder(admin, order, 200))).toEqual([true, true]);
  expect(await returnOrder(admin, order, 50)).toBe(false);
  expect(await customer.balances()).toEqual([300, 0]);
  expect(await shop.stockOf(order.productId)).toBe('9');
  expect(await customer.notes('Returned')).toHaveLength(1);
});

it.each([
  ['puts returned units into stock again', '10', '7', '8'],
  ['leaves a stock as it is that was entered after the order', '', '10', '10'],
])('%s', async (_, atOrder, atReturn, afterReturn) => {
  const customer = await shop.addCustomer({ balance: 300, cashback: 0 });
  const order = await place(customer, true, atOrder);
  await payFromWallet(customer, order);
  await deliver(order);
  await shop.merge(`products/${order.productId}`, { productQty: atReturn });
  expect(await returnOrder(admin, order, 100.5, { 0: 1 })).toBe(true);
  expect(await customer.balances()).toEqual([100.5, 0]);
  expect(await shop.stockOf(order.productId)).toBe(afterReturn);
});

it('cancels an order once nothing of it can be supplied, and refunds it at once', async () => {
  const customer = await shop.addCustomer({ balance: 300, cashback: 0 });
  const order = await place(customer);
  await payFromWallet(customer, order);
  await markUnavailable(order, { 0: 2 });
  expect((await shop.readOrder(order.id)).status).toBe('Confirmed');
  await twice(() => markUnavailable(order, { 0: 3 }).catch(() => undefined));
  expect((await shop.readOrder(order.id)).status).toBe('Cancelled');
  expect(await customer.balances()).toEqual([300, 0]);
  expect(await customer.notes('Cancelled')).toHaveLength(1);
});

it('takes an order that costs nothing for paid once staff confirm it', async () => {
  const customer = await shop.addCustomer();
  const productId = await shop.addProduct({ prodPrice: 0, productQty: '10' });
  await shop.merge('payment/info', { autoConfirmOrder: false });
  const order = await customer.place(await customer.order({ items: [[productId, 3]] }));
  await change(admin, order, 'Confirmed');
  expect(await shop.readOrder(order.id)).toMatchObject({ status: 'Confirmed', payment: { completed: true } });
  // A confirmation would ask for a payment.
  expect([await customer.notes('PaymentMsg'), await customer.notes('Confirmed')]).toMatchObject([[{}], []]);
});

const settleByHand = (
  { orderId }: Order,
  outcome: RefundOutcome,
  { amount = 200, caller = admin }: { amount?: number; caller?: TestShopper } = {},
) => caller.call('orders-recordManualRefund', { orderId, amount, outcome });

it('leaves the refund of a payment that was only reported to staff, once', async () => {
  for (const outcome of ['toWallet', 'paidBack'] as const) {
    const customer = await shop.addCustomer({ balance: 100, cashback: 0 });
    const order = await place(customer);
    await customer.settle('payments-paymentWithCash', order.id, { walletAmount: 100 });
    await admin.call('payments-updatePaymentComplete', { orderId: order.orderId });
    expect(await settleByHand(order, outcome)).toEqual({ success: false });
    await change(admin, order, 'Cancelled');
    expect(await customer.balances()).toEqual([100, 0]);

    for (const name of ['owner', 'assigned agent', 'chat manager', 'vendor', 'guest'])
      await expect(settleByHand(order, outcome, { caller: callers[name]! }), name).rejects.toThrow();
    for (const amount of [199, 201, 1e20])
      expect(await settleByHand(order, outcome, { amount })).toEqual({ success: false });
    const results = await twice(() => settleByHand(order, outcome));
    expect(results).toEqual(expect.arrayContaining([{ success: true }, { success: false }]));
    expect(await customer.balances()).toEqual([outcome === 'toWallet' ? 300 : 100, 0]);
  }
});

it("lists a user's orders for administrators only", async () => {
  const customer = await shop.addCustomer();
  const { id } = await place(customer);
  expect(await admin.call('users-getUserOrders', customer.uid)).toMatchObject([{ id }]);
  for (const caller of [customer, agent, callers['order manager']!])
    await expect(caller.call('users-getUserOrders', customer.uid)).rejects.toMatchObject({ code: 'denied' });
});
