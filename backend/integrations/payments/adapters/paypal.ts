import { fromMinorUnits, toMinorUnits } from '#domain/payment/minor-units';
import {
  GatewayError,
  type CheckoutOf,
  type Fetch,
  type GatewayPayment,
  type Gateway,
  type GatewayDefinition,
  type GatewayKeys,
} from '../gateway.ts';
import { basicAuthorization, createJsonClient, type JsonRequest } from './json-client.ts';

interface Money {
  currency_code: string;
  value: string;
}

interface PaypalOrder {
  id: string;
  status: string;
  links: { rel: string; href: string }[];
  purchase_units: {
    amount: Money;
    payments?: { captures?: { id: string; status: string; amount: Money }[] };
  }[];
}

interface PaypalProblem {
  details?: { issue: string }[];
}

/** PayPal refuses payments in any other currency. */
const currencies = [
  ...['AUD', 'BRL', 'CAD', 'CHF', 'CNY', 'CZK', 'DKK', 'EUR', 'GBP', 'HKD', 'HUF', 'ILS'],
  ...['JPY', 'MXN', 'MYR', 'NOK', 'NZD', 'PHP', 'PLN', 'SEK', 'SGD', 'THB', 'TWD', 'USD'],
];
const currenciesWithoutDecimals = ['JPY', 'HUF', 'TWD'];
const TOKEN_EXPIRY_MARGIN_MS = 60_000;

export const paypal: GatewayDefinition<CheckoutOf<'paypal'>> = {
  keyFields: { id: 'client_id', secret: 'secret' },
  isTestAccount: (_, { test }) => Boolean(test),
  // The sandbox also accepts the demo shop's rupees.
  acceptsCurrency: (currency, kind) => currencies.includes(currency) || kind === 'sandbox',
  connect: createPaypal,
  openCheckout: ({ url }) => ({ redirectTo: url }),
};

function createPaypal(keys: GatewayKeys, fetch: Fetch): Gateway {
  const host = keys.isTest ? 'https://api-m.sandbox.paypal.com' : 'https://api-m.paypal.com';
  const sendJson = createJsonClient('paypal', fetch, host);
  let token: { value: string; expiresAt: number } | undefined;

  async function getToken(): Promise<string> {
    if (token && token.expiresAt > Date.now()) return token.value;
    const { data } = await sendJson<{ access_token: string; expires_in: number }>('/v1/oauth2/token', {
      body: 'grant_type=client_credentials',
      headers: {
        Authorization: basicAuthorization(keys.id, keys.secret),
        'Content-Type': 'application/x-www-form-urlencoded',
      },
    });
    token = {
      value: data.access_token,
      expiresAt: Date.now() + data.expires_in * 1000 - TOKEN_EXPIRY_MARGIN_MS,
    };
    return token.value;
  }

  async function send<T>(path: string, request: JsonRequest) {
    const headers = { ...request.headers, Authorization: `Bearer ${await getToken()}` };
    return sendJson<T>(path, { ...request, headers }).catch((error: unknown) => {
      token = undefined; // it may have been revoked
      throw error;
    });
  }

  /** Returns the reason for which PayPal rejected the action, or undefined if it succeeded. */
  async function perform(path: string, requestId: string): Promise<string | undefined> {
    const headers = { 'PayPal-Request-Id': requestId };
    const { ok, data } = await send<PaypalProblem>(path, { body: {}, headers, expect: [422] });
    return ok ? undefined : (data.details?.[0]?.issue ?? 'UNKNOWN');
  }

  return {
    async start({ id, amount, currency }, _, returnUrl) {
      const { data } = await send<PaypalOrder>('/v2/checkout/orders', {
        headers: { 'PayPal-Request-Id': id },
        body: {
          intent: 'CAPTURE',
          purchase_units: [{ custom_id: id, invoice_id: id, amount: toMoney(amount, currency) }],
          payment_source: {
            paypal: {
              experience_context: {
                user_action: 'PAY_NOW',
                shipping_preference: 'NO_SHIPPING',
                return_url: returnUrl,
                cancel_url: returnUrl,
              },
            },
          },
        },
      });
      const link = data.links.find(({ rel }) => rel === 'payer-action' || rel === 'approve');
      if (!link) throw new GatewayError('paypal', 'the order has no approval link');
      return { reference: data.id, checkout: { gateway: 'paypal', url: link.href } };
    },

    async fetchPayment({ reference }) {
      if (!reference) return { is: 'unpaid' };
      const { ok, data } = await send<PaypalOrder>(`/v2/checkout/orders/${reference}`, { expect: [404] });
      // PayPal deletes an order that expires unpaid.
      return ok ? toGatewayPayment(data) : { is: 'unpaid' };
    },

    async capture({ id }, { paymentId }) {
      const issue = await perform(`/v2/checkout/orders/${paymentId}/capture`, `${id}-capture`);
      if (issue === 'INSTRUMENT_DECLINED') return 'declined';
      if (issue && issue !== 'ORDER_ALREADY_CAPTURED')
        throw new GatewayError('paypal', `the capture was rejected (${issue})`);
      return undefined;
    },

    async refund({ id }, { paymentId }) {
      const issue = await perform(`/v2/payments/captures/${paymentId}/refund`, `${id}-refund`);
      if (issue && issue !== 'CAPTURE_FULLY_REFUNDED')
        throw new GatewayError('paypal', `the refund was rejected (${issue})`);
    },
  };
}

function toGatewayPayment({ id, status, purchase_units: [unit] }: PaypalOrder): GatewayPayment {
  // A completed order can hold a pending or declined capture, so the capture's status decides.
  const capture = unit.payments?.captures?.[0];
  if (!capture)
    return status === 'APPROVED'
      ? { is: 'approved', paymentId: id, ...fromMoney(unit.amount) }
      : { is: 'unpaid' };
  if (capture.status === 'COMPLETED')
    return { is: 'paid', paymentId: capture.id, ...fromMoney(capture.amount) };
  if (capture.status === 'PENDING') return { is: 'pending' };
  return { is: ['DECLINED', 'FAILED'].includes(capture.status) ? 'declined' : 'unpaid' };
}

function toMoney(minorUnits: number, currency: string): Money {
  const amount = fromMinorUnits(minorUnits, currency);
  // Rounds up, because a payment below the attempt's amount would be refunded.
  const value = currenciesWithoutDecimals.includes(currency) ? String(Math.ceil(amount)) : amount.toFixed(2);
  return { currency_code: currency, value };
}

const fromMoney = ({ currency_code: currency, value }: Money) => ({
  amount: toMinorUnits(Number(value), currency),
  currency,
});
