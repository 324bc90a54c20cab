import { format } from 'node:util';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { gatewayNames, type GatewayName } from '#domain/payment/gateways';
import type { PaymentChoices } from '#domain/payment/payment-terms';
import type { BackendContext } from '#backend/context';
import type { Job } from '#backend/engine/store/job';
import { gatewayDefinitions } from '#backend/integrations/payments/gateway-definitions';
import { basicAuthorization } from '#backend/integrations/payments/adapters/json-client';
import { logger } from '#backend/lib/logger';
import { expirePayment } from '../../orders/expire-payment.job.ts';
import { debitWallet } from '../../wallet/debit.ts';
import { startPaymentShop } from '../testing/payment-shop.ts';
import { checkPayment } from './check-payment.job.ts';
import { refundPayment } from './refund-payment.job.ts';
import { startAttempt } from './start-attempt.ts';

const shop = await startPaymentShop();
const { sandbox, store, server } = shop;
const shares = { walletAmount: 30, cashbackAmount: 20 };

afterEach(async () => {
  sandbox.resetFaults();
  await shop.resetSettings();
});

const statusOf = async (id: string) => (await shop.readAttempt(id)).status;
const atGateway = async (id: string) => (await sandbox.ledger.read(id))?.state;
const notify = (body: string) => fetch(`${server.baseUrl}/pay/webhook`, { method: 'POST', body });

async function runJob(job: Job<BackendContext>, argument: unknown): Promise<void> {
  const effects = await job.work(argument, server.backend);
  if (effects) await store.transaction(effects);
}

/** Pays and captures at the gateway, as its automatic capture would. */
async function payAndCapture(id: string, amount?: number): Promise<void> {
  await sandbox.pay(id, { amount });
  await sandbox.ledger.transition(id, ['approved'], { state: 'paid' });
}

async function expectRefund(id: string): Promise<void> {
  await expect.poll(() => statusOf(id)).toBe('refunded');
  expect(await atGateway(id)).toBe('refunded');
}

/** Orders the last unit of a product for 119.99 and starts to pay. */
async function startCheckout(gateway: GatewayName, choices: Partial<PaymentChoices> = shares) {
  const customer = await shop.addCustomer({ balance: 30, cashback: 20 });
  const product = await shop.addProduct();
  const orderDocId = await customer.placeOrder(product);
  const id = await customer.startOrderPayment(gateway, orderDocId, choices);
  return { customer, product, orderDocId, id, order: () => shop.readOrder(orderDocId) };
}

describe.each(gatewayNames)('%s', gateway => {
  it('records a payment once when the app, the return page and the job check at the same time', async () => {
    const { customer, id, order } = await startCheckout(gateway);
    expect(await sandbox.ledger.read(id)).toMatchObject({ amount: 6999, currency: 'INR' });
    expect(await customer.balances()).toEqual([30, 20]);
    await sandbox.pay(id);
    await Promise.all([
      customer.check(id),
      fetch(`${server.baseUrl}/pay/back/${id}`, { method: 'POST', body: 'STATUS=TXN_FAILURE' }),
      runJob(checkPayment, { id }),
      notify(id),
    ]);
    expect(await customer.check(id)).toBe('success');
    expect(await order()).toMatchObject({
      status: 'Confirmed',
      payment: { completed: true, mode: gateway, status: 'completed' },
      ledger: { paid: { wallet: 30, cashback: 20, online: 69.99 } },
    });
    expect(await customer.balances()).toEqual([0, 0]);
    expect(await customer.notes('PaymentMsg')).toMatchObject([{ paymentMode: gateway, author: 'user' }]);
    expect(await atGateway(id)).toBe('paid');
  });

  it('lets the customer retry a declined payment while the checkout is open', async () => {
    const { customer, id } = await startCheckout(gateway);
    await sandbox.decline(id);
    expect(await customer.check(id)).toBe('pending');
    await sandbox.pay(id);
    expect(await customer.check(id)).toBe('success');
  });

  it.each(['failed', 'abandoned'])('releases the stock of a %s payment until the retry', async status => {
    const { customer, product, orderDocId, id, order } = await startCheckout(gateway);
    if (status === 'failed') await sandbox.decline(id);
    expect(await customer.check(id, true)).toBe('failed');
    expect([await statusOf(id), (await order()).payment.status]).toEqual([status, 'failed']);
    expect([await shop.stockOf(product), await customer.balances()]).toEqual(['1', [30, 20]]);
    if (gateway === 'stripe') expect(await atGateway(id)).toBe('closed');

    const retry = await customer.startOrderPayment(gateway, orderDocId);
    await runJob(expirePayment, orderDocId);
    expect([await shop.stockOf(product), (await order()).payment.status]).toEqual(['0', 'pending']);
    await sandbox.pay(retry);
    expect(await customer.check(retry)).toBe('success');
  });

  it('leaves the order alone when an earlier attempt, or that of a confirmed order, fails', async () => {
    const { customer, orderDocId, id, order } = await startCheckout(gateway);
    const latest = await customer.startOrderPayment(gateway, orderDocId);
    await customer.check(id, true);
    await shop.merge(`orders/${orderDocId}`, { status: 'Confirmed' });
    await customer.check(latest, true);
    expect((await order()).payment.status).toBe('pending');
  });

  it('waits for a bank that is undecided when the checkout closes', async () => {
    const { customer, id } = await startCheckout(gateway);
    await sandbox.delay(id);
    expect(await customer.check(id, true)).toBe('pending');
    await sandbox.decline(id);
    expect(await customer.check(id)).toBe('failed');
  });

  it.each(['webhook', 'job'])('settles through the %s when the phone dies after paying', async trigger => {
    const { customer, id } = await startCheckout(gateway);
    await sandbox.pay(id);
    await (trigger === 'job' ? shop.runJobs('checkPayment', id) : notify(JSON.stringify({ receipt: id })));
    await expect.poll(() => statusOf(id)).toBe('paid');
    expect(await customer.notes('PaymentMsg')).toHaveLength(1);
  });

  it.each(['still there', 'sold'])('handles a payment that arrives late, with the stock %s', async stock => {
    const { customer, product, id, order } = await startCheckout(gateway);
    await payAndCapture(id);
    sandbox.scenario.select('unreachable');
    expect(await customer.check(id, true)).toBe('pending');
    await shop.age(id, 61);
    expect(await customer.check(id)).toBe('failed');
    if (stock === 'sold') await (await shop.addCustomer()).placeOrder(product);
    else expect(await shop.stockOf(product)).toBe('1');

    sandbox.resetFaults();
    await shop.merge(`payment/${gateway}`, { active: false });
    await customer.check(id);
    if (stock === 'sold') await expectRefund(id);
    expect((await order()).payment.completed).toBe(stock !== 'sold');
    expect(await shop.stockOf(product)).toBe('0');
  });

  it('does not keep a payment for a cancelled order', async () => {
    const { customer, orderDocId, id } = await startCheckout(gateway);
    await customer.cancel(orderDocId);
    await sandbox.pay(id);
    expect(await customer.check(id)).toBe('failed');
    if (gateway === 'razorpay' || gateway === 'paypal') expect(await atGateway(id)).toBe('approved');
    else await expectRefund(id);
    expect(await customer.balances()).toEqual([30, 20]);
  });

  it('credits the wallet when a paid order is cancelled', async () => {
    const { customer, orderDocId, id } = await startCheckout(gateway);
    await sandbox.pay(id);
    await customer.check(id);
    await shop.merge(`orders/${orderDocId}`, { status: 'Cancelled' });
    expect(await customer.balances()).toEqual([99.99, 20]);
  });

  it.each([
    ['in full', false, 119.99],
    ['in part', true, 83.99],
  ])('refunds the second of two attempts paid %s', async (_, isPartial, online) => {
    await shop.merge('payment/info', { codPercentage: 30 });
    const { customer, orderDocId, id, order } = await startCheckout(gateway, { isPartial });
    const second = await customer.startOrderPayment(gateway, orderDocId, { isPartial });
    await Promise.all([payAndCapture(id), payAndCapture(second)]);
    expect([await customer.check(id), await customer.check(second)]).toEqual(['success', 'failed']);
    await expectRefund(second);
    expect((await order()).ledger?.paid?.online).toBe(online);
  });

  it('starts no new attempt if the previous one turns out to be paid', async () => {
    const { customer, orderDocId, id } = await startCheckout(gateway);
    await sandbox.pay(id);
    expect(await customer.startOrderPayment(gateway, orderDocId)).toBe(id);
    expect(await statusOf(id)).toBe('paid');
  });

  it.each(['wallet was spent', 'amount is too small', 'total has changed'])(
    'refunds if the %s',
    async cause => {
      const { customer, orderDocId, id, order } = await startCheckout(gateway);
      const spend = { from: 'balance', amount: 1, message: '' } as const;
      if (cause === 'wallet was spent') await store.transaction(tx => debitWallet(customer.uid, spend, tx));
      if (cause === 'total has changed') await shop.merge(`orders/${orderDocId}`, { totalAmountToPaid: 200 });
      const balances = await customer.balances();
      await payAndCapture(id, cause === 'amount is too small' ? 6998 : undefined);
      expect(await customer.check(id)).toBe('failed');
      await expectRefund(id);
      expect([await customer.balances(), (await order()).payment.status]).toEqual([balances, 'failed']);
    },
  );

  it('repeats a refund whose response is lost', async () => {
    const { customer, orderDocId, id } = await startCheckout(gateway);
    await customer.cancel(orderDocId);
    await payAndCapture(id);
    sandbox.loseNextResponse('refund');
    await customer.check(id);
    const retries = () =>
      store.database.query(`select 1 from job where argument @> $1::text::jsonb`, [
        JSON.stringify({ id, failures: 1 }),
      ]);
    await expect.poll(retries).toHaveLength(1);
    expect([await statusOf(id), await atGateway(id)]).toEqual(['refunding', 'refunded']);
    await runJob(refundPayment, { id, failures: 1 });
    await expectRefund(id);
  });

  it('fails the attempt if the gateway does not accept it', async () => {
    const customer = await shop.addCustomer();
    const orderDocId = await customer.placeOrder(await shop.addProduct());
    sandbox.scenario.select('unreachable');
    await expect(customer.startOrderPayment(gateway, orderDocId)).rejects.toMatchObject({
      code: 'unavailable',
    });
    expect((await shop.readOrder(orderDocId)).payment.status).toBe('failed');
  });

  it('logs a rejected key without revealing it', async () => {
    const { customer, orderDocId, id } = await startCheckout(gateway);
    const logs = (['info', 'warn', 'error'] as const).map(level => vi.spyOn(logger, level));
    onTestFinished(() => logs.forEach(log => log.mockRestore()));
    const secret = 'wrong-secret-123';
    await shop.merge(`payment/${gateway}/private/keys`, {
      [gatewayDefinitions[gateway].keyFields.secret]: secret,
    });
    expect(await customer.check(id, true)).toBe('pending');
    await expect(customer.startOrderPayment(gateway, orderDocId)).rejects.toMatchObject({
      code: 'unavailable',
    });

    const text = logs.flatMap(log => log.mock.calls.map(parts => format(...parts))).join('\n');
    expect(text).toContain(`payment ${id} failed`);
    expect(text).not.toContain(secret);
    expect(text).not.toContain(basicAuthorization('sandbox', secret));
  });

  it('believes neither a forged webhook nor a replayed payment', async () => {
    const paid = await startCheckout(gateway);
    const { customer, orderDocId, id, order } = await startCheckout(gateway);
    await sandbox.pay(paid.id);
    await paid.customer.check(paid.id);
    const { details } = (await paid.order()).payment;
    const replay = { order: { id: orderDocId }, mode: gateway, txnRes: details, amount: 6999 };
    const save = (attemptId: string) =>
      customer.call('payments-saveOrderPaymentDetails', { ...replay, attemptId });
    await notify(JSON.stringify({ id, status: 'paid', ...details }));
    await expect(save(paid.id)).rejects.toMatchObject({ code: 'not-found' });
    expect(await save(id)).toEqual({ status: 'pending' });
    expect((await order()).payment.completed).toBe(false);
  });
});

describe.each(['razorpay', 'paytm'] as const)('a top-up with %s', gateway => {
  it('is limited at the start, and credited once even if two together pass the limit', async () => {
    const customer = await shop.addCustomer({ balance: 9800, cashback: 0 });
    await expect(customer.startTopUp(gateway, 200.01)).rejects.toThrow('wallet-limit');
    const ids = [await customer.startTopUp(gateway, 200), await customer.startTopUp(gateway, 150.5)];
    for (const attemptId of [...ids, ...ids]) {
      await sandbox.pay(attemptId);
      expect(await customer.call('wallet-addMoneyToWalletByUser', { attemptId })).toEqual({
        status: 'success',
      });
    }
    expect(await customer.balances()).toEqual([10_150.5, 0]);
  });

  it.each(['deleted', 'erased'])('is refunded if the account was %s meanwhile', async how => {
    const customer = await shop.addCustomer();
    const id = await customer.startTopUp(gateway, 100);
    await store.transaction(tx =>
      how === 'deleted'
        ? tx.delete(`users/${customer.uid}`)
        : tx.set(`block/${customer.uid}`, { deleteData: true }),
    );
    await payAndCapture(id);
    await runJob(checkPayment, { id });
    await expectRefund(id);
  });
});

it('abandons a checkout after 30 minutes, and keeps checking until the gateway has answered', async () => {
  const { id } = await startCheckout('paytm');
  const nextCheck = async (step: number) => checkPayment.work({ id, step }, server.backend);
  await shop.age(id, 29);
  expect([await nextCheck(4), await statusOf(id)]).toEqual([expect.any(Function), 'started']);
  await shop.age(id, 30);
  expect([await nextCheck(11), await statusOf(id)]).toEqual([undefined, 'abandoned']);
  sandbox.scenario.select('unreachable');
  expect(await nextCheck(11)).toBeDefined();
});

it('limits the payments that one customer can start in a real shop', async () => {
  const [customer, other] = [await shop.addCustomer(), await shop.addCustomer()];
  const request = { gateway: 'paytm', amount: 1, purpose: { type: 'topUp' } } as const;
  const start = (uid: string) => startAttempt(request, uid, { ...server.backend, isSandbox: false });
  for (let count = 0; count < 15; count++) await start(customer.uid);
  await expect(start(customer.uid)).rejects.toMatchObject({ code: 'too-many' });
  expect(await start(other.uid)).toMatchObject({ status: 'started' });
});

it('confirms an order whose released stock has been sold only without the sold items', async () => {
  const { customer, product, orderDocId, id } = await startCheckout('paytm');
  await customer.check(id, true);
  await (await shop.addCustomer()).placeOrder(product);
  await expect(customer.startOrderPayment('paytm', orderDocId)).rejects.toThrow('not-enough-left');
  await expect(shop.merge(`orders/${orderDocId}`, { status: 'Confirmed' })).rejects.toThrow(
    'not-enough-left',
  );
  await shop.merge(`orders/${orderDocId}`, { unavailable: { 0: 1 } });
  await shop.merge(`orders/${orderDocId}`, { status: 'Confirmed' });
  expect(await shop.stockOf(product)).toBe('0');
});

it.each(['still there', 'used for another order'])(
  'gives back the coupon and free product of a failed payment, and handles one that arrives late with them %s',
  async state => {
    const coupon = {
      ...{ name: 'ONCE', createdAt: new Date(), validUpto: '2999-12-31', type: 'flat', amount: 20 },
      ...{ qty: 1, usage: 0, perUser: 1, minOrderAmount: 0, maxDiscount: 0, notApplicableProducts: [] },
    };
    const couponPath = 'features/coupons/codes/once';
    await shop.set(couponPath, coupon);
    const [product, gift] = [
      await shop.addProduct({ productQty: '9' }),
      await shop.addProduct({ productQty: '9' }),
    ];
    const offer = {
      active: true,
      orderAmount: 1,
      perUser: 1,
      product: { id: gift, type: 'single', variant: '' },
    };
    await shop.set('settings/freeProductsLimit', { active: true });
    await shop.set(`settings/freeProductsLimit/limits/${gift}`, offer);
    const customer = await shop.addCustomer();
    const fields = { autoConfirmOrder: true, freeProductsAdded: [gift] };
    const order = async () =>
      customer.place(await customer.order({ items: [[product, 1]], coupon: 'ONCE', fields }));
    const countUses = async () => [
      (await store.read(couponPath))!.usage,
      (await store.list(`settings/freeProductsLimit/limits/${gift}/usage`)).length,
    ];

    const { id: orderDocId, totalAmountToPaid } = await order();
    const id = await customer.startOrderPayment('paytm', orderDocId);
    expect(await countUses()).toEqual([1, 1]);
    await payAndCapture(id);
    sandbox.scenario.select('unreachable');
    await shop.age(id, 61);
    expect(await customer.check(id)).toBe('failed');
    expect(await countUses()).toEqual([0, 0]);
    sandbox.resetFaults();

    const isUsed = state !== 'still there';
    if (isUsed) {
      await order();
      const { order: retried, amount } = await shop.choose(await shop.readOrder(orderDocId));
      const purpose = { type: 'order', order: { ...retried, id: orderDocId } } as const;
      await expect(customer.start({ gateway: 'razorpay', amount, purpose })).rejects.toThrow(
        'coupon-used-up',
      );
    }
    await customer.check(id);
    if (isUsed) await expectRefund(id);
    expect(await shop.readOrder(orderDocId)).toMatchObject({
      totalAmountToPaid,
      payment: { completed: !isUsed },
    });
    expect(await countUses()).toEqual([1, 1]);
  },
);

it('shows the checkout only while the attempt is started, and the attempt only to its owner', async () => {
  const { customer, id } = await startCheckout('cashfree');
  const page = async () => (await fetch(`${server.baseUrl}/pay/${id}`)).text();
  expect(await page()).toContain('No real money moves');
  await sandbox.pay(id);
  expect(await customer.call('payments-getOrderDetailsCashfree', { cashfreeOrderId: id })).toMatchObject({
    order_status: 'PAID',
    order_amount: 69.99,
  });
  expect(await page()).toContain('Payment is successful!');

  const path = `paymentAttempts/${id}`;
  expect(await customer.read(path)).toMatchObject({ status: 'paid' });
  await expect(customer.write(path, { status: 'started' })).rejects.toMatchObject({ code: 'denied' });
  expect(await (await shop.addCustomer()).read(path)).toEqual({ id });
});
