import { fromMinorUnits, toMinorUnits } from '#domain/payment/minor-units';
import {
  GatewayError,
  type CheckoutOf,
  type Fetch,
  type Gateway,
  type GatewayDefinition,
  type GatewayKeys,
} from '../gateway.ts';
import { createJsonClient } from './json-client.ts';

interface CashfreePayment {
  cf_payment_id: string | number;
  payment_status: string;
  /** `payment_amount` is not used because it may include fees. */
  order_amount: number;
  order_currency?: string;
}

const ORDER_LIFETIME_MS = 30 * 60_000;
/** Cashfree requires a phone number, which a user who signed in with another account may not have. */
const PLACEHOLDER_PHONE = '9999999999';

export const cashfree: GatewayDefinition<CheckoutOf<'cashfree'>> = {
  keyFields: { id: 'appId', secret: 'secretKey' },
  isIdPrivate: true,
  isTestAccount: (_, { test }) => Boolean(test),
  connect: createCashfree,
  openCheckout: checkout => ({
    script: 'https://sdk.cashfree.com/js/v3/cashfree.js',
    sources: ['https://sdk.cashfree.com'],
    options: checkout,
    open: `Cashfree({ mode: options.mode }).checkout({ paymentSessionId: options.paymentSessionId, redirectTarget: '_self' });`,
  }),
};

function createCashfree(keys: GatewayKeys, fetch: Fetch): Gateway {
  const host = keys.isTest ? 'https://sandbox.cashfree.com/pg' : 'https://api.cashfree.com/pg';
  const send = createJsonClient('cashfree', fetch, host, {
    'x-client-id': keys.id,
    'x-client-secret': keys.secret,
    'x-api-version': '2026-01-01',
  });

  return {
    async start({ id, amount, currency }, payer, returnUrl) {
      const { data } = await send<{ payment_session_id: string }>('/orders', {
        body: {
          order_id: id,
          order_amount: fromMinorUnits(amount, currency),
          order_currency: currency,
          customer_details: {
            customer_id: toAlphanumeric(payer.id),
            customer_phone: payer.phoneNo || PLACEHOLDER_PHONE,
          },
          order_meta: { return_url: returnUrl },
          order_expiry_time: new Date(Date.now() + ORDER_LIFETIME_MS).toISOString(),
        },
      });
      const mode = keys.isTest ? 'sandbox' : 'production';
      return {
        reference: id,
        checkout: { gateway: 'cashfree', paymentSessionId: data.payment_session_id, mode },
      };
    },

    async fetchPayment(attempt) {
      if (!attempt.reference) return { is: 'unpaid' };
      const { data } = await send<CashfreePayment[]>(`/orders/${attempt.reference}/payments`);
      const find = (status: string) => data.find(payment => payment.payment_status === status);
      const payment = find('SUCCESS');
      if (payment) {
        const currency = payment.order_currency ?? attempt.currency;
        const amount = toMinorUnits(payment.order_amount, currency);
        return { is: 'paid', paymentId: String(payment.cf_payment_id), amount, currency };
      }
      if (find('PENDING')) return { is: 'pending' };
      return { is: find('FAILED') ? 'declined' : 'unpaid' };
    },

    async refund({ id }, { amount, currency }) {
      const refundId = `${toAlphanumeric(id)}R`;
      const { ok } = await send(`/orders/${id}/refunds`, {
        body: { refund_amount: fromMinorUnits(amount, currency), refund_id: refundId },
        expect: [400, 409],
      });
      if (ok) return;
      // A repeated request is rejected, and so is one for an order that was refunded in the dashboard.
      const { data } = await send<{ refund_amount: number; refund_status: string }[]>(
        `/orders/${id}/refunds`,
      );
      const refunded = data
        .filter(refund => ['SUCCESS', 'PENDING', 'ONHOLD'].includes(refund.refund_status))
        .reduce((sum, refund) => sum + toMinorUnits(refund.refund_amount, currency), 0);
      if (refunded < amount) throw new GatewayError('cashfree', 'the refund was rejected');
    },
  };
}

const toAlphanumeric = (text: string) => text.replace(/[^a-z0-9]/gi, '');
