import { Hono, type Context } from 'hono';
import type Stripe from 'stripe';
import { z } from 'zod';
import { SANDBOX_SECRET } from './keys.ts';
import type { SandboxLedger, SandboxPayment, SandboxPaymentState } from './ledger.ts';

const newIntent = z.object({
  amount: z.string().regex(/^[1-9]\d*$/),
  currency: z.string().regex(/^[a-z]{3}$/),
  'metadata[attempt]': z.string(),
});

const statuses: Record<SandboxPaymentState, Stripe.PaymentIntent.Status> = {
  unpaid: 'requires_payment_method',
  declined: 'requires_payment_method',
  pending: 'processing',
  approved: 'requires_capture',
  paid: 'succeeded',
  // A refund does not change the status of a payment intent.
  refunded: 'succeeded',
  closed: 'canceled',
};

const toIntent = ({ id, state, amount, currency }: SandboxPayment): Partial<Stripe.PaymentIntent> => ({
  id: `pi_${id}`,
  client_secret: `pi_${id}_secret_sandbox`,
  status: statuses[state],
  amount,
  amount_received: statuses[state] === 'succeeded' ? amount : 0,
  currency: currency.toLowerCase(),
  last_payment_error: state === 'declined' ? { type: 'card_error', code: 'card_declined' } : null,
});

const reject = (c: Context, code: string, status: 400 | 401 | 404 = 400) =>
  c.json({ error: { type: 'invalid_request_error', code, message: code } }, status);

export function createFakeStripe(ledger: SandboxLedger): Hono {
  const find = (intentId: unknown) => ledger.read(String(intentId).replace(/^pi_/, ''));
  return new Hono()
    .basePath('/v1')
    .use(async (c, next) =>
      c.req.header('Authorization') === `Bearer ${SANDBOX_SECRET}`
        ? next()
        : reject(c, 'api_key_invalid', 401),
    )
    .post('/payment_intents', async c => {
      const { data } = newIntent.safeParse(await c.req.parseBody());
      if (!data || !c.req.header('Idempotency-Key')) return reject(c, 'parameter_invalid');
      const payment = {
        id: data['metadata[attempt]'],
        gateway: 'stripe' as const,
        amount: Number(data.amount),
        currency: data.currency.toUpperCase(),
      };
      await ledger.create(payment);
      return c.json(toIntent({ ...payment, state: 'unpaid' }));
    })
    .get('/payment_intents/:id', async c => {
      const payment = await find(c.req.param('id'));
      return payment ? c.json(toIntent(payment)) : reject(c, 'resource_missing', 404);
    })
    .post('/payment_intents/:id/cancel', async c => {
      const payment = await find(c.req.param('id'));
      if (!payment) return reject(c, 'resource_missing', 404);
      return (await ledger.transition(payment.id, ['unpaid', 'declined'], { state: 'closed' }))
        ? c.json(toIntent({ ...payment, state: 'closed' }))
        : reject(c, 'payment_intent_unexpected_state');
    })
    .post('/refunds', async c => {
      const payment = await find((await c.req.parseBody())['payment_intent']);
      const key = c.req.header('Idempotency-Key');
      if (!payment || !key) return reject(c, 'parameter_invalid');
      const result = await ledger.refund(payment.id, key);
      if (result === 'refunded') return c.json({ id: `re_${payment.id}`, status: 'succeeded' });
      return reject(c, result === 'not paid' ? 'payment_intent_unexpected_state' : 'charge_already_refunded');
    });
}
