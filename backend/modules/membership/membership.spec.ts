import { beforeEach, expect, it, onTestFinished } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import type { MembershipSettings } from '#domain/membership/membership-settings';
import { unavailableLinePrice, type LineCounts } from '#domain/order/edit-order';
import type { Order, OrderStatus } from '#domain/order/order';
import { createPlan } from '#domain/subscription/subscription-plan';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import type { OrderInput } from '../orders/testing/test-shopper.ts';
import { startPaymentShop } from '../payments/testing/payment-shop.ts';

const shop = await startPaymentShop();
type Customer = Awaited<ReturnType<typeof shop.addCustomer>>;

const admin = await shop.addCustomer();
await shop.merge(`users/${admin.uid}`, { role: 'admin' });
const tea = await shop.addProduct({ prodPrice: 300, gst: 0, productQty: '' });
const plan = { months: 12, price: 500, discountedPrice: 400 };
const terms = { name: 'Club', discount: 10, maxDiscount: 50, isDeliveryFree: true, deliveryFreeAmount: 200 };

beforeEach(async () => {
  await shop.resetSettings();
  await shop.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
  await shop.set('features/membership', {
    ...terms,
    active: true,
    plans: [plan],
  } satisfies MembershipSettings);
});

const addCustomer = () => shop.addCustomer({ balance: 2000, cashback: 0 });
const membershipOf = async ({ uid }: Customer) => (await shop.store.read(`users/${uid}`))?.membership;
const endOf = async (customer: Customer) => (await membershipOf(customer))!.planConfig.validTill!;
const place = async (customer: Customer, input: OrderInput) =>
  customer.place(await customer.order({ ...input, fields: { autoConfirmOrder: true } }));

/** The line claims a lower price and better terms than the shop offers. */
const planLine: Partial<CartItem> = {
  orderType: 'membership',
  quantity: 1,
  price: 1,
  membershipSettings: { discount: 99, plan: { months: 12 } },
};
const orderPlan = (customer: Customer, items: OrderInput['items'] = []) =>
  place(customer, { items, lines: [planLine] });

const payFromWallet = (customer: Customer, { id, totalAmountToPaid }: WithId<Order>) =>
  customer.settle('payments-completePaymentWithWallet', id, { walletAmount: totalAmountToPaid });
const payWithProof = async (customer: Customer, order: Order) => {
  await shop.merge('payment/info', { custom: { active: true, name: 'Bank transfer' } });
  await customer.call('payments-completeManualPayment', { order, mode: 'custom' });
};
const setStatus = (order: Order, ...statuses: OrderStatus[]) => moveOrder(admin, order, ...statuses);

/** Returns the whole order, or these items of it. */
async function returnOrder(order: WithId<Order>, refundAmount: number, returned?: LineCounts): Promise<void> {
  const hasGoods = order.products.some(({ orderType }) => orderType !== 'membership');
  if (hasGoods) await setStatus(order, 'Dispatched', 'Delivered');
  else await expect.poll(async () => (await shop.readOrder(order.id)).status).toBe('Delivered'); // by itself
  const request = { order: { id: order.id }, refundAmount, returned };
  expect(await admin.call('orders-returnOrderByAdmin', request)).toEqual({ status: true });
}

it('gives the benefits as bought from the payment until the job ends them', async () => {
  const customer = await addCustomer();
  const order = await orderPlan(customer);
  expect(order.totalAmountToPaid).toBe(400);
  expect(await membershipOf(customer)).toBeUndefined();

  await payFromWallet(customer, order);
  await shop.merge('features/membership', { active: false, discount: 1 });
  expect(await membershipOf(customer)).toMatchObject({ isMember: true, planConfig: { ...terms, plan } });
  expect(await place(customer, { items: [[tea, 1]] })).toMatchObject({
    membershipDiscount: 30,
    totalAmountToPaid: 270,
  });

  await shop.runJobs('endMembership', customer.uid);
  await expect.poll(() => membershipOf(customer), { timeout: 30_000 }).toMatchObject({ isMember: false });
  expect(await place(customer, { items: [[tea, 1]] })).toMatchObject({
    membershipDiscount: 0,
    totalAmountToPaid: 340,
  });
});

it('starts only when the cash is collected, and does not discount the plan itself', async () => {
  const customer = await addCustomer();
  const order = await orderPlan(customer, [[tea, 1]]);
  expect(order.products.map(line => line.membershipDiscount)).toEqual([0, 30]);
  await expect(customer.settle('payments-paymentWithCash', order.id)).rejects.toThrow('mode-not-offered');

  // Cash can only be the rest of a partial payment.
  await shop.merge('payment/info', { codPercentage: 30 });
  const attemptId = await customer.startOrderPayment('razorpay', order.id, { isPartial: true });
  await shop.sandbox.pay(attemptId);
  expect(await customer.check(attemptId)).toBe('success');
  expect(await membershipOf(customer)).toBeUndefined();
  await setStatus(order, 'Dispatched', 'Delivered');
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });
});

it('does not start with a proof of payment, but when staff accept it', async () => {
  const customer = await addCustomer();
  const order = await orderPlan(customer, [[tea, 1]]);
  await payWithProof(customer, order);
  expect(await membershipOf(customer)).toBeUndefined();
  await acceptClaim(order);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });
});

it('discounts what a coupon leaves of each line, so that no refund exceeds its price', async () => {
  const customer = await addCustomer();
  await payFromWallet(customer, await orderPlan(customer));
  const gift = await shop.addProduct({ prodPrice: 200, gst: 0, productQty: '' });
  await shop.set('features/coupons/codes/gift', {
    ...{ name: 'GIFT', qty: 10, usage: 0, perUser: 1, minOrderAmount: 1, validUpto: '2999-01-01T00:00:00Z' },
    ...{ type: 'percentage', amount: 100, maxDiscount: 0, createdAt: new Date() },
    ...{ applicableStatus: 'applicable', notApplicableProducts: [{ id: gift }] },
  });
  const order = await place(customer, {
    items: [
      [gift, 1],
      [tea, 1],
    ],
    coupon: 'GIFT',
  });
  expect(order).toMatchObject({ couponDiscount: 200, membershipDiscount: 30, totalAmountToPaid: 270 });
  expect(order.products.map(line => unavailableLinePrice(line, 1))).toEqual([0, 270]);
});

/** A membership and a subscription to four units. */
async function orderBothPlans(customer: Customer): Promise<WithId<Order>> {
  await shop.set('settings/subscription', { isActive: true, dailyDeliveries: { min: 2, max: 10 } });
  const subscription = { isAllowed: true, dailyDiscount: 0, weeklyDiscount: 0, monthlyDiscount: 0 };
  const productId = await shop.addProduct({ prodPrice: 50, gst: 0, productQty: '', subscription });
  const subData = createPlan({ type: 'daily', length: 4, qtyPerDay: 1 });
  return place(customer, {
    lines: [planLine, { orderType: 'subscription', productId, quantity: 4, subData }],
  });
}

const subscriptionsOf = ({ uid }: Customer) =>
  shop.store.list('subscriptions', { where: [['userId', '==', uid]] });

const acceptClaim = async ({ id, orderId }: WithId<Order>) => {
  const { amount } = (await shop.readOrder(id)).claim!;
  const answer = { orderId, amount, answer: 'accepted' };
  expect(await admin.call('payments-reviewManualPayment', answer)).toEqual({ success: true });
};

it('starts nothing until staff accept a proof of payment for plans that are no longer sold', async () => {
  const customer = await addCustomer();
  const order = await orderBothPlans(customer);
  await shop.merge('payment/info', { custom: { active: true, name: 'Bank transfer' } });
  await shop.merge('features/membership', { active: false });
  await customer.call('payments-completeManualPayment', { order, mode: 'custom' });
  expect([await membershipOf(customer), await subscriptionsOf(customer)]).toEqual([undefined, []]);

  await acceptClaim(order);
  await setStatus(order, 'Confirmed');
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });
  expect(await subscriptionsOf(customer)).toHaveLength(1);
});

it('discounts a subscription in the same order, and cancelling ends and refunds both', async () => {
  const customer = await addCustomer();
  const order = await orderBothPlans(customer);
  expect(order.totalAmountToPaid).toBe(580);
  await payFromWallet(customer, order);
  expect(await subscriptionsOf(customer)).toMatchObject([{ amountPayable: 180 }]);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });

  // Otherwise a member could use the benefits and then take the price back.
  expect(await customer.cancel(order.id)).toMatchObject({ success: false });
  await setStatus(order, 'Cancelled');
  expect(await subscriptionsOf(customer)).toEqual([]);
  expect(await membershipOf(customer)).toMatchObject({ isMember: false });
  expect(await customer.balances()).toEqual([2000, 0]);
});

it.each<[string, (order: WithId<Order>) => Promise<unknown>, isMember: boolean]>([
  ['ends when the order is cancelled', order => setStatus(order, 'Cancelled'), false],
  ['ends when the whole order is returned without a refund', order => returnOrder(order, 0), false],
  ['ends when only the plan is returned', order => returnOrder(order, 1, { 0: 1 }), false],
  [
    'continues when the goods are returned for more than they cost',
    order => returnOrder(order, 670, { 1: 1 }),
    true,
  ],
  [
    'ends when its line is marked unavailable',
    ({ id }) => shop.merge(`orders/${id}`, { unavailable: { 0: 1 } }),
    false,
  ],
])('%s', async (_, change, isMember) => {
  const customer = await addCustomer();
  const order = await orderPlan(customer, [[tea, 1]]);
  await payFromWallet(customer, order);
  await change(order);
  expect(await membershipOf(customer)).toMatchObject({ isMember });
});

it.each(['toWallet', 'paidBack'])(
  'continues as it was when a second payment goes back (%s)',
  async outcome => {
    const customer = await addCustomer();
    const order = await orderPlan(customer, [[tea, 1]]);
    await payFromWallet(customer, order);
    await shop.merge('payment/info', { custom: { active: true, name: 'Bank transfer' } });
    await customer.call('payments-completeManualPayment', { order, mode: 'custom' });
    await acceptClaim(order);
    await returnOrder(order, 270, { 1: 1 });
    const membership = await membershipOf(customer);
    const refund = { orderId: order.orderId, amount: order.totalAmountToPaid, outcome };
    expect(await admin.call('orders-recordManualRefund', refund)).toEqual({ success: true });
    expect(await membershipOf(customer)).toEqual(membership);
  },
);

it('is extended by a second plan, which the job of the first does not end', async () => {
  const customer = await addCustomer();
  const [first, second] = [await orderPlan(customer), await orderPlan(customer)];
  await payFromWallet(customer, first);
  const firstEnd = await endOf(customer);
  await payFromWallet(customer, second);
  expect(parseInt(await endOf(customer), 10)).toBe(parseInt(firstEnd, 10) + 1);

  await shop.runJobs('endMembership', firstEnd);
  const dueJobs = () =>
    shop.store.database.query(`select id from job where name = 'endMembership' and due <= now()`);
  await expect.poll(dueJobs, { timeout: 30_000 }).toEqual([]);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });

  await returnOrder(second, 400);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true, planConfig: { validTill: firstEnd } });
});

async function rewardPurchases(): Promise<void> {
  const rule = 'settings/wallet/cashbacks/any';
  await shop.set(rule, { orderAmount: 100, cashback: 20, perUser: 1 });
  onTestFinished(() => shop.store.transaction(tx => tx.delete(rule)));
}

const linksTo = ({ uid }: Customer) =>
  shop.store.list(`chats/${uid}/messages`, { where: [['type', '==', 'link']] });

const isCompleted = ({ id }: WithId<Order>) =>
  expect.poll(async () => (await shop.readOrder(id)).status, { timeout: 20_000 }).toBe('Delivered');

it.each<[string, (customer: Customer, order: WithId<Order>) => Promise<unknown>, balances: number[]]>([
  ['the wallet', payFromWallet, [2000, 20]],
  [
    'a gateway and the wallet',
    async (customer, { id }) => {
      const attemptId = await customer.startOrderPayment('razorpay', id, { walletAmount: 150 });
      await shop.sandbox.pay(attemptId);
      await customer.check(attemptId);
    },
    [2250, 20],
  ],
  [
    'a proof that staff accept',
    async (customer, order) => {
      await shop.merge('payment/info', { custom: { active: true, name: 'Bank transfer' } });
      await customer.call('payments-completeManualPayment', { order, mode: 'custom' });
      expect((await shop.readOrder(order.id)).status).toBe('Confirmed');
      await acceptClaim(order);
    },
    [2400, 20],
  ],
])(
  'needs no delivery when paid with %s, and ends with its return, which leaves the reward',
  async (_, pay, balances) => {
    await rewardPurchases();
    const customer = await addCustomer();
    const order = await orderPlan(customer);
    await pay(customer, order);
    await isCompleted(order);
    expect((await shop.readOrder(order.id)).timeline).not.toHaveProperty('Dispatched');
    expect((await customer.balances())[1]).toBe(20);
    expect([await linksTo(customer), await customer.notes('Delivered')]).toEqual([[], []]);

    await returnOrder(order, 400);
    expect(await membershipOf(customer)).toMatchObject({ isMember: false });
    expect(await customer.balances()).toEqual(balances);
  },
);

it('ends with a payment that has not arrived, and starts with the next one, which earns no second reward', async () => {
  await rewardPurchases();
  const customer = await addCustomer();
  const order = await orderPlan(customer);
  await payWithProof(customer, order);
  await acceptClaim(order);
  await isCompleted(order);
  const answer = { orderId: order.orderId, amount: 400, answer: 'takenBack' };
  expect(await admin.call('payments-reviewManualPayment', answer)).toEqual({ success: true });
  expect((await shop.readOrder(order.id)).status).toBe('Delivered');
  expect(await membershipOf(customer)).toMatchObject({ isMember: false });
  expect(await customer.balances()).toEqual([2000, 20]);

  await payFromWallet(customer, order);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });
  expect(await customer.balances()).toEqual([1600, 20]);
});

it('pays missing goods back at once if only the membership is left of an order, without its free product', async () => {
  const customer = await addCustomer();
  const cup = await shop.addProduct({ productQty: '' });
  await shop.set('settings/freeProductsLimit', { active: true });
  await shop.set('settings/freeProductsLimit/limits/cup', {
    ...{ active: true, orderAmount: 10, perUser: 5, product: { id: cup, type: 'default' } },
  });
  const fields = { autoConfirmOrder: true, freeProductsAdded: ['cup'] };
  const order = await customer.place(await customer.order({ items: [[tea, 1]], lines: [planLine], fields }));
  await payFromWallet(customer, order);
  const unavailable = { 1: 1 };
  await admin.call('orders-saveUnavailableProducts', { orderId: order.orderId, unavailable });
  await isCompleted(order);
  expect(await customer.balances()).toEqual([1600, 0]);
  expect(await membershipOf(customer)).toMatchObject({ isMember: true });
  expect((await shop.readOrder(order.id)).unavailable).toEqual({ 0: 0, 1: 1, 2: 1 });
  expect(await linksTo(customer)).toMatchObject([
    { message: `Unavailable products: ORD${order.orderId}`, orderId: order.orderId },
  ]);
});
