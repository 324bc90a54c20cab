import { beforeEach, describe, expect, it } from 'vitest';
import type { CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { Order, OrderStatus } from '#domain/order/order';
import {
  answerableAmounts,
  countedPayment,
  isBillable,
  isPayable,
  isPayableByCustomer,
  orderBalance,
  owedByHand,
  refundableAmount,
  paymentAnswers,
  type PaymentAnswer,
} from '#domain/order/order-balance';
import { isOpenOrder, voidedStatuses } from '#domain/order/order-status';
import {
  calcReturnPrice,
  canCorrectReturn,
  hasReturnableItems,
  returnableCounts,
  returnPriceLimits,
} from '#domain/order/returned-items';
import { nextStatuses, type StatusChangeResult } from '#domain/order/status-transitions';
import { keptShares, noShares, noWalletLimits, usableShares } from '#domain/payment/wallet-shares';
import type { WalletShares } from '#domain/payment/payment-terms';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { debitWallet } from '../wallet/debit.ts';
import { paymentProofPath } from '../payments/payments.uploads.ts';
import { daily, dayOf, planLine, startSubscriptionShop } from './testing/subscription-shop.ts';

const shop = await startSubscriptionShop();
const { store, callAsAdmin, deliveriesOf, runUntil, setStatus, subscriptionsOf } = shop;

const upiManual = { active: true, upiId: 'shop@upi', qrCode: '' };
const plan = { months: 12, price: 60, discountedPrice: 60 };
const terms = { name: 'Club', discount: 0, maxDiscount: 0, isDeliveryFree: false, deliveryFreeAmount: 0 };

beforeEach(async () => {
  await shop.reset();
  await shop.merge('payment/info', { upiManual, custom: { active: true, name: 'Bank transfer' } });
  await shop.set('settings/wallet', { active: true, maxWalletAmntPerOrder: 100 });
  await shop.set('features/membership', { ...terms, active: true, plans: [plan] });
});

interface Purchase {
  /** What the wallet pays of it, from a balance of as much. */
  shares?: Partial<WalletShares>;
  /** Tea for 50. */
  hasTea?: boolean;
  /** A membership for 60. */
  hasMembership?: boolean;
}

const membershipLine: Partial<CartItem> = {
  ...{ orderType: 'membership', quantity: 1, price: 60 },
  membershipSettings: { discount: 0, plan: { months: 12 } },
};

/** A customer who has bought four days with two units at 15 each, and whose proof staff have accepted. */
async function buyPlan({ shares = {}, hasTea = false, hasMembership = false }: Purchase = {}) {
  const { walletAmount = 0, cashbackAmount = 0 } = shares;
  const customer = await shop.addCustomer({ balance: walletAmount, cashback: cashbackAmount });
  const lines = [
    planLine(await shop.addMilk({ prodPrice: 18.75 }), daily(4, 2)),
    ...(hasMembership ? [membershipLine] : []),
  ];
  const tea = { prodPrice: 50, gst: 0, productQty: '' };
  const items = hasTea ? [[await shop.addProduct(tea), 1] as const] : [];
  const fields = { autoConfirmOrder: true };
  const { id, orderId } = await customer.place(await customer.order({ lines, items, fields }));
  const read = () => shop.readOrder(id);
  const claim = async (chosen: Partial<WalletShares>, mode = 'upiManual') => {
    const { order } = await shop.choose(await read(), chosen);
    const screenshot = `/files/${mode}.jpg`;
    await shop.set(paymentProofPath(id), { url: screenshot });
    return customer.call('payments-completeManualPayment', { order, mode, screenshot });
  };
  const answer = async (answer: PaymentAnswer) => {
    const amount = answerableAmounts(await read())[answer];
    return callAsAdmin('payments-reviewManualPayment', { orderId, amount, answer });
  };
  await claim(shares);
  expect(await answer('accepted')).toEqual({ success: true });
  const readAll = async () => [await read(), ...(await deliveriesOf(customer))];
  return { customer, id, orderId: orderId!, read, readAll, claim, answer };
}
type Bought = Awaited<ReturnType<typeof buyPlan>>;

/** What the order and its days hold, what is due for them, and what the shop owes. */
const moneyOf = (orders: Order[]) =>
  orders.map(order => [refundableAmount(order), orderBalance(order).due, owedByHand(order)]);

describe('a subscription with two delivered days whose payment has not arrived', () => {
  it.each<[string, shares: Partial<WalletShares>, unpaid: number[][]]>([
    [
      'nothing',
      {},
      [
        [0, 120, 0],
        [0, 0, 0],
        [0, 0, 0],
      ],
    ],
    // The first day has cost 30 of the 40, and the second one the other 10.
    [
      'less than the days cost',
      { walletAmount: 40 },
      [
        [0, 80, 0],
        [30, 0, 0],
        [10, 0, 0],
      ],
    ],
    // The days have cost 60 of the 100.
    [
      'more than the days cost',
      { walletAmount: 100 },
      [
        [40, 20, 0],
        [30, 0, 0],
        [30, 0, 0],
      ],
    ],
  ])('waits, and goes on once it is paid. The wallet had paid %s', async (_, shares, unpaid) => {
    const { customer, orderId, readAll, answer } = await buyPlan({ shares });
    await runUntil('01-03');
    const before = moneyOf(await readAll());
    expect(await answer('takenBack')).toEqual({ success: true });
    expect(moneyOf(await readAll())).toEqual(unpaid);
    expect(await customer.balances()).toEqual([0, 0]);
    await runUntil('01-10');
    expect(await subscriptionsOf(customer)).toMatchObject([
      { orderCreated: 4, postponed: { day: `${shop.year}-01-10`, reason: 'unpaid' } },
    ]);

    await callAsAdmin('payments-updatePaymentComplete', { orderId });
    expect(moneyOf(await readAll())).toEqual(before);
    await runUntil('01-20');
    const days = await deliveriesOf(customer);
    expect(days.map(({ createdAt }) => dayOf(createdAt))).toEqual(['01-02', '01-03', '01-11', '01-12']);
    expect(days.map(refundableAmount)).toEqual([30, 30, 30, 30]);
  });

  it('goes on once, although one of its days was handed over before the new proof', async () => {
    const { customer, readAll, claim, answer } = await buyPlan();
    await runUntil('01-03');
    await answer('takenBack');
    const [, first, second] = await readAll();
    await setStatus(first!, 'Dispatched', 'Delivered');
    // The days collect no cash of their own.
    const record = callAsAdmin('payments-updatePaymentComplete', { orderId: second!.orderId });
    await expect(record).rejects.toThrow('not-payable');
    expect((await deliveriesOf(customer)).map(refundableAmount)).toEqual([0, 0]);
    await claim(noShares);
    await answer('accepted');
    expect(await subscriptionsOf(customer)).toMatchObject([{ orderCreated: 4 }]);
    await runUntil('01-08');
    expect(moneyOf(await readAll())).toEqual([[0, 0, 0], ...Array<number[]>(4).fill([30, 0, 0])]);
  });

  it('says why it waits, and delivers on the same day once its order is paid', async () => {
    const { customer, orderId, claim, answer } = await buyPlan();
    await runUntil('01-03');
    await answer('takenBack');
    await runUntil('01-04');
    const readReason = async () => (await subscriptionsOf(customer))[0]!.postponed;
    const day = `${shop.year}-01-04`;
    expect(await readReason()).toEqual({ day, reason: 'unpaid', orderId });
    await claim(noShares);
    expect(await readReason()).toEqual({ day, reason: 'unpaid', orderId });
    await answer('accepted');
    expect(await readReason()).toBeUndefined();
    await shop.jumpTo('01-04', '12:00');
    expect((await deliveriesOf(customer)).map(({ createdAt }) => dayOf(createdAt))).toEqual([
      '01-02',
      '01-03',
      '01-04',
    ]);
  });

  it('is paused, and asks for no payment, if its product was deleted meanwhile', async () => {
    const { customer, answer } = await buyPlan();
    await runUntil('01-03');
    await answer('takenBack');
    const { productId } = (await subscriptionsOf(customer))[0]!.product;
    await store.transaction(tx => tx.delete(`products/${productId}`));
    await runUntil('01-04');
    expect(await subscriptionsOf(customer)).toMatchObject([
      { active: false, postponed: { reason: 'deleted' } },
    ]);
  });

  it('lowers what is due by a day that is cancelled while it waits', async () => {
    const { customer, orderId, readAll, answer } = await buyPlan();
    await runUntil('01-03');
    await answer('takenBack');
    await customer.call('orders-setPaymentMode', { orderId, mode: 'paytm' });
    const [, first] = await readAll();
    expect(orderBalance(first!).isPaid).toBe(false);
    await setStatus(first!, 'Cancelled');
    expect(moneyOf(await readAll())[0]).toEqual([0, 90, 0]);
  });

  it('ends with its order, and the agent collects what the delivered days lack', async () => {
    const { customer, read, readAll, answer } = await buyPlan({ shares: { walletAmount: 40 } });
    await runUntil('01-03');
    await answer('takenBack');
    await setStatus(await read(), 'Cancelled');
    expect(await subscriptionsOf(customer)).toEqual([]);
    expect(moneyOf(await readAll())).toEqual([
      [0, 0, 0],
      [30, 0, 0],
      [10, 20, 0],
    ]);
    expect(orderBalance((await readAll())[2]!).cashToCollect).toBe(20);
  });
});

it('does not begin again if its customer has removed it before its payment was taken back', async () => {
  const { customer, orderId, answer } = await buyPlan();
  await customer.call('subscriptions-remove', { id: (await subscriptionsOf(customer))[0]!.id });
  await answer('takenBack');
  expect(await subscriptionsOf(customer)).toMatchObject([{ ended: { paid: 0 } }]);
  await callAsAdmin('payments-updatePaymentComplete', { orderId });
  expect(await subscriptionsOf(customer)).toMatchObject([{ ended: { paid: 120 }, active: false }]);
  await runUntil('01-03');
  expect(await deliveriesOf(customer)).toEqual([]);
});

it('does not begin again if its customer has removed it after its last day', async () => {
  const { customer, orderId, answer } = await buyPlan();
  await runUntil('01-05');
  await customer.call('subscriptions-remove', { id: (await subscriptionsOf(customer))[0]!.id });
  await answer('takenBack');
  await callAsAdmin('payments-updatePaymentComplete', { orderId });
  expect(await subscriptionsOf(customer)).toEqual([]);
});

/** Set REFUSAL_SEED to try other sequences, and REFUSAL_ROUNDS for more. */
const SEED = Number(process.env['REFUSAL_SEED'] ?? 1);
const ROUNDS = Number(process.env['REFUSAL_ROUNDS'] ?? 3);
const STEPS = 10;

/** Returns a Park-Miller generator. */
function createRandom(seed: number) {
  let state = seed;
  const random = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
  for (let skipped = 0; skipped < 5; skipped++) random();
  return <T>(items: readonly T[]): T => items[Math.floor(random() * items.length)]!;
}

const total = (amounts: (number | undefined)[]) => roundMoney(sum(amounts.map(amount => amount ?? 0)));
const isVoid = ({ status }: Order) => voidedStatuses.includes(status);

/** What the customer has in the wallet, is owed, and has paid for goods that came or still come. */
async function countMoney({ customer, id }: Bought, { hasTea, hasMembership }: Purchase): Promise<number> {
  // Jobs can complete the order meanwhile, which refunds what it lacks.
  const { orders, wallet } = await store.transaction(async tx => ({
    orders: await tx.list('orders', { where: [['userId', '==', customer.uid]] }),
    wallet: (await tx.read(`users/${customer.uid}`))!.wallet,
  }));
  const purchase = orders.find(order => order.id === id);
  const days = orders.filter(order => order.id !== id);
  const kept = days.filter(day => !isVoid(day));
  const called = days.length - kept.length;
  const lacking = kept.flatMap(day => [15 * (day.unavailable?.[0] ?? 0), day.returnedPrice]);
  const isTeaMissing = !!purchase!.unavailable?.[1];
  const goods = isVoid(purchase!)
    ? 30 * (days.length - called)
    : 30 * (4 - called) + (hasTea && !isTeaMissing ? 50 : 0) + (hasMembership ? 60 : 0);
  const balances = [purchase!, ...days].map(order => ({
    ...orderBalance(order),
    paidTwice: order.ledger?.paidTwice,
  }));
  const owed = balances.flatMap(({ refund, paidTwice }) => [...Object.values(refund), paidTwice]);
  const unpaid = balances.map(({ due }) => due);
  return roundMoney(
    total([wallet?.balance, wallet?.cashback, ...owed, goods]) - total([...lacking, ...unpaid]),
  );
}

/** A job can complete the order meanwhile. */
async function changeStatus({ orderId }: Order, status: OrderStatus): Promise<void> {
  const result = await callAsAdmin('orders-changeStatus', { orderId, status });
  if (!(result as StatusChangeResult).success) throw new ApiError('conflict', status);
}

type Step = readonly [name: string, isPossible: boolean, run: () => Promise<unknown>, received?: number];

/**
 * What customer and staff can do next about the payment, and about everything else, with the money that it brings from outside the
 * shop.
 */
async function listSteps(bought: Bought): Promise<[payment: Step[], others: Step[]]> {
  const { customer, id, orderId, read, claim, answer } = bought;
  const order = await read();
  const [balance, cashback] = await customer.balances();
  const answerable = answerableAmounts(order);
  const { due } = orderBalance(order);
  const isUnpaid = isPayableByCustomer(order);
  const usable = usableShares(order, { balance, cashback }, noWalletLimits);
  const spend = () =>
    store.transaction(tx => debitWallet(customer.uid, { from: 'balance', amount: 10, message: '' }, tx));
  const payOnline = async () =>
    shop.payAttempt(customer, await customer.startOrderPayment('paytm', id, keptShares(order)));
  const isCashTaken = !order.products.some(({ orderType }) => orderType === 'membership');
  const missTea = () => callAsAdmin('orders-saveUnavailableProducts', { orderId, unavailable: { 1: 1 } });
  const hasTea = order.products.some(({ orderType }) => !orderType);

  const payment: Step[] = [
    ['sends a proof', isUnpaid, () => claim(keptShares(order))],
    ['sends a proof and uses the wallet', isUnpaid, () => claim(usable)],
    ['sends a proof for the whole price', !order.payment.completed, () => claim(noShares)],
    ['pays online', isUnpaid, payOnline, due],
    ['only begins to pay online', isUnpaid, () => customer.startOrderPayment('paytm', id, keptShares(order))],
    ['chooses a gateway', isUnpaid, () => customer.call('orders-setPaymentMode', { orderId, mode: 'paytm' })],
    [
      'sets it to cash',
      isUnpaid && isCashTaken,
      () => customer.settle('payments-paymentWithCash', id, usable),
    ],
    ...paymentAnswers.map((name): Step => {
      const amount = answerable[name];
      const received = { accepted: amount, paidTwice: amount, takenBack: -amount, notPaidTwice: -amount };
      const more = Math.max(0, roundMoney(amount - countedPayment(order)));
      return [name, amount > 0, () => answer(name), { ...received, paidOnce: more, refused: 0 }[name]];
    }),
    [
      ...(['records a payment', isPayable(order) && !order.claim] as const),
      () => callAsAdmin('payments-updatePaymentComplete', { orderId }),
      due,
    ],
  ];
  const others: Step[] = [
    ['spends 10 from the wallet', balance >= 10, spend, -10],
    ['lacks the tea', hasTea && isOpenOrder(order) && !order.unavailable?.[1], missTea],
    ...[order, ...(await deliveriesOf(customer))].flatMap(each => {
      const statuses = nextStatuses(each, 'admin').filter(status => status !== 'Returned');
      const name = each.id === id ? 'the order' : `the day ${each.orderId}`;
      const { cashToCollect } = orderBalance(each);
      const amount = owedByHand(each);
      const refund = { orderId: each.orderId, amount };
      const isDay = each.id !== id;
      const lackOne = { orderId: each.orderId, unavailable: { 0: 1 } };
      const returned = { 0: Math.min((each.returned?.[0] ?? 0) + 1, returnableCounts(each)[0]!) };
      const canReturn = isDay && (hasReturnableItems(each) || canCorrectReturn(each));
      const prices = canReturn ? [returnPriceLimits(each).min, calcReturnPrice(each, returned)] : [];
      return [
        [
          `finds a unit of ${name} missing`,
          isDay && isOpenOrder(each) && !each.unavailable?.[0],
          () => callAsAdmin('orders-saveUnavailableProducts', lackOne),
        ] as const,
        ...prices.map((refundAmount): Step => [
          `takes back a unit of ${name} for ${refundAmount}`,
          true,
          () => callAsAdmin('orders-returnOrderByAdmin', { order: { id: each.id }, returned, refundAmount }),
        ]),
        ...statuses.map((status): Step => [
          ...([`gives ${name} the status ${status}`, true, () => changeStatus(each, status)] as const),
          status === 'Delivered' && !each.claim ? cashToCollect : 0,
        ]),
        ...(['toWallet', 'paidBack'] as const).map((outcome): Step => [
          ...([`settles what is owed for ${name} (${outcome})`, amount > 0] as const),
          () => callAsAdmin('orders-recordManualRefund', { ...refund, outcome }),
          outcome === 'paidBack' ? -amount : 0,
        ]),
      ];
    }),
  ];
  return [payment, others].map(steps => steps.filter(([, isPossible]) => isPossible)) as [Step[], Step[]];
}

it.each<Purchase>([
  {},
  { shares: { walletAmount: 40 } },
  { shares: { walletAmount: 100 } },
  { shares: { walletAmount: 20, cashbackAmount: 30 }, hasTea: true },
  { shares: { cashbackAmount: 70 }, hasMembership: true },
])('accounts for all money after any answers about %o, and never delivers it twice', async purchase => {
  const walks = await Promise.all(
    Array.from({ length: ROUNDS }, async (_, round) => ({
      bought: await buyPlan(purchase),
      pick: createRandom(SEED * 1000 + round),
      steps: [] as string[],
      paid: 0,
    })),
  );
  await runUntil('01-03');
  await Promise.all(
    walks.map(async walk => {
      const { bought, pick, steps } = walk;
      walk.paid = await countMoney(bought, purchase);
      expect(walk.paid).toBe(120 + (purchase.hasTea ? 50 : 0) + (purchase.hasMembership ? 60 : 0));
      for (let count = 0; count < STEPS; count++) {
        const [payment, others] = await listSteps(bought);
        const possible = payment.length && pick([true, true, true, false]) ? payment : others;
        if (!possible.length) return;
        const [name, , run, received = 0] = pick(possible);
        steps.push(name);
        try {
          await run();
          walk.paid = roundMoney(walk.paid + received);
        } catch (error) {
          expect(error).toBeInstanceOf(ApiError);
          steps.push(`(${(error as ApiError).message})`);
        }
        expect(await countMoney(bought, purchase), steps.join(', ')).toBe(walk.paid);
        const isRunning = !isVoid(await bought.read());
        expect(await subscriptionsOf(bought.customer), steps.join(', ')).toHaveLength(isRunning ? 1 : 0);
      }
    }),
  );
  // Each day that was not paid in time moves to the end.
  await runUntil('01-08');
  for (const { bought, steps, paid } of walks) {
    expect(await countMoney(bought, purchase), steps.join(', ')).toBe(paid);
    const order = await bought.read();
    const days = await deliveriesOf(bought.customer);
    if (!isVoid(order)) expect(days, steps.join(', ')).toHaveLength(isBillable(order) ? 4 : 2);
  }
});
