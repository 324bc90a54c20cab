import { Hono, type Context } from 'hono';
import { z } from 'zod';
import { fromMinorUnits, toMinorUnits } from '#domain/payment/minor-units';
import { SANDBOX_ID } from '../accounts.ts';
import { SANDBOX_SECRET } from './keys.ts';
import type { SandboxLedger, SandboxPayment, SandboxPaymentState } from './ledger.ts';

const alphanumeric = z.string().regex(/^[a-z0-9]{3,50}$/i);
const amount = z.number().min(1).multipleOf(0.01);
const newOrder = z.object({
  order_id: z.string().regex(/^[\w-]{3,45}$/),
  order_amount: amount,
  order_currency: z.string().regex(/^[A-Z]{3}$/),
  customer_details: z.object({ customer_id: alphanumeric, customer_phone: z.string().min(10) }),
});
const newRefund = z.object({ refund_amount: amount, refund_id: alphanumeric });

const statuses: Partial<Record<SandboxPaymentState, string>> = {
  pending: 'PENDING',
  declined: 'FAILED',
  paid: 'SUCCESS',
  refunded: 'SUCCESS',
};

const toRefund = ({ refundKey, amount, currency }: SandboxPayment) => ({
  refund_id: refundKey,
  refund_amount: fromMinorUnits(amount, currency),
  refund_status: 'SUCCESS',
});

const reject = (c: Context, code: string, status: 400 | 401 | 404 | 409 = 400) => c.json({ code }, status);

export function createFakeCashfree(ledger: SandboxLedger): Hono {
  return new Hono()
    .basePath('/pg')
    .use(async (c, next) => {
      if (c.req.header('x-client-id') !== SANDBOX_ID || c.req.header('x-client-secret') !== SANDBOX_SECRET)
        return reject(c, 'authentication_error', 401);
      return c.req.header('x-api-version') ? next() : reject(c, 'version_missing');
    })
    .post('/orders', async c => {
      const { data } = newOrder.safeParse(await c.req.json());
      if (!data) return reject(c, 'request_invalid');
      const { order_id: id, order_currency: currency } = data;
      if (await ledger.read(id)) return reject(c, 'order_already_exists', 409);
      await ledger.create({
        id,
        gateway: 'cashfree',
        amount: toMinorUnits(data.order_amount, currency),
        currency,
      });
      return c.json({ order_id: id, order_status: 'ACTIVE', payment_session_id: `session_${id}` });
    })
    .get('/orders/:id/payments', async c => {
      const payment = await ledger.read(c.req.param('id'));
      if (!payment) return reject(c, 'order_not_found', 404);
      const entity = {
        cf_payment_id: `cf_${payment.id}`,
        payment_status: statuses[payment.state],
        order_amount: fromMinorUnits(payment.amount, payment.currency),
        order_currency: payment.currency,
      };
      return c.json(entity.payment_status ? [entity] : []);
    })
    .get('/orders/:id/refunds', async c => {
      const payment = await ledger.read(c.req.param('id'));
      return c.json(payment?.state === 'refunded' ? [toRefund(payment)] : []);
    })
    .post('/orders/:id/refunds', async c => {
      const payment = await ledger.read(c.req.param('id'));
      const { data } = newRefund.safeParse(await c.req.json());
      if (!payment || !data || toMinorUnits(data.refund_amount, payment.currency) !== payment.amount)
        return reject(c, 'request_invalid');
      if (payment.refundKey === data.refund_id) return reject(c, 'refund_already_exists', 409);
      return (await ledger.refund(payment.id, data.refund_id)) === 'refunded'
        ? c.json(toRefund({ ...payment, refundKey: data.refund_id }))
        : reject(c, 'refund_amount_invalid');
    });
}
