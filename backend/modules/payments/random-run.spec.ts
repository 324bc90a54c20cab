import { expect, it } from 'vitest';
import { ApiError } from '#domain/cloud/api-error';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import type { LineCounts } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import {
  answerableAmounts,
  heldAmounts,
  owedByHand,
  refundableAmount,
  refundOutcomes,
} from '#domain/order/order-balance';
import { isOpenOrder, voidedStatuses } from '#domain/order/order-status';
import {
  calcReturnPrice,
  canCorrectReturn,
  hasReturnableItems,
  returnableCounts,
  returnPriceLimits,
} from '#domain/order/returned-items';
import { nextStatuses } from '#domain/order/status-transitions';
import { gatewayNames } from '#domain/payment/gateways';
import { noShares, usableShares } from '#domain/payment/wallet-shares';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { withDefaults } from '#domain/settings/read-settings';
import { checkAttempt } from './attempts/check-attempt.ts';
import { paymentProofPath } from './payments.uploads.ts';
import { startPaymentShop } from './testing/payment-shop.ts';

/** Set PAYMENT_SEED to try other sequences, and PAYMENT_ROUNDS for longer ones. */
const SEED = Number(process.env['PAYMENT_SEED'] ?? 20_261);
const ROUNDS = Number(process.env['PAYMENT_ROUNDS'] ?? 150);
/** The run goes on until every outcome that it checks has happened. */
const MAX_ROUNDS = 4 * ROUNDS;
/** The first product sells out. */
const STOCKS = [12, 5000, 5000];
const GIFT = { balance: 150, cashback: 80 };
const PROOF = '/files/proof.jpg';

let state = SEED;
/** The Park-Miller generator. */
const random = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
const pick = <T>(items: readonly T[]): T => items[Math.floor(random() * items.length)]!;
const total = (amounts: (number | undefined)[]) => roundMoney(sum(amounts.map(amount => amount ?? 0)));

const shop = await startPaymentShop();
const { sandbox, store, server } = shop;
const surcharge = { charge: 2.5, type: 'percent', chargeName: '', maxCharge: 0 };
await shop.merge('payment/razorpay', { extraChargeRazorpay: surcharge });

async function addStaff(role: 'admin' | 'deliveryAgent' | 'vendor') {
  const user = await shop.addCustomer();
  await shop.merge(`users/${user.uid}`, { role });
  return user;
}
const [admin, agent, vendor] = [
  await addStaff('admin'),
  await addStaff('deliveryAgent'),
  await addStaff('vendor'),
];
await shop.set(`features/multiVendor/vendors/${vendor.uid}`, { name: 'Vera', active: true });
const products: string[] = [];
for (const [index, units] of STOCKS.entries())
  products.push(
    await shop.addProduct({ productQty: String(units), vendorId: index === 1 ? vendor.uid : '' }),
  );
const orders: string[] = [];

// In every step, all random values are drawn before the first await, so that the sequence does not depend on timing.

/** Returns a function that lets one customer take a random step. */
async function addCustomer() {
  const customer = await shop.addCustomer(GIFT);
  const ownOrders: string[] = [];
  const attempts: string[] = [];
  const shares = async (id: string, isUsed: boolean) => {
    const [balance, cashback] = await customer.balances();
    return isUsed
      ? usableShares(await shop.readOrder(id), { balance, cashback }, withDefaults('settings/wallet'))
      : noShares;
  };

  function step(): Promise<unknown> {
    const [order, attempt] = [pick(ownOrders.slice(-2)), pick(attempts.slice(-3))];
    const [gateway, topUpGateway] = [pick(gatewayNames), pick(['razorpay', 'paytm'] as const)];
    const [usesWallet, isPartial, isEnded] = [random() < 0.4, random() < 0.3, random() < 0.5];
    const amount = roundMoney(1 + random() * 60);
    const items = products.map(id => [id, Math.floor(random() * 3)] as const).filter(([, units]) => units);
    const place = async () => {
      if (!items.length) return;
      const fields = { autoConfirmOrder: true };
      const { id } = await customer.place(await customer.order({ items, fields }));
      ownOrders.push(id);
      orders.push(id);
    };
    const start = async () => {
      const choices = {
        ...(await shares(order, usesWallet)),
        isPartial,
        ...(gateway === 'razorpay' && { surcharge }),
      };
      attempts.push(await customer.startOrderPayment(gateway, order, choices));
    };
    const pay = async () => {
      await sandbox.pay(attempt);
      if (isEnded) await sandbox.ledger.transition(attempt, ['approved'], { state: 'paid' });
    };
    const check = () =>
      Promise.all([customer.check(attempt, isEnded), checkAttempt(attempt, server.backend)]);
    const sendProof = async () => {
      await shop.set(paymentProofPath(order), { url: PROOF });
      const { order: choices } = await shop.choose(
        await shop.readOrder(order),
        await shares(order, usesWallet),
      );
      await customer.call('payments-completeManualPayment', {
        order: choices,
        mode: 'upiManual',
        screenshot: PROOF,
      });
    };
    const action = pick([
      ...[place, place, start, start, start, pay, pay, pay, check, check, check, sendProof],
      async () => attempts.push(await customer.startTopUp(topUpGateway, amount)),
      () => sandbox.decline(attempt),
      () => shop.age(attempt, 61),
      async () => isEnded && customer.cancel(order),
      async () => customer.settle('payments-paymentWithCash', order, await shares(order, usesWallet)),
      async () => customer.settle('payments-completePaymentWithWallet', order, await shares(order, true)),
    ]);
    return ownOrders.length ? (attempts.length ? action() : start()) : place();
  }
  return { customer, step };
}

/** Moves an order forward or calls it off, or corrects what is supplied and paid. */
async function actAsStaff(): Promise<unknown> {
  const [id, choice, missing, outcome] = [
    pick(orders.slice(-12)),
    random(),
    Math.floor(random() * 3),
    pick(refundOutcomes),
  ];
  const order = id && (await shop.readOrder(id));
  if (!order) return;
  const { orderId } = order;
  const next = nextStatuses(order, 'admin');
  const status = choice < 0.1 ? next[0] : next.at(-1);
  if (choice > 0.9) return shop.merge(`products/${products[2]!}`, { prodPrice: 100 + missing });
  if (choice > 0.8)
    return admin.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: missing } });
  if (choice > 0.75) return admin.call('payments-updatePaymentComplete', { orderId });
  const answerable = Object.entries(answerableAmounts(order)).filter(([, amount]) => amount > 0);
  if (choice > 0.4 && answerable.length) {
    const [answer, amount] = answerable[missing % answerable.length]!;
    return admin.call('payments-reviewManualPayment', { orderId, amount, answer });
  }
  if (choice > 0.65) return admin.call('orders-assignDeliveryAgent', { orderId, agentId: agent.uid });
  if (owedByHand(order))
    return admin.call('orders-recordManualRefund', { orderId, amount: owedByHand(order), outcome });
  if (hasReturnableItems(order) || canCorrectReturn(order)) {
    // Nothing, what the items cost, or all that the order does.
    const returned = missing ? addReturnedItem(order) : returnableCounts(order);
    const { min, max } = returnPriceLimits(order);
    const refundAmount = [min, calcReturnPrice(order, returned), max][Math.floor(choice * 10) % 3];
    const request = { order: { id }, returned, refundAmount, toWallet: outcome === 'toWallet' };
    return choice < 0.3 && admin.call('orders-returnOrderByAdmin', request);
  }
  return status && admin.call('orders-changeStatus', { orderId, status });
}

/** Adds one item of the first line of which not all have come back. */
function addReturnedItem(order: Order): LineCounts {
  const { returned = {} } = order;
  const left = Object.entries(returnableCounts(order)).find(
    ([index, count]) => count > (returned[index] ?? 0),
  );
  return left ? { ...returned, [left[0]]: (returned[left[0]] ?? 0) + 1 } : returned;
}

async function actAsAgent(): Promise<unknown> {
  const choice = random();
  const assigned = await store.list('orders', { where: [['deliveryAgentId', '==', agent.uid]] });
  const order = assigned.find(isOpenOrder);
  if (!order) return;
  const { orderId } = order;
  if (choice < 0.3) return agent.call('payments-updatePaymentComplete', { orderId });
  if (choice < 0.5) return agent.call('orders-saveUnavailableProducts', { orderId, unavailable: { 0: 1 } });
  const status = nextStatuses(order, 'deliveryAgent').at(-1);
  return agent.call('orders-changeStatus', { orderId, status });
}

async function actAsVendor(): Promise<unknown> {
  const [id, status, missing] = [
    pick(orders.slice(-6)),
    pick(['notSet', 'prepared', 'cancelled', 'dispatched'] as const),
    random() < 0.2,
  ];
  const lines = id ? (await shop.readOrder(id)).products : [];
  const index = lines.findIndex(({ vendorId }) => vendorId === vendor.uid);
  if (index < 0) return;
  const unavailable = missing ? { [index]: 1 } : {};
  return vendor.call('vendors-setVendorStatus', { orderDocId: id, status, unavailable });
}

/** What the shop has supplied or still has to supply, at the prices of the order and without what staff have taken off for returns. */
const goodsPrice = ({ products, unavailable = {}, extraChargeOnPayment, returnedPrice = 0 }: Order) =>
  total([
    ...products.map(({ price, quantity }, index) => price * (quantity - (unavailable[index] ?? 0))),
    extraChargeOnPayment?.charge,
    -returnedPrice,
  ]);

/** The units of a product that an order keeps from being sold to others. */
function unitsTaken(order: Order, productId: string): number {
  const { status, products, unavailable = {}, returned = {} } = order;
  const isReleased = voidedStatuses.includes(status) || isReleasedByFailedPayment(order);
  return sum(
    products.map((line, index) => {
      if (line.productId !== productId) return 0;
      return isReleased ? (unavailable[index] ?? 0) : line.quantity - (returned[index] ?? 0);
    }),
  );
}

/** How often an outcome happens also depends on timing, because the actors act at the same time. */
async function hasEveryOutcome(): Promise<boolean> {
  const [attempts, placed] = [await store.list('paymentAttempts'), await store.list('orders')];
  const outcomes = [
    ...attempts.map(({ status }) => (status === 'refunding' ? 'refunded' : status)),
    ...placed.flatMap(({ timeline }) => Object.keys(timeline!)),
  ];
  const countOf = (outcome: string) => outcomes.filter(each => each === outcome).length;
  return ['paid', 'refunded', 'Delivered', 'Cancelled', 'Returned'].every(outcome => countOf(outcome) > 2);
}

it(
  'accounts for all money and stock after customers, staff, a vendor and an agent have acted at the same time',
  { timeout: 120_000 + MAX_ROUNDS * 1000 },
  async () => {
    const actors = [await addCustomer(), await addCustomer(), await addCustomer(), await addCustomer()];
    for (let round = 0; round < ROUNDS || (round < MAX_ROUNDS && !(await hasEveryOutcome())); round++) {
      if (random() < 0.2)
        sandbox.loseNextResponse(pick(['start', 'fetchPayment', 'capture', 'cancel', 'refund']));
      sandbox.scenario.select(random() < 0.05 ? 'unreachable' : 'reachable');
      const upiManual = { active: true, upiId: 'shop@upi', qrCode: '' };
      await shop.merge('payment/info', { codPercentage: pick([30, 30, 100]), upiManual });
      const steps = [
        ...actors.map(({ step }) => step()),
        actAsStaff(),
        actAsStaff(),
        actAsAgent(),
        actAsVendor(),
      ];
      for (const result of await Promise.allSettled(steps))
        if (result.status === 'rejected') {
          expect(result.reason).toBeInstanceOf(ApiError);
          expect(result.reason).not.toMatchObject({ code: 'internal' });
        }
    }

    expect(await hasEveryOutcome()).toBe(true);

    sandbox.resetFaults();
    const listAttempts = () => store.list('paymentAttempts');
    for (const { id } of await listAttempts()) await checkAttempt(id, server.backend);
    const countRefunding = async () => {
      await shop.runJobs('refundPayment', '');
      return (await listAttempts()).filter(({ status }) => status === 'refunding').length;
    };
    await expect.poll(countRefunding, { timeout: 60_000 }).toBe(0);

    const attempts = await listAttempts();
    const placed = await store.list('orders');
    const payments = await sandbox.ledger.list();
    const idsOf = (list: { id: string }[]) => list.map(({ id }) => id).sort();
    for (const outcome of ['paid', 'refunded']) {
      const recorded = idsOf(attempts.filter(({ status }) => status === outcome));
      expect(recorded).toEqual(idsOf(payments.filter(({ state }) => state === outcome)));
    }

    for (const { customer } of actors) {
      const balances = await customer.balances();
      const entries = await store.list(`users/${customer.uid}/walletTransactions`);
      expect(Math.min(...balances)).toBeGreaterThanOrEqual(0);
      expect(total(balances)).toBe(
        total(entries.map(({ type, amount }) => (type === 'credit' ? amount : -amount))),
      );

      const own = idsOf(attempts.filter(({ userId }) => userId === customer.uid));
      const captured = payments.filter(({ id, state }) => state === 'paid' && own.includes(id));
      const ownOrders = placed.filter(({ userId }) => userId === customer.uid);
      const returnedByHand = ownOrders.map(({ ledger }) => ledger?.refunded?.byHand);
      expect(total([...balances, ...ownOrders.map(refundableAmount), ...returnedByHand])).toBe(
        total([
          ...[GIFT.balance, GIFT.cashback],
          ...captured.map(({ amount }) => amount / 100),
          ...ownOrders.map(({ ledger }) => ledger?.paid?.other),
        ]),
      );
    }

    for (const order of placed) {
      const held = total([refundableAmount(order), order.ledger?.paidTwice]);
      expect(Math.min(...Object.values(heldAmounts(order)))).toBeGreaterThanOrEqual(0);
      if (voidedStatuses.includes(order.status)) expect(held, order.id).toBe(owedByHand(order));
      else if (!isOpenOrder(order) && order.payment.completed)
        expect(held, order.id).toBe(total([goodsPrice(order), owedByHand(order)]));
    }

    const reserved = placed.flatMap(({ ledger }) => ledger?.stock ?? []);
    for (const [index, id] of products.entries()) {
      const taken = STOCKS[index]! - Number(await shop.stockOf(id));
      expect(taken).toBe(
        sum(reserved.filter(({ product }) => product.endsWith(id)).map(({ units }) => units)),
      );
      expect(taken).toBeLessThanOrEqual(STOCKS[index]!);
      if (index > 0) expect(taken).toBe(sum(placed.map(order => unitsTaken(order, id))));
    }
  },
);
