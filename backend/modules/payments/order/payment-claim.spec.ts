import { beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import type { Order, OrderStatus } from '#domain/order/order';
import {
  canRequestPayment,
  hasSettledPayment,
  orderBalance,
  owedByHand,
  refundableAmount,
} from '#domain/order/order-balance';
import { findOrderObstacles } from '#domain/order/order-obstacles';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { paymentProofPath } from '../payments.uploads.ts';
import { restoreEarlierClaims } from './earlier-claims.ts';
import { startPaymentShop } from '../testing/payment-shop.ts';

const shop = await startPaymentShop();
const { merge } = shop;
const admin = await shop.addCustomer();
await merge(`users/${admin.uid}`, { role: 'admin' });
await shop.set('settings/wallet/cashbacks/rule', { orderAmount: 50, cashback: 5, perUser: 9 });
await merge('settings/referral', { active: true, referrerCashback: 7, cashbackCount: 9 });

const proof = { mode: 'upiManual', screenshot: '/files/proof.jpg' };
const upi = (active: boolean) =>
  merge('payment/info', { upiManual: { active, upiId: 'shop@upi', qrCode: '' } });

beforeEach(async () => {
  await shop.resetSettings();
  await upi(true);
});

/** An order of 119.99 from a customer whom another one has invited. */
async function placeOrder(product = shop.addProduct(), units = 1) {
  const [referrer, customer] = [
    await shop.addCustomer(),
    await shop.addCustomer({ balance: 100, cashback: 0 }),
  ];
  await merge(`users/${customer.uid}`, { referrer: { userId: referrer.uid } });
  const fields = { autoConfirmOrder: true };
  const { id } = await customer.place(await customer.order({ items: [[await product, units]], fields }));
  const order = () => shop.readOrder(id);
  const { orderId } = await order();
  await shop.set(paymentProofPath(id), { url: proof.screenshot });
  return {
    ...{ customer, id, order },
    claim: async (walletAmount = 0) => {
      const { order: choices } = await shop.choose(await order(), { walletAmount });
      return customer.call('payments-completeManualPayment', { order: choices, ...proof });
    },
    move: (...statuses: OrderStatus[]) => moveOrder(admin, { orderId }, ...statuses),
    review: async (hasArrived: boolean) => {
      const { claim, ledger } = await order();
      const { amount } = (claim ?? ledger?.recorded)!;
      const answer = hasArrived ? 'accepted' : claim ? 'refused' : 'takenBack';
      return admin.call('payments-reviewManualPayment', { orderId, amount, answer });
    },
    undo: async () => {
      const { amount } = (await order()).ledger!.refused!;
      const answer = { orderId, amount, answer: 'undone' };
      // Two members of staff can tap at the same time.
      const results = await Promise.all([1, 2].map(() => admin.call('payments-reviewManualPayment', answer)));
      expect(results).toEqual(expect.arrayContaining([{ success: true }, { success: false }]));
    },
    rewards: async () => [(await customer.balances())[1], (await referrer.balances())[1]],
  };
}

const balanceOf = (order: Order) => {
  const { due, cashToCollect, isPaid } = orderBalance(order);
  return { due, cashToCollect, isPaid, owed: owedByHand(order), refundable: refundableAmount(order) };
};

describe('a claim for goods that have left, or that are due in cash', () => {
  it.each<[string, isCash: boolean, isOffered: boolean, before: OrderStatus[]]>([
    ['a cash order on its way', true, true, ['Dispatched']],
    ['a cash order on its way, in a shop without manual payments', true, false, ['Dispatched']],
    ['a cash order in the shop', true, true, []],
    ['an unpaid order on its way', false, true, ['Confirmed', 'Dispatched']],
    ['a delivered order', false, true, ['Confirmed', 'Dispatched', 'Delivered']],
  ])('leaves what is due for %s', async (_, isCash, isOffered, before) => {
    const { customer, id, order, claim, move, review, undo, rewards } = await placeOrder();
    if (isCash) await customer.settle('payments-paymentWithCash', id);
    await move(...before);
    await upi(isOffered);
    const due = { due: 119.99, cashToCollect: isCash ? 119.99 : 0, isPaid: false, owed: 0, refundable: 0 };
    const { payment, ledger } = await order();
    expect(await claim()).toEqual({ status: 'pending' });
    const claimed = await order();
    expect(balanceOf(claimed)).toEqual(due);

    expect(await review(false)).toEqual({ success: true });
    expect(await order()).toMatchObject({ payment, ledger });
    expect(await order()).not.toHaveProperty('claim');
    expect(await customer.notes('PaymentNotReceived')).toHaveLength(1);

    await undo();
    expect(await order()).toEqual(claimed);
    expect(await customer.notes('PaymentNotReceived')).toEqual([]);
    expect(await review(true)).toEqual({ success: true });
    expect(balanceOf(await order())).toMatchObject({ due: 0, cashToCollect: 0, isPaid: true, owed: 0 });
    // Staff can also find later that it has not arrived.
    expect(await review(false)).toEqual({ success: true });
    expect(balanceOf(await order())).toEqual(due);
    expect(await rewards()).toEqual([0, 0]);
    await undo();
    expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0 });
  });
});

describe('a claim that confirms a new order', () => {
  it.each<[string, before: OrderStatus[], status: OrderStatus]>([
    ['at once', [], 'Pending'],
    ['on the way', ['Dispatched'], 'Dispatched'],
    ['after the delivery', ['Dispatched', 'Delivered'], 'Delivered'],
  ])('leaves nothing behind if staff refuse it %s', async (_, before, status) => {
    const { customer, order, claim, move, review, undo, rewards } = await placeOrder();
    expect(await claim(20)).toEqual({ status: 'success' });
    expect(await order()).toMatchObject({
      status: 'Confirmed',
      payment: { completed: true, mode: 'upiManual' },
    });
    expect(findOrderObstacles(await order(), { now: new Date(), timeZone: 'UTC' })).toEqual({
      money: 'claimed',
    });
    await move(...before);
    expect(balanceOf(await order())).toEqual({
      ...{ due: 0, cashToCollect: 0, isPaid: false, owed: 0 },
      refundable: 20,
    });
    expect(await rewards()).toEqual([0, 0]);

    const { claim: claimed } = await order();
    await review(false);
    const refused = await order();
    expect(refused).toMatchObject({ status, payment: { completed: false, mode: null } });
    expect(balanceOf(refused)).toMatchObject({ due: 119.99, owed: 0, refundable: 0 });
    expect([await customer.balances(), await rewards()]).toEqual([
      [100, 0],
      [0, 0],
    ]);

    await undo();
    const { replaced: _replaced, ...report } = claimed!;
    expect((await order()).claim).toMatchObject(report);
    if (!before.length) expect((await order()).status).toBe('Confirmed');
    await review(true);
    expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0, refundable: 119.99 });
    expect((await customer.balances())[0]).toBe(80);

    // The same for a payment that staff have accepted, and then found not to have arrived.
    const accepted = await order();
    await review(false);
    await undo();
    expect(await order()).toMatchObject({ ...accepted, timeline: {} });
    expect((await customer.balances())[0]).toBe(80);
  });

  it.each([
    ['delivered', undefined],
    ['returned in part', 50],
  ])('earns its rewards once staff accept it, and only then, although it is %s', async (_, refundAmount) => {
    const { id, order, claim, move, review, undo, rewards } = await placeOrder();
    await claim(20);
    await move('Dispatched', 'Delivered');
    await review(true);
    await review(true);
    expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0, refundable: 119.99 });
    if (refundAmount)
      await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount, toWallet: false });
    expect(await rewards()).toEqual([5, 7]);
    await review(false);
    expect(await rewards()).toEqual([0, 0]);
    await undo();
    expect(await rewards()).toEqual([5, 7]);
  });

  it('earns the same rewards again after a mistake, without what has been spent', async () => {
    const { customer, order, claim, move, review, undo, rewards } = await placeOrder();
    await claim(20);
    await move('Dispatched', 'Delivered');
    await review(true);
    await merge(`users/${customer.uid}`, { wallet: { cashback: 2 } });
    const rule = 'settings/wallet/cashbacks/rule';
    await merge(rule, { cashback: 50 });
    onTestFinished(() => merge(rule, { cashback: 5 }));
    for (let round = 0; round < 2; round++) {
      await review(false);
      expect(await rewards()).toEqual([0, 0]);
      await undo();
      expect(await rewards()).toEqual([2, 7]);
    }
    expect((await order()).ledger).not.toHaveProperty('revokedRewards');
  });

  async function deliver({ claim, move, review }: Awaited<ReturnType<typeof placeOrder>>) {
    await claim();
    await move('Dispatched', 'Delivered');
    await review(true);
  }

  it('earns what it had earned before, although the shop has replaced its cashback rule since', async () => {
    const [rule, newRule] = ['settings/wallet/cashbacks/rule', 'settings/wallet/cashbacks/new'] as const;
    const removeRule = (path: typeof rule | typeof newRule) => shop.store.transaction(tx => tx.delete(path));
    onTestFinished(async () => {
      await removeRule(newRule);
      await shop.set(rule, { orderAmount: 50, cashback: 5, perUser: 9 });
    });
    const [withRule, withoutRule] = [await placeOrder(), await placeOrder()];
    await deliver(withRule);
    await removeRule(rule);
    await deliver(withoutRule);
    await shop.set(newRule, { orderAmount: 50, cashback: 8, perUser: 9 });
    for (const [{ review, undo, rewards }, earned] of [
      [withRule, [5, 7]],
      [withoutRule, [0, 7]],
    ] as const) {
      expect(await rewards()).toEqual(earned);
      await review(false);
      expect(await rewards()).toEqual([0, 0]);
      await undo();
      expect(await rewards()).toEqual(earned);
    }
  });

  it('rewards no more friends than the referrer may bring, although one has taken the place of another', async () => {
    await merge('settings/referral', { cashbackCount: 1 });
    onTestFinished(() => merge('settings/referral', { cashbackCount: 9 }));
    const [first, second] = [await placeOrder(), await placeOrder()];
    const { referrer } = (await shop.store.read(`users/${first.customer.uid}`))!;
    await merge(`users/${second.customer.uid}`, { referrer });
    await deliver(first);
    await first.review(false);
    await deliver(second);
    await first.undo();
    expect(await first.rewards()).toEqual([5, 7]);
  });

  it('asks nobody to pay it back after a cancellation', async () => {
    const { customer, order, claim, move, review } = await placeOrder();
    await claim(20);
    await move('Cancelled');
    expect(balanceOf(await order())).toMatchObject({ due: 0, owed: 0, refundable: 0 });
    expect(await customer.balances()).toEqual([100, 0]);
    await review(true);
    expect(owedByHand(await order())).toBe(99.99);
    await review(false);
    expect(owedByHand(await order())).toBe(0);
    expect(await customer.balances()).toEqual([100, 0]);
  });
});

describe('a claim that staff have refused by mistake', () => {
  type PlacedOrder = Awaited<ReturnType<typeof placeOrder>>;
  const collectCash = async ({ customer, id, order, move }: PlacedOrder) => {
    await customer.settle('payments-paymentWithCash', id);
    await merge(`orders/${id}`, { deliveryAgentId: 'agent', deliveryStatus: 'notStarted' });
    const { orderId } = await order();
    await shop.callAs({ ...callers.agent, uid: 'agent' }, 'payments-updatePaymentComplete', { orderId });
    await move('Dispatched', 'Delivered');
  };
  const payOnline = async ({ customer, id }: PlacedOrder) => {
    const attempt = await customer.startOrderPayment('razorpay', id);
    await shop.sandbox.pay(attempt);
    expect(await customer.check(attempt)).toBe('success');
  };
  const returnOrder = async ({ id, move }: PlacedOrder) => {
    await move('Confirmed', 'Dispatched', 'Delivered');
    await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 0 });
  };

  it.each<[string, change: (placed: PlacedOrder) => Promise<unknown>, owed: number]>([
    ['rejected', ({ move }) => move('Rejected'), 99.99],
    ['cancelled', ({ move }) => move('Confirmed', 'Cancelled'), 99.99],
    ['cancelled by the customer', ({ customer, id }) => customer.cancel(id), 99.99],
    ['paid online', payOnline, 99.99],
    [
      'paid online and delivered',
      placed => payOnline(placed).then(() => placed.move('Dispatched', 'Delivered')),
      99.99,
    ],
    ['paid in cash', collectCash, 99.99],
    ['set to cash', ({ customer, id }) => customer.settle('payments-paymentWithCash', id), 0],
    ['sent out', ({ move }) => move('Confirmed', 'Dispatched'), 0],
    ['returned', returnOrder, 99.99],
  ])('is checked again if the order was %s since', async (_, change, owed) => {
    const placed = await placeOrder();
    const { customer, order, claim, review, undo } = placed;
    await claim(20);
    await review(false);
    await change(placed);
    const before = await order();
    const balances = await customer.balances();
    await undo();
    const restored = await order();
    expect(restored.claim).toEqual({
      ...{ mode: 'upiManual', amount: 99.99, walletAmount: 20, cashbackAmount: 0 },
      screenshot: proof.screenshot,
    });
    expect([balanceOf(restored), restored.status]).toEqual([balanceOf(before), before.status]);
    expect(await customer.balances()).toEqual(balances);

    await review(true);
    expect(owedByHand(await order())).toBe(owed);
    // That answer can be wrong, too, and so can the one after it.
    await review(false);
    expect(owedByHand(await order())).toBe(0);
    await undo();
    expect(owedByHand(await order())).toBe(owed);
  });

  it('is recorded again after it had paid only a part, because the wallet no longer covered the rest', async () => {
    const { customer, order, claim, move, review, undo } = await placeOrder();
    await move('Confirmed', 'Dispatched');
    await claim(20);
    await merge(`users/${customer.uid}`, { wallet: { balance: 0, cashback: 0 } });
    await review(true);
    const accepted = balanceOf(await order());
    expect(accepted).toMatchObject({ due: 20, refundable: 99.99 });
    await review(false);
    expect(balanceOf(await order())).toMatchObject({ due: 119.99, refundable: 0 });
    await undo();
    expect(balanceOf(await order())).toEqual(accepted);
  });

  it('gives way to another claim, and to the payment that staff record themselves', async () => {
    const { order, claim, review } = await placeOrder();
    const { orderId } = await order();
    const undone = { orderId, amount: 119.99, answer: 'undone' };
    await claim();
    await review(false);
    await claim();
    expect(await admin.call('payments-reviewManualPayment', undone)).toEqual({ success: false });
    await review(false);
    await admin.call('orders-changeStatus', { orderId, status: 'Confirmed' });
    await admin.call('payments-updatePaymentComplete', { orderId });
    expect(await admin.call('payments-reviewManualPayment', undone)).toEqual({ success: false });
  });

  it('is shown to nobody but staff', async () => {
    const { customer, id, order, claim, review } = await placeOrder();
    await claim();
    await review(false);
    expect((await order()).ledger).toHaveProperty('refused');
    await merge(`orders/${id}`, { deliveryAgentId: 'agent' });
    const { orderId } = await order();
    for (const caller of [
      { ...callers.shopper, uid: customer.uid },
      { ...callers.agent, uid: 'agent' },
    ]) {
      const { read, list } = asCaller(shop.store, caller);
      expect(await read(`orders/${id}`)).not.toHaveProperty('ledger.refused');
      for (const field of ['ledger', 'ledger.refused.screenshot'])
        await expect(
          list('orders', {
            where: [
              ['orderId', '==', orderId],
              [field, '>=', '/files'],
            ],
          }),
        ).rejects.toMatchObject({ code: 'denied' });
    }
  });
});

it('lets only order staff answer, and only about the amount that they have seen', async () => {
  const { id, order, claim } = await placeOrder();
  await claim();
  const { orderId } = await order();
  const answer = { orderId, amount: 119.99, answer: 'accepted' };
  for (const caller of [
    callers.guest,
    callers.shopper,
    callers.agent,
    callers.vendor,
    managerOf('admin-home'),
  ])
    await expect(shop.callAs(caller, 'payments-reviewManualPayment', answer)).rejects.toThrow('Not allowed');
  expect(await admin.call('payments-reviewManualPayment', { ...answer, amount: 1 })).toEqual({
    success: false,
  });
  expect((await shop.readOrder(id)).claim).toBeDefined();
});

it.each([
  ['Confirmed', 99.99, 0],
  ['Dispatched', 99.99, 0],
  ['Delivered', undefined, 99.99],
] as const)(
  'asks staff about a proof from before the update only if the order has not been delivered: %s',
  async (status, claimed, other) => {
    const { id, order } = await placeOrder();
    await merge(`orders/${id}`, {
      status,
      payment: { completed: true, mode: 'upiManual', screenshot: proof.screenshot },
      ledger: { paid: { wallet: 20, other: 99.99 } },
    });
    await restoreEarlierClaims(shop.store);
    await restoreEarlierClaims(shop.store);
    const { claim, ledger } = await order();
    expect([claim?.amount, ledger!.paid!.other]).toEqual([claimed, other]);
  },
);

it('leaves an order confirmed that had been paid in part online before the update, and collects the rest in cash', async () => {
  const { id, order, review } = await placeOrder();
  await merge(`orders/${id}`, {
    status: 'Confirmed',
    payment: { completed: true, mode: 'upiManual', screenshot: proof.screenshot },
    partialPayment: { status: false, cod: 0, online: { amount: 0, completed: false } },
    ledger: { paid: { online: 50, other: 69.99 } },
  });
  await restoreEarlierClaims(shop.store);
  expect(await review(false)).toEqual({ success: true });
  expect((await order()).status).toBe('Confirmed');
  expect(balanceOf(await order())).toMatchObject({ due: 69.99, cashToCollect: 69.99, isPaid: false });
});

it('stays a claim if the customer sends another proof in another way', async () => {
  const { id, order, claim } = await placeOrder();
  await claim();
  await merge('payment/info', { custom: { active: true, name: 'Bank', imageMandatory: false } });
  const { order: choices } = await shop.choose(await order());
  const { userId } = choices;
  const again = { order: choices, mode: 'custom', textDetails: 'x' };
  const owner = { ...callers.shopper, uid: userId };
  expect(await shop.callAs(owner, 'payments-completeManualPayment', again)).toEqual({ status: 'success' });
  expect(hasSettledPayment(await shop.readOrder(id))).toBe(false);
});

it('counts a payment once that staff could record and the customer has reported', async () => {
  const { customer, id, order, claim, move, review } = await placeOrder();
  await customer.settle('payments-paymentWithCash', id);
  await move('Dispatched');
  await claim();
  const { orderId } = await order();
  await expect(admin.call('payments-updatePaymentComplete', { orderId })).rejects.toMatchObject({
    code: 'conflict',
  });
  await move('Delivered');
  await review(true);
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0 });
  // An answer from a dialog that is still open on another device.
  const refused = { orderId, amount: 119.99, answer: 'refused' };
  expect(await admin.call('payments-reviewManualPayment', refused)).toEqual({ success: false });
});

it('owes the customer a claim that staff accept after the return of the whole order', async () => {
  const { id, order, claim, move, review } = await placeOrder();
  await claim(20);
  await move('Dispatched', 'Delivered');
  await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 20 });
  await review(true);
  expect(owedByHand(await order())).toBe(99.99);
});

it('owes the customer a claim that staff accept after a return has cancelled the unpaid rest of the price', async () => {
  await merge('payment/info', { codPercentage: 50 });
  const placed = await placeOrder(shop.addProduct({ prodPrice: 100, gst: 0, productQty: '2' }), 2);
  const { customer, id, order, claim, move, review, undo } = placed;
  const attempt = await customer.startOrderPayment('razorpay', id, { isPartial: true });
  await shop.sandbox.pay(attempt);
  await customer.check(attempt);
  await move('Dispatched');
  await claim();
  const { amount } = (await order()).claim!;
  await move('Delivered');
  await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 30, toWallet: false });
  await review(true);
  expect(owedByHand(await order())).toBe(30 + amount);
  await review(false);
  expect(owedByHand(await order())).toBe(30);
  await undo();
  const owed = owedByHand(await order());
  expect(owed).toBe(30 + amount);
  const { orderId } = await order();
  await admin.call('orders-recordManualRefund', { orderId, amount: owed, outcome: 'toWallet' });
  expect([owedByHand(await order()), (await customer.balances())[0]]).toEqual([0, 100 + owed]);
});

it('lets staff ask for the payment of a cash order that was handed over for a false claim', async () => {
  const { customer, id, order, claim, move, review } = await placeOrder();
  await customer.settle('payments-paymentWithCash', id);
  await move('Dispatched');
  expect(canRequestPayment(await order())).toBe(false);
  await claim();
  await move('Delivered');
  expect(canRequestPayment(await order())).toBe(false);
  await review(false);
  expect(canRequestPayment(await order())).toBe(true);
  const { orderId } = await order();
  expect(await admin.call('payments-sendPaymentRequest', { orderId })).toEqual({ status: 'success' });
  const attempt = await customer.startOrderPayment('razorpay', id);
  await shop.sandbox.pay(attempt);
  expect(await customer.check(attempt)).toBe('success');
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0 });
});

it('refunds what the wallet has paid for missing items if staff accept the claim after the delivery', async () => {
  const product = shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' });
  const { customer, id, order, claim, move, review } = await placeOrder(product, 3);
  await claim(20);
  const { orderId } = await order();
  await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  await move('Dispatched', 'Delivered');
  expect((await customer.balances())[0]).toBe(80);
  await review(true);
  expect((await customer.balances())[0]).toBe(100);
  expect(owedByHand(await shop.readOrder(id))).toBe(80);
});

it('cannot take back a second payment that staff have paid back', async () => {
  const { customer, id, order, claim, move, review } = await placeOrder();
  await customer.settle('payments-paymentWithCash', id);
  await claim();
  const { orderId } = await order();
  const agent = { ...callers.agent, uid: 'agent' };
  await merge(`orders/${id}`, { deliveryAgentId: agent.uid, deliveryStatus: 'notStarted' });
  await shop.callAs(agent, 'payments-updatePaymentComplete', { orderId });
  await review(true);
  await move('Dispatched', 'Delivered');
  const settle = { orderId, amount: 119.99, outcome: 'paidBack' };
  expect(await admin.call('orders-recordManualRefund', settle)).toEqual({ success: true });
  expect(await review(false)).toEqual({ success: false });
  expect(balanceOf(await order())).toMatchObject({ isPaid: true, owed: 0, refundable: 119.99 });
});
