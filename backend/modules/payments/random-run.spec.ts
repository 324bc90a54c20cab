import { expect, it } from 'vitest';
import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import { refundableAmount } from '#domain/order/order-balance';
import { gatewayNames } from '#domain/payment/gateways';
import { noShares, usableShares } from '#domain/payment/wallet-shares';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { withDefaults } from '#domain/settings/read-settings';
import { checkAttempt } from './attempts/check-attempt.ts';
import { startPaymentShop } from './testing/payment-shop.ts';

/** Set PAYMENT_SEED to try other sequences. */
const SEED = Number(process.env['PAYMENT_SEED'] ?? 20_261);
const ROUNDS = 150;
const STOCK = 25;
const GIFT = { balance: 150, cashback: 80 };

let state = SEED;
/** The Park-Miller generator. */
const random = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647;
const pick = <T>(items: readonly T[]): T => items[Math.floor(random() * items.length)]!;
const total = (amounts: number[]) => roundMoney(sum(amounts));

const shop = await startPaymentShop();
const { sandbox, store, server } = shop;
const product = await shop.addProduct({ productQty: String(STOCK) });
const surcharge = { charge: 2.5, type: 'percent', chargeName: '', maxCharge: 0 };
await shop.merge('payment/razorpay', { extraChargeRazorpay: surcharge });

/** Returns a function that lets one customer take a random step. */
async function addActor() {
  const customer = await shop.addCustomer(GIFT);
  const orders: string[] = [];
  const attempts: string[] = [];
  const shares = async (id: string, isUsed: boolean) => {
    const [balance, cashback] = await customer.balances();
    return isUsed
      ? usableShares(await shop.readOrder(id), { balance, cashback }, withDefaults('settings/wallet'))
      : noShares;
  };

  // All random values are drawn before the first await, so that the sequence does not depend on timing.
  function step(): Promise<unknown> {
    const [order, attempt] = [pick(orders.slice(-2)), pick(attempts.slice(-3))];
    const [gateway, topUpGateway] = [pick(gatewayNames), pick(['razorpay', 'paytm'] as const)];
    const [usesWallet, isPartial, isEnded] = [random() < 0.4, random() < 0.3, random() < 0.5];
    const amount = roundMoney(1 + random() * 60);
    const place = async () => orders.push(await customer.placeOrder(product));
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
    const action = pick([
      ...[place, start, start, start, pay, pay, pay, check, check, check],
      async () => attempts.push(await customer.startTopUp(topUpGateway, amount)),
      () => sandbox.decline(attempt),
      () => shop.age(attempt, 61),
      () => (isEnded ? customer.cancel(order) : shop.merge(`orders/${order}`, { status: 'Cancelled' })),
      async () => customer.settle('payments-paymentWithCash', order, await shares(order, usesWallet)),
      async () => customer.settle('payments-completePaymentWithWallet', order, await shares(order, true)),
    ]);
    return orders.length ? (attempts.length ? action() : start()) : place();
  }
  return { customer, step };
}

it(
  'accounts for all money and stock after random payments, cancellations and failures',
  { timeout: 180_000 },
  async () => {
    const actors = [await addActor(), await addActor(), await addActor(), await addActor()];
    for (let round = 0; round < ROUNDS; round++) {
      if (random() < 0.2)
        sandbox.loseNextResponse(pick(['start', 'fetchPayment', 'capture', 'cancel', 'refund']));
      sandbox.scenario.select(random() < 0.05 ? 'unreachable' : 'reachable');
      await shop.merge('payment/info', { codPercentage: pick([30, 30, 100]) });
      for (const result of await Promise.allSettled(actors.map(({ step }) => step())))
        if (result.status === 'rejected') {
          expect(result.reason).toBeInstanceOf(ApiError);
          expect(result.reason).not.toMatchObject({ code: 'internal' });
        }
    }

    sandbox.resetFaults();
    const listAttempts = () => store.list('paymentAttempts');
    for (const { id } of await listAttempts()) await checkAttempt(id, server.backend);
    const countRefunding = async () => {
      await shop.runJobs('refundPayment', '');
      return (await listAttempts()).filter(({ status }) => status === 'refunding').length;
    };
    await expect.poll(countRefunding, { timeout: 60_000 }).toBe(0);

    const attempts = await listAttempts();
    const orders = await store.list('orders');
    const payments = await sandbox.ledger.list();
    const idsOf = (list: { id: string }[]) => list.map(({ id }) => id).sort();
    for (const outcome of ['paid', 'refunded']) {
      const recorded = idsOf(attempts.filter(({ status }) => status === outcome));
      expect(recorded).toEqual(idsOf(payments.filter(({ state }) => state === outcome)));
      expect(recorded.length).toBeGreaterThan(2);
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
      const onOrders = orders.filter(({ userId }) => userId === customer.uid).map(refundableAmount);
      expect(total([...balances, ...onOrders])).toBe(
        total([GIFT.balance, GIFT.cashback, ...captured.map(({ amount }) => amount / 100)]),
      );
    }

    for (const { status, payment, ledger, totalAmountToPaid } of orders.filter(
      ({ payment }) => payment.mode,
    )) {
      const dueInCash = payment.completed ? 0 : Number(payment.details?.['amount']);
      if (status !== 'Cancelled')
        expect(total([...Object.values(ledger?.paid ?? {}), dueInCash])).toBe(roundMoney(totalAmountToPaid));
    }
    const holdsStock = ({ status, payment }: Order) => status !== 'Cancelled' && payment.status !== 'failed';
    expect(Number(await shop.stockOf(product))).toBe(STOCK - orders.filter(holdsStock).length);
  },
);
