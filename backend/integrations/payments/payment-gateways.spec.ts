import { randomBytes } from 'node:crypto';
import { runInNewContext } from 'node:vm';
import { Hono } from 'hono';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { builtInEnvironment } from '#domain/config/environment';
import { gatewayNames, type GatewayName } from '#domain/payment/gateways';
import type { AnyPath } from '#domain/cloud/document-types';
import { gatewayRecords } from '#backend/demo/gateways';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { Outbox } from '../sandbox/outbox.ts';
import { gatewayDefinitions } from './gateway-definitions.ts';
import { GatewayError, type Attempt, type Checkout, type ApprovedPayment } from './gateway.ts';
import { PaymentGateways } from './payment-gateways.ts';
import { PaymentSandbox } from './sandbox/payment-sandbox.ts';

const store = await openTestStore();
const sandbox = new PaymentSandbox(store, new Outbox(), '');
const options = { store, environment: () => Promise.resolve(builtInEnvironment), appFolder: '' };
const sandboxShop = new PaymentGateways({ ...options, sandbox });
const realShop = new PaymentGateways(options);
const payer = { id: 'user-1', phoneNo: '+911000000005' };
const returnUrl = 'https://shop.example/pay/back/1';

const merge = (path: string, fields: object) => store.transaction(tx => tx.merge(path as AnyPath, fields));

beforeEach(() =>
  store.transaction(async tx => {
    for (const [path, data] of Object.entries(gatewayRecords)) await tx.set(path as AnyPath, data);
  }),
);
afterEach(() => {
  sandbox.resetFaults();
  vi.unstubAllGlobals();
});

async function start(name: GatewayName, money = { amount: 6999, currency: 'INR' }) {
  const { gateway } = (await sandboxShop.account(name))!;
  const attempt: Attempt = { id: `pay${randomBytes(12).toString('hex')}`, ...money };
  attempt.reference = (await gateway.start(attempt, payer, returnUrl)).reference;
  const fetchPayment = () => gateway.fetchPayment(attempt);
  const pay = async () => {
    await sandbox.pay(attempt.id);
    await gateway.capture?.(attempt, (await fetchPayment()) as ApprovedPayment);
    return (await fetchPayment()) as ApprovedPayment;
  };
  return { gateway, attempt, fetchPayment, pay, atGateway: () => sandbox.ledger.read(attempt.id) };
}

describe.each(gatewayNames)('%s', name => {
  it('follows a payment from unpaid through declined to paid', async () => {
    const { attempt, fetchPayment, pay, atGateway } = await start(name);
    expect(await fetchPayment()).toEqual({ is: 'unpaid' });
    await sandbox.decline(attempt.id);
    expect(await fetchPayment()).toEqual({ is: 'declined' });
    expect(await pay()).toMatchObject({ is: 'paid', amount: 6999, currency: 'INR' });
    expect(await atGateway()).toMatchObject({ state: 'paid', amount: 6999 });
  });

  it('reports a payment as pending until the bank has confirmed it', async () => {
    const { attempt, fetchPayment } = await start(name);
    await sandbox.delay(attempt.id);
    expect(await fetchPayment()).toEqual({ is: 'pending' });
    await sandbox.delay(attempt.id, -1);
    expect(await fetchPayment()).toMatchObject({ is: 'paid' });
  });

  it('repeats a refund whose response was lost', async () => {
    const { gateway, attempt, pay, atGateway } = await start(name);
    const payment = await pay();
    sandbox.loseNextResponse('refund');
    await expect(gateway.refund(attempt, payment)).rejects.toThrow(GatewayError);
    await gateway.refund(attempt, payment);
    expect(await atGateway()).toMatchObject({ state: 'refunded' });
  });

  it('accepts a refund that was made in the dashboard, but not one that is rejected', async () => {
    const { gateway, attempt, pay } = await start(name);
    const payment = await pay();
    await sandbox.ledger.transition(attempt.id, ['paid'], { state: 'pending' });
    await expect(gateway.refund(attempt, payment)).rejects.toThrow(GatewayError);
    await sandbox.ledger.transition(attempt.id, ['pending'], { state: 'refunded', refundKey: 'dashboard' });
    await expect(gateway.refund(attempt, payment)).resolves.toBeUndefined();
  });

  it('throws if the gateway is unreachable or rejects the keys, without quoting them', async () => {
    const { attempt, fetchPayment } = await start(name);
    sandbox.scenario.select('unreachable');
    await expect(fetchPayment()).rejects.toThrow(GatewayError);
    sandbox.resetFaults();

    // Paytm's library logs a signature that it cannot decrypt.
    vi.spyOn(console, 'log').mockImplementationOnce(() => {});
    await merge(`payment/${name}/private/keys`, {
      [gatewayDefinitions[name].keyFields.secret]: 'wrong-secret-123',
    });
    const { gateway } = (await sandboxShop.account(name))!;
    const error: unknown = await gateway.fetchPayment(attempt).catch((thrown: unknown) => thrown);
    expect(error).toBeInstanceOf(GatewayError);
    expect(String(error)).not.toContain('wrong-secret');
  });

  it('refuses to send a request inside a transaction', async () => {
    const { fetchPayment } = await start(name);
    await expect(store.transaction(fetchPayment)).rejects.toThrow();
  });
});

it.each(['razorpay', 'paypal'] as const)('%s captures an approved payment only once', async name => {
  const { gateway, attempt, fetchPayment } = await start(name);
  await sandbox.pay(attempt.id);
  const approved = (await fetchPayment()) as ApprovedPayment;
  expect(approved).toMatchObject({ is: 'approved', amount: 6999 });
  await gateway.capture?.(attempt, approved);
  await gateway.capture?.(attempt, approved);
  expect(await fetchPayment()).toMatchObject({ is: 'paid' });
});

it('reports a capture that PayPal declines', async () => {
  const { gateway, attempt, fetchPayment } = await start('paypal');
  await sandbox.pay(attempt.id);
  const approved = (await fetchPayment()) as ApprovedPayment;
  await sandbox.decline(attempt.id);
  expect(await gateway.capture?.(attempt, approved)).toBe('declined');
});

it('cancels a Stripe payment unless it has been paid', async () => {
  const unpaid = await start('stripe');
  await unpaid.gateway.cancel?.(unpaid.attempt);
  expect(await unpaid.pay()).toEqual({ is: 'unpaid' });

  const paid = await start('stripe');
  await paid.pay();
  await paid.gateway.cancel?.(paid.attempt);
  expect(await paid.fetchPayment()).toMatchObject({ is: 'paid' });
});

it.each([
  ['paypal', 'JPY', 1200, 1200],
  ['paypal', 'HUF', 120_050, 120_100],
  ['paypal', 'USD', 1990, 1990],
  ['stripe', 'KWD', 1250, 1250],
  ['cashfree', 'INR', 111, 111],
] as const)('%s charges %s in its own units', async (name, currency, amount, charged) => {
  const { pay } = await start(name, { amount, currency });
  expect(await pay()).toMatchObject({ is: 'paid', amount: charged, currency });
});

describe('accounts', () => {
  it.each([
    ['razorpay', {}, {}, 'sandbox', undefined],
    ['razorpay', { id: 'rzp_test_1' }, {}, 'test', undefined],
    ['razorpay', { id: 'rzp_live_1' }, {}, undefined, 'live'],
    ['razorpay', { id: 'rzp_live_1' }, { keySecret: '' }, undefined, undefined],
    ['razorpay', { id: '' }, {}, undefined, undefined],
    ['stripe', { publishableKey: 'pk_live_1' }, { secretKey: 'sk_test_1' }, 'test', undefined],
    ['stripe', { publishableKey: 'pk_live_1' }, { secretKey: 'sk_live_1' }, undefined, 'live'],
    ['paypal', { client_id: 'A1' }, { test: true }, 'test', undefined],
    ['paypal', { client_id: 'A1' }, {}, undefined, 'live'],
    ['paytm', {}, {}, 'sandbox', undefined],
    ['paytm', { merchantId: 'M1' }, {}, undefined, 'live'],
    ['cashfree', {}, { appId: 'C1', test: true }, 'test', undefined],
    ['cashfree', {}, { appId: 'C1' }, undefined, 'live'],
  ] as const)(
    '%s with %j and %j is %s in sandbox mode and %s in a real shop',
    async (name, settings, secrets, inSandbox, inRealShop) => {
      await merge(`payment/${name}`, settings);
      await merge(`payment/${name}/private/keys`, secrets);
      expect((await sandboxShop.account(name))?.kind).toBe(inSandbox);
      expect((await realShop.account(name))?.kind).toBe(inRealShop);
    },
  );

  it('knows which currencies a real PayPal account accepts, unlike the sandbox', async () => {
    expect((await sandboxShop.account('paypal'))?.acceptsCurrency).toBe(true);
    await merge('payment/paypal', { client_id: 'A1' });
    const accepts = async (currencyCode: string) => {
      const environment = () => Promise.resolve({ ...builtInEnvironment, currencyCode });
      return (await new PaymentGateways({ ...options, environment }).account('paypal'))?.acceptsCurrency;
    };
    expect([await accepts('INR'), await accepts('AED'), await accepts('EUR')]).toEqual([false, false, true]);
  });

  it("sends a test account's requests to the gateway's test host", async () => {
    const fetch = vi.fn((_url: string) => Promise.resolve(Response.json([])));
    vi.stubGlobal('fetch', fetch);
    await merge('payment/cashfree/private/keys', { appId: 'C1', test: true });
    const { gateway } = (await sandboxShop.account('cashfree'))!;
    await gateway.fetchPayment({ id: 'a1', reference: 'a1', amount: 100, currency: 'INR' });
    expect(fetch.mock.calls[0][0]).toBe('https://sandbox.cashfree.com/pg/orders/a1/payments');
  });
});

describe("Stripe's card frame", () => {
  const bankPage = 'https://hooks.stripe.com/3d_secure_2/1';
  const origin = 'https://localhost';

  /** Runs the frame's script like a browser, and confirms a card as the app does. */
  async function confirmCard(command: { returnUrl?: string }) {
    await merge('payment/stripe', { active: true, publishableKey: 'pk_live_1' });
    await merge('payment/stripe/private/keys', { secretKey: 'sk_live_1' });
    const page = await new Hono().get('/', c => realShop.renderCardFrame(c)).request('/');
    const confirmCardPayment = vi.fn(
      (_secret: string, _payment: object, options: { handleActions: boolean }) =>
        Promise.resolve({
          paymentIntent: options.handleActions
            ? { status: 'succeeded' }
            : { status: 'requires_action', next_action: { redirect_to_url: { url: bankPage } } },
        }),
    );
    const card = { mount: () => {}, on: () => {} };
    const parent = { postMessage: vi.fn() };
    let onMessage!: (event: object) => Promise<void>;
    runInNewContext(/<script>(.+?)<\/script>/s.exec(await page.text())![1]!, {
      addEventListener: (_: string, listener: typeof onMessage) => (onMessage = listener),
      document: {
        forms: [{ addEventListener: () => {}, dataset: {}, querySelectorAll: () => [] }],
        getElementById: () => ({}),
      },
      getComputedStyle: () => ({}),
      location: { origin: 'https://shop.example' },
      parent,
      Stripe: () => ({ elements: () => ({ create: () => card }), confirmCardPayment }),
    });
    const data = { type: 'confirmCard', clientSecret: 'secret', ...command };
    await onMessage({ source: parent, origin, data });
    return {
      payment: confirmCardPayment.mock.lastCall,
      event: parent.postMessage.mock.lastCall![0] as object,
    };
  }

  it("leaves the bank's page to an app that names a way back, and shows it itself otherwise", async () => {
    expect(await confirmCard({ returnUrl })).toEqual({
      payment: ['secret', { return_url: returnUrl }, { handleActions: false }],
      event: { type: 'bankPageRequired', url: bankPage },
    });
    expect(await confirmCard({})).toEqual({
      payment: ['secret', {}, { handleActions: true }],
      event: { type: 'cardFinished' },
    });
  });
});

describe('checkout page', () => {
  const attempt = { id: 'a1', amount: 6999, currency: 'INR' };
  const open = async (checkout: Checkout) =>
    new Hono()
      .get('/', c => realShop.renderCheckout(c, { attempt, kind: 'live', checkout, returnUrl }))
      .request('/');

  it("escapes the payer's details and allows only its own script and the gateway's", async () => {
    const prefill = { name: '"><script>alert(1)</script>' };
    const response = await open({ gateway: 'razorpay', keyId: 'rzp_live_1', orderId: 'order_1', prefill });
    expect(await response.text()).not.toContain('<script>alert');
    expect(response.headers.get('Content-Security-Policy')).toMatch(
      /script-src 'sha256-[^']+' https:\/\/\*\.razorpay\.com;/,
    );
  });

  it('names the merchant as in the store settings', async () => {
    await merge('settings/store', { storeName: 'Corner Shop' });
    const response = await open({
      gateway: 'razorpay',
      keyId: 'rzp_live_1',
      orderId: 'order_1',
      prefill: {},
    });
    expect(await response.text()).toContain('&quot;name&quot;:&quot;Corner Shop&quot;');
  });

  it('redirects to PayPal', async () => {
    const url = 'https://www.paypal.com/checkoutnow?token=1';
    expect((await open({ gateway: 'paypal', url })).headers.get('Location')).toBe(url);
  });
});
