import { Hono, type Context } from 'hono';
import { z } from 'zod';
import { fromMinorUnits, toMinorUnits } from '#domain/payment/minor-units';
import { SANDBOX_BASIC_AUTHORIZATION } from './keys.ts';
import type { SandboxLedger, SandboxPayment, SandboxPaymentState } from './ledger.ts';

const ACCESS_TOKEN = 'sandbox-access-token';

// Unlike PayPal, the fake accepts INR, which is the demo shop's currency.
const money = z
  .object({ currency_code: z.string().regex(/^[A-Z]{3}$/), value: z.string() })
  .refine(({ currency_code: currency, value }) =>
    (['JPY', 'HUF', 'TWD'].includes(currency) ? /^\d+$/ : /^\d+\.\d\d$/).test(value),
  );
const newOrder = z.object({
  intent: z.literal('CAPTURE'),
  purchase_units: z.tuple([z.object({ custom_id: z.string(), amount: money })]),
});

const captureStatuses: Partial<Record<SandboxPaymentState, string>> = {
  pending: 'PENDING',
  declined: 'DECLINED',
  paid: 'COMPLETED',
  refunded: 'REFUNDED',
};

function toOrder({ id, state, amount: minorUnits, currency }: SandboxPayment) {
  const amount = { currency_code: currency, value: String(fromMinorUnits(minorUnits, currency)) };
  const status = captureStatuses[state];
  const uncapturedStatus = state === 'approved' ? 'APPROVED' : 'PAYER_ACTION_REQUIRED';
  return {
    id: `ORDER-${id}`,
    status: status ? 'COMPLETED' : uncapturedStatus,
    links: [{ rel: 'payer-action', href: `https://www.paypal.com/checkoutnow?token=ORDER-${id}` }],
    purchase_units: [{ amount, payments: status && { captures: [{ id: `CAPTURE-${id}`, status, amount }] } }],
  };
}

const reject = (c: Context, issue: string, status: 400 | 401 | 404 | 422 = 422) =>
  c.json({ details: [{ issue }] }, status);

export function createFakePaypal(ledger: SandboxLedger): Hono {
  const find = (c: Context) => ledger.read(c.req.param('id')?.replace(/^(ORDER|CAPTURE)-/, '') ?? '');
  const requestId = (c: Context) => c.req.header('PayPal-Request-Id') ?? '';
  return new Hono()
    .post('/v1/oauth2/token', async c => {
      const isValid =
        c.req.header('Authorization') === SANDBOX_BASIC_AUTHORIZATION &&
        (await c.req.parseBody())['grant_type'] === 'client_credentials';
      return isValid
        ? c.json({ access_token: ACCESS_TOKEN, expires_in: 32_400 })
        : c.json({ error: 'invalid_client' }, 401);
    })
    .use(async (c, next) => {
      if (c.req.header('Authorization') !== `Bearer ${ACCESS_TOKEN}`) return reject(c, 'INVALID_TOKEN', 401);
      return c.req.method === 'POST' && !requestId(c) ? reject(c, 'PAYPAL_REQUEST_ID_REQUIRED', 400) : next();
    })
    .post('/v2/checkout/orders', async c => {
      const { data } = newOrder.safeParse(await c.req.json());
      if (!data) return reject(c, 'INVALID_PARAMETER_SYNTAX', 400);
      const [{ custom_id: id, amount }] = data.purchase_units;
      const currency = amount.currency_code;
      const payment = {
        id,
        gateway: 'paypal' as const,
        amount: toMinorUnits(Number(amount.value), currency),
        currency,
      };
      await ledger.create(payment);
      return c.json(toOrder({ ...payment, state: 'unpaid' }));
    })
    .get('/v2/checkout/orders/:id', async c => {
      const payment = await find(c);
      return payment ? c.json(toOrder(payment)) : reject(c, 'INVALID_RESOURCE_ID', 404);
    })
    .post('/v2/checkout/orders/:id/capture', async c => {
      const payment = await find(c);
      if (!payment) return reject(c, 'INVALID_RESOURCE_ID', 404);
      if (payment.state === 'declined') return reject(c, 'INSTRUMENT_DECLINED');
      if (await ledger.transition(payment.id, ['approved'], { state: 'paid' }))
        return c.json(toOrder({ ...payment, state: 'paid' }), 201);
      return reject(c, payment.state === 'unpaid' ? 'ORDER_NOT_APPROVED' : 'ORDER_ALREADY_CAPTURED');
    })
    .post('/v2/payments/captures/:id/refund', async c => {
      const payment = await find(c);
      if (!payment || !c.req.param('id').startsWith('CAPTURE-')) return reject(c, 'INVALID_RESOURCE_ID', 404);
      const result = await ledger.refund(payment.id, requestId(c));
      if (result === 'refunded') return c.json({ id: `REFUND-${payment.id}`, status: 'COMPLETED' }, 201);
      return reject(c, result === 'not paid' ? 'REFUND_NOT_ALLOWED' : 'CAPTURE_FULLY_REFUNDED');
    });
}
