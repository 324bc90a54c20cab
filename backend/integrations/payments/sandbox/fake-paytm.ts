import { Hono, type Context } from 'hono';
import { z } from 'zod';
import { fromMinorUnits, toMinorUnits } from '#domain/payment/minor-units';
import { SANDBOX_ID } from '../accounts.ts';
import { isSignedForPaytm } from '../adapters/paytm-signature.ts';
import { SANDBOX_SECRET } from './keys.ts';
import type { SandboxLedger } from './ledger.ts';

const amount = z
  .string()
  .regex(/^\d+\.\d\d$/)
  .transform(value => toMinorUnits(Number(value), 'INR'));
const newTransaction = z.object({
  requestType: z.literal('Payment'),
  orderId: z.string().max(50),
  txnAmount: z.object({ value: amount, currency: z.literal('INR') }),
  userInfo: z.object({ custId: z.string().min(1) }),
});
const newRefund = z.object({
  orderId: z.string(),
  txnId: z.string(),
  refId: z.string(),
  refundAmount: amount,
});

/** Paytm responds with status 200 even to a request that failed. */
const respond = (c: Context, resultStatus: string, resultCode: string, fields: object = {}) =>
  c.json({ head: {}, body: { resultInfo: { resultStatus, resultCode }, ...fields } });

const readBody = async (c: Context) => (await c.req.json<{ body: { mid: string; orderId: string } }>()).body;

async function hasValidSignature(c: Context): Promise<boolean> {
  const { head, body } = await c.req.json<{ head: { signature: string }; body: object }>();
  const text = JSON.stringify(body);
  return (await c.req.text()).includes(text) && isSignedForPaytm(text, SANDBOX_SECRET, head.signature);
}

export function createFakePaytm(ledger: SandboxLedger): Hono {
  return new Hono()
    .use(async (c, next) => {
      if ((await readBody(c)).mid !== SANDBOX_ID) return respond(c, 'TXN_FAILURE', '335');
      return (await hasValidSignature(c)) ? next() : respond(c, 'TXN_FAILURE', '330');
    })
    .post('/theia/api/v1/initiateTransaction', async c => {
      const { data } = newTransaction.safeParse(await readBody(c));
      if (!data || data.orderId !== c.req.query('orderId')) return respond(c, 'F', '1007');
      await ledger.create({
        id: data.orderId,
        gateway: 'paytm',
        amount: data.txnAmount.value,
        currency: 'INR',
      });
      return respond(c, 'S', '0000', { txnToken: `token-${data.orderId}` });
    })
    .post('/v3/order/status', async c => {
      const payment = await ledger.read((await readBody(c)).orderId);
      switch (payment?.state) {
        case undefined:
          return respond(c, 'TXN_FAILURE', '334');
        case 'paid':
        case 'refunded':
          return respond(c, 'TXN_SUCCESS', '01', {
            txnId: `TXN${payment.id}`,
            txnAmount: fromMinorUnits(payment.amount, 'INR').toFixed(2),
          });
        case 'pending':
          return respond(c, 'PENDING', '402');
        case 'declined':
          return respond(c, 'TXN_FAILURE', '227');
        default:
          return respond(c, 'NO_RECORD_FOUND', '331');
      }
    })
    .post('/refund/apply', async c => {
      const { data } = newRefund.safeParse(await readBody(c));
      const payment = data && (await ledger.read(data.orderId));
      if (!payment || data.txnId !== `TXN${payment.id}` || data.refundAmount !== payment.amount)
        return respond(c, 'TXN_FAILURE', '600');
      const result = await ledger.refund(payment.id, data.refId);
      if (result === 'refunded') return respond(c, 'PENDING', '601');
      return respond(c, 'TXN_FAILURE', result === 'not paid' ? '600' : '629');
    });
}
