import { Hono, type Context } from 'hono';
import { z } from 'zod';
import { SANDBOX_BASIC_AUTHORIZATION } from './keys.ts';
import type { SandboxLedger, SandboxPayment, SandboxPaymentState } from './ledger.ts';

const money = z.object({ amount: z.int().min(100), currency: z.string().regex(/^[A-Z]{3}$/) });
const newOrder = money.extend({ receipt: z.string().max(40) });

const statuses: Partial<Record<SandboxPaymentState, string>> = {
  pending: 'created',
  declined: 'failed',
  approved: 'authorized',
  paid: 'captured',
  refunded: 'refunded',
};

const toEntity = ({ id, state, amount, currency }: SandboxPayment) => ({
  id: `pay_${id}`,
  status: statuses[state],
  amount,
  currency,
});

const reject = (c: Context, description: string, status: 400 | 401 = 400) =>
  c.json({ error: { code: 'BAD_REQUEST_ERROR', description } }, status);

export function createFakeRazorpay(ledger: SandboxLedger): Hono {
  const find = (c: Context) => ledger.read(c.req.param('id')?.replace(/^(order|pay)_/, '') ?? '');
  return new Hono()
    .basePath('/v1')
    .use(async (c, next) =>
      c.req.header('Authorization') === SANDBOX_BASIC_AUTHORIZATION
        ? next()
        : reject(c, 'Authentication failed', 401),
    )
    .post('/orders', async c => {
      const { data: order } = newOrder.safeParse(await c.req.json());
      if (!order) return reject(c, 'The amount must be an integer of at least 100');
      const { receipt: id, amount, currency } = order;
      await ledger.create({ id, gateway: 'razorpay', amount, currency });
      return c.json({ id: `order_${id}`, status: 'created', amount, currency });
    })
    .get('/orders/:id/payments', async c => {
      const payment = await find(c);
      if (!payment) return reject(c, 'The id provided does not exist');
      return c.json({ entity: 'collection', items: statuses[payment.state] ? [toEntity(payment)] : [] });
    })
    .get('/payments/:id', async c => {
      const payment = await find(c);
      return payment ? c.json(toEntity(payment)) : reject(c, 'The id provided does not exist');
    })
    .post('/payments/:id/capture', async c => {
      const payment = await find(c);
      const { data } = money.safeParse(await c.req.json());
      if (!payment || data?.amount !== payment.amount || data.currency !== payment.currency)
        return reject(c, 'Capture amount must be equal to the amount authorized');
      if (!(await ledger.transition(payment.id, ['approved'], { state: 'paid' })))
        return reject(c, 'Only an authorized payment can be captured');
      return c.json(toEntity({ ...payment, state: 'paid' }));
    })
    .post('/payments/:id/refund', async c => {
      const payment = await find(c);
      const key = c.req.header('X-Refund-Idempotency');
      const { amount = payment?.amount } = await c.req.json<{ amount?: number }>();
      if (!payment || !key || amount !== payment.amount) return reject(c, 'Invalid refund request');
      const result = await ledger.refund(payment.id, key);
      return result === 'refunded' ? c.json({ id: `rfnd_${payment.id}`, amount }) : reject(c, result);
    });
}
