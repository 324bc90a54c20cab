import { beforeEach, expect, it } from 'vitest';
import type { Order, OrderStatus } from '#domain/order/order';
import {
  answerableAmounts,
  canRequestPayment,
  orderBalance,
  owedByHand,
  recordedByHand,
  refundableAmount,
  type PaymentAnswer,
} from '#domain/order/order-balance';
import { findOrderObstacles } from '#domain/order/order-obstacles';
import type { Caller } from '#backend/engine/access/caller';
import { callers, managerOf } from '#backend/testing/as-caller';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { paymentProofPath } from '../payments.uploads.ts';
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
    /** Two members of staff can tap at the same time. */
    review: async (answer: PaymentAnswer) => {
      const amount = answerableAmounts(await order())[answer];
      const review = () => admin.call('payments-reviewManualPayment', { orderId, amount, answer });
      const results = await Promise.all([review(), review()]);
      expect(results).toEqual(expect.arrayContaining([{ success: true }, { success: false }]));
    },
    record: (caller: Caller = { ...callers.admin, uid: admin.uid }) =>
      shop.callAs(caller, 'payments-updatePaymentComplete', { orderId }),
    recordPart: () => admin.call('payments-updatePaymentComplete', { orderId, amount: 50, recorded: 0 }),
    rewards: async () => [(await customer.balances())[1], (await referrer.balances())[1]],
  };
}

const balanceOf = (order: Order) => {
  const { due, cashToCollect, isPaid } = orderBalance(order);
  return { due, cashToCollect, isPaid, owed: owedByHand(order), refundable: refundableAmount(order) };
};

type PlacedOrder = Awaited<ReturnType<typeof placeOrder>>;
const toCash = ({ customer, id }: PlacedOrder) => customer.settle('payments-paymentWithCash', id);
const agent = { ...callers.agent, uid: 'agent' };
const collectCash = async (placed: PlacedOrder) => {
  await toCash(placed);
  await merge(`orders/${placed.id}`, { deliveryAgentId: agent.uid, deliveryStatus: 'notStarted' });
  await placed.record(agent);
};
const payOnline = async ({ customer, id }: PlacedOrder) => {
  const attempt = await customer.startOrderPayment('razorpay', id);
  await shop.sandbox.pay(attempt);
  expect(await customer.check(attempt)).toBe('success');
};

it.each<[string, isCash: boolean, isOffered: boolean, before: OrderStatus[]]>([
  ['a cash order on its way', true, true, ['Dispatched']],
  ['a cash order on its way, in a shop without manual payments', true, false, ['Dispatched']],
  ['a cash order in the shop', true, true, []],
  ['an unpaid order on its way', false, true, ['Confirmed', 'Dispatched']],
  ['a delivered order', false, true, ['Confirmed', 'Dispatched', 'Delivered']],
])('a claim for %s leaves what is due until staff accept it', async (_, isCash, isOffered, before) => {
  const placed = await placeOrder();
  const { customer, order, claim, move, review, rewards } = placed;
  if (isCash) await toCash(placed);
  await move(...before);
  await upi(isOffered);
  const due = { due: 119.99, cashToCollect: isCash ? 119.99 : 0, isPaid: false, owed: 0, refundable: 0 };
  const { payment, ledger, status } = await order();
  expect(await claim()).toEqual({ status: 'pending' });
  expect(balanceOf(await order())).toEqual(due);

  await review('refused');
  expect(await order()).toMatchObject({ payment, ledger, status });
  expect(await order()).not.toHaveProperty('claim');
  expect(await customer.notes('PaymentNotReceived')).toHaveLength(1);

  await claim();
  await review('accepted');
  expect(balanceOf(await order())).toMatchObject({ due: 0, cashToCollect: 0, isPaid: true, owed: 0 });
  const earned = await rewards();
  // Staff can also find later that it has not arrived.
  await review('takenBack');
  expect(balanceOf(await order())).toMatchObject({ due: 119.99, isPaid: false, owed: 0, refundable: 0 });
  expect(await order()).toMatchObject({ status });
  expect(await rewards()).toEqual(earned);
});

it.each<[string, before: OrderStatus[]]>([
  ['at once', []],
  ['on the way', ['Dispatched']],
  ['after the delivery', ['Dispatched', 'Delivered']],
])('a claim confirms a new order, which stays unpaid if staff refuse it %s', async (_, before) => {
  const { customer, order, claim, move, review, record, rewards } = await placeOrder();
  expect(await claim(20)).toEqual({ status: 'success' });
  expect(findOrderObstacles(await order(), { now: new Date(), timeZone: 'UTC' })).toEqual({
    money: 'claimed',
  });
  await move(...before);
  const unpaid = { due: 99.99, cashToCollect: 0, isPaid: false, owed: 0, refundable: 20 };
  expect(balanceOf(await order())).toEqual(unpaid);
  const { status, ledger } = await order();
  expect(status).toBe(before.at(-1) ?? 'Confirmed');

  await review('refused');
  expect(await order()).toMatchObject({ status, ledger });
  expect(balanceOf(await order())).toEqual(unpaid);
  expect([await customer.balances(), await rewards()]).toEqual([
    [80, 0],
    [0, 0],
  ]);
  // It was a mistake: recording the payment puts it right.
  await record();
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0, refundable: 119.99 });
  // Or the customer pays again, and the first payment is found later.
  await review('takenBack');
  await claim(20);
  await review('accepted');
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0, refundable: 119.99 });
  expect((await customer.balances())[0]).toBe(80);
  if (before.includes('Delivered')) expect(await rewards()).toEqual([5, 7]);
});

const sequences = [
  ['reported', 'recorded', 'checked'],
  ['reported', 'checked', 'recorded'],
  ['recorded', 'reported', 'checked'],
  // Staff are asked only about a payment that the customer has reported.
  ['recorded', 'checked', 'reported'],
  ['checked', 'reported', 'recorded'],
  ['checked', 'recorded', 'reported'],
] as const;
const cases = sequences
  .flatMap(steps =>
    (['yes', 'not yet', 'no'] as const).flatMap(answer =>
      (['Dispatched', 'Cancelled'] as const).map(status => ({ steps, answer, status })),
    ),
  )
  .filter(({ steps, answer }) => answer === 'not yet' || steps.indexOf('reported') < steps.indexOf('checked'))
  .map(({ steps, ...others }) => ({ steps, sequence: steps.join(', '), ...others }));

it.each(cases)(
  'counts a payment once that is $sequence, if staff first say "$answer" ($status)',
  async ({ steps, answer, status }) => {
    const placed = await placeOrder();
    const { customer, id, order, claim, move, review, record } = placed;
    await toCash(placed);
    await merge(`orders/${id}`, { deliveryAgentId: agent.uid, deliveryStatus: 'notStarted' });
    await move(status);
    const { orderId } = await order();
    const isOpen = status === 'Dispatched';
    const findPayment = async () => {
      const payment = { orderId, amount: 119.99, recorded: 0 };
      if (!recordedByHand(await order())) await admin.call('payments-updatePaymentComplete', payment);
    };
    const accept = async () => review(answerableAmounts(await order()).paidOnce ? 'paidOnce' : 'accepted');
    const take = {
      reported: claim,
      // An agent does not see that staff have accepted the payment, and is told so.
      recorded: () =>
        isOpen
          ? record(agent).catch((error: unknown) => expect(error).toMatchObject({ message: 'already-paid' }))
          : findPayment(),
      checked: async () => {
        if (!(await order()).claim || answer === 'not yet') return;
        await (answer === 'no' ? review('refused') : accept());
      },
    };
    for (const step of steps) await take[step]();

    if ((await order()).claim) await accept();
    await findPayment();
    if (isOpen) await move('Delivered');
    const owed = isOpen ? 0 : 119.99;
    expect(balanceOf(await order())).toMatchObject({ due: 0, cashToCollect: 0, isPaid: isOpen, owed });
    expect((await customer.balances())[0]).toBe(100);
  },
);

it('owes nothing for one payment that an agent has recorded and staff have paid back before they check it', async () => {
  const placed = await placeOrder();
  const { order, claim, move, review } = placed;
  await toCash(placed);
  await claim();
  await collectCash(placed);
  await move('Cancelled');
  const { orderId } = await order();
  const refund = { orderId, amount: owedByHand(await order()), outcome: 'paidBack' };
  expect(refund.amount).toBe(119.99);
  await admin.call('orders-recordManualRefund', refund);
  await review('paidOnce');
  expect(owedByHand(await order())).toBe(0);
});

it.each<[string, pay: (placed: PlacedOrder) => Promise<unknown>, answer: PaymentAnswer, owed: number]>([
  ['an agent has collected cash as well', collectCash, 'paidTwice', 119.99],
  ['staff have recorded it', async placed => (await toCash(placed), placed.record()), 'paidOnce', 0],
  ['the customer has paid online as well', payOnline, 'paidTwice', 119.99],
  ['it was made online, which the server has learned late', payOnline, 'paidOnce', 0],
])('a payment that the customer reports counts once although %s', async (_, pay, answer, owed) => {
  const placed = await placeOrder();
  const { id, order, claim, review, move } = placed;
  await toCash(placed);
  await claim();
  await pay(placed);
  const { orderId } = await order();
  // The question was asked before the order was paid.
  const outdated = { orderId, amount: 119.99, answer: 'accepted' };
  expect(await admin.call('payments-reviewManualPayment', outdated)).toEqual({ success: false });
  await review(answer);
  await move('Dispatched', 'Delivered');
  expect(balanceOf(await shop.readOrder(id))).toMatchObject({ due: 0, isPaid: true, owed });
  if (!owed) return;
  await review('notPaidTwice');
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0, refundable: 119.99 });
});

it.each<[string, change: (placed: PlacedOrder) => Promise<unknown>, owed: number]>([
  ['cancelled', ({ move }) => move('Cancelled'), 99.99],
  [
    'returned as a whole',
    async ({ id, move }) => {
      await move('Dispatched', 'Delivered');
      await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 119.99 });
    },
    99.99,
  ],
])(
  'an order that was %s owes a claim that staff accept, and nothing if it did not arrive',
  async (_, change, owed) => {
    const placed = await placeOrder();
    const { customer, order, claim, review } = placed;
    await claim(20);
    await change(placed);
    expect(balanceOf(await order())).toMatchObject({ due: 0, owed: 0, refundable: 0 });
    expect(await customer.balances()).toEqual([100, 0]);
    await review('accepted');
    expect(owedByHand(await order())).toBe(owed);
    await review('notPaidTwice');
    expect(owedByHand(await order())).toBe(0);
    expect(await customer.balances()).toEqual([100, 0]);
  },
);

it.each<[string, before: (placed: PlacedOrder) => Promise<unknown>, isCancelled: boolean]>([
  ['reported', ({ claim }) => claim(20), false],
  ['reported for a cash order', async placed => (await toCash(placed), placed.claim()), false],
  ['reported, but has not arrived', async ({ claim, review }) => (await claim(20), review('refused')), true],
  ['sent for a part of the price', ({ recordPart }) => recordPart(), false],
  [
    'recorded for a part of the price, but has not arrived',
    async ({ recordPart, review }) => (await recordPart(), review('takenBack')),
    true,
  ],
  [
    'taken from the wallet for a part of the price',
    ({ customer, id }) => customer.settle('payments-paymentWithCash', id, { walletAmount: 20 }),
    true,
  ],
])(
  'lets customers cancel unless staff would have to return money that was %s',
  async (_, before, isCancelled) => {
    const placed = await placeOrder();
    const { customer, id, order } = placed;
    await before(placed);
    expect(await customer.cancel(id)).toMatchObject({ success: isCancelled });
    if (!isCancelled) return;
    expect(owedByHand(await order())).toBe(0);
    expect(await customer.balances()).toEqual([100, 0]);
  },
);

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

it('owes the customer a claim that staff accept after a return has cancelled the unpaid rest of the price', async () => {
  await merge('payment/info', { codPercentage: 50 });
  const placed = await placeOrder(shop.addProduct({ prodPrice: 100, gst: 0, productQty: '2' }), 2);
  const { customer, id, order, claim, move, review } = placed;
  const attempt = await customer.startOrderPayment('razorpay', id, { isPartial: true });
  await shop.sandbox.pay(attempt);
  await customer.check(attempt);
  await move('Dispatched');
  await claim();
  const { amount } = (await order()).claim!;
  await move('Delivered');
  await admin.call('orders-returnOrderByAdmin', { order: { id }, refundAmount: 130, toWallet: false });
  expect(owedByHand(await order())).toBe(30);
  await review('accepted');
  expect(owedByHand(await order())).toBe(30 + amount);
  await review('notPaidTwice');
  expect(owedByHand(await order())).toBe(30);
});

it('lets staff ask for the payment of a cash order that was handed over for a false claim', async () => {
  const placed = await placeOrder();
  const { order, claim, move, review } = placed;
  await toCash(placed);
  await move('Dispatched');
  expect(canRequestPayment(await order())).toBe(false);
  await claim();
  await move('Delivered');
  expect(canRequestPayment(await order())).toBe(false);
  await review('refused');
  expect(canRequestPayment(await order())).toBe(true);
  const { orderId } = await order();
  expect(await admin.call('payments-sendPaymentRequest', { orderId })).toEqual({ status: 'success' });
  await payOnline(placed);
  expect(balanceOf(await order())).toMatchObject({ due: 0, isPaid: true, owed: 0 });
});

it('owes the customer what was sent for missing items, although an agent has recorded only the rest', async () => {
  const placed = await placeOrder(shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' }), 3);
  const { order, claim, review } = placed;
  await toCash(placed);
  await claim();
  const { orderId } = await order();
  await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  await placed.record();
  await review('paidOnce');
  expect(owedByHand(await order())).toBe(100);
});

it.each<[string, (placed: PlacedOrder) => Promise<unknown>, owed: number]>([
  ['cancelled', ({ move }) => move('Cancelled'), 99.99],
  ['paid again', async ({ claim, review }) => (await claim(20), review('accepted')), 99.99],
  ['delivered unpaid', ({ move }) => move('Dispatched', 'Delivered'), 0],
])(
  'lets staff record a payment that they had not found before, once, after the order was %s',
  async (_, change, owed) => {
    const placed = await placeOrder();
    const { order, claim, review } = placed;
    await claim(20);
    await review('refused');
    await change(placed);
    const { orderId } = await order();
    const payment = { orderId, amount: 99.99, recorded: recordedByHand(await order()) };
    const record = () => admin.call('payments-updatePaymentComplete', payment);
    expect([await record(), await record()]).toEqual([{ status: 'success' }, { status: 'success' }]);
    const another = { ...payment, amount: 20 };
    expect(await admin.call('payments-updatePaymentComplete', another)).toEqual({ status: 'failed' });
    expect(balanceOf(await order())).toMatchObject({ due: 0, owed });
  },
);

it.each<[OrderStatus, amount: number, due: number, owed: number]>([
  ['Confirmed', 119.99, 0, 0],
  ['Confirmed', 100, 19.99, 0],
  ['Confirmed', 150, 0, 30.01],
  ['Rejected', 100, 0, 100],
])('counts what staff record before an order is %s: %d', async (status, amount, due, owed) => {
  const { id, order, move } = await placeOrder();
  await merge(`orders/${id}`, { autoConfirmOrder: false });
  const { orderId } = await order();
  await admin.call('payments-updatePaymentComplete', { orderId, amount, recorded: 0 });
  expect((await order()).status).toBe('Pending');
  await move(status);
  const isPaid = status === 'Confirmed' && !due;
  expect((await order()).payment.completed).toBe(isPaid);
  expect(balanceOf(await order())).toMatchObject({ due, owed, isPaid });
});

it('refunds missing items of a claim that staff accept after the delivery', async () => {
  const product = shop.addProduct({ prodPrice: 100, gst: 0, productQty: '3' });
  const { customer, id, order, claim, move, review } = await placeOrder(product, 3);
  await claim(20);
  const { orderId } = await order();
  await admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  await move('Dispatched', 'Delivered');
  await review('accepted');
  expect([(await customer.balances())[0], owedByHand(await shop.readOrder(id))]).toEqual([80, 100]);
});
