import type Stripe from 'stripe';
import {
  GatewayError,
  type CheckoutOf,
  type Fetch,
  type Gateway,
  type GatewayDefinition,
  type GatewayKeys,
} from '../gateway.ts';
import { REQUEST_TIMEOUT_MS } from './json-client.ts';

export const stripe: GatewayDefinition<CheckoutOf<'stripe'>> = {
  keyFields: { id: 'publishableKey', secret: 'secretKey' },
  isTestAccount: ({ secret }) => !/^[sr]k_live_/.test(secret),
  connect: (keys, fetch, { storeName }) => createStripe(keys, fetch, `${storeName} Payment`),
};

function createStripe(keys: GatewayKeys, fetch: Fetch, description: string): Gateway {
  /** Sends a request. Resolves to undefined if it fails with `expectedCode`. */
  async function send<T>(request: (stripe: Stripe) => Promise<T>): Promise<T>;
  async function send<T>(
    request: (stripe: Stripe) => Promise<T>,
    expectedCode: string,
  ): Promise<T | undefined>;
  async function send<T>(request: (stripe: Stripe) => Promise<T>, expectedCode?: string) {
    // The package is large, and most shops do not use it.
    const { default: StripeClient } = await import('stripe');
    const stripe = new StripeClient(keys.secret, {
      httpClient: StripeClient.createFetchHttpClient(fetch as typeof globalThis.fetch),
      timeout: REQUEST_TIMEOUT_MS,
      maxNetworkRetries: 0,
      telemetry: false,
    });
    try {
      return await request(stripe);
    } catch (error) {
      const { type, code, statusCode } = error as Stripe.errors.StripeError;
      if (expectedCode && code === expectedCode) return undefined;
      // Stripe's own message quotes part of a rejected key.
      throw new GatewayError('stripe', [type, statusCode, code].filter(Boolean).join(' '));
    }
  }

  return {
    async start({ id, amount, currency }) {
      const intent = await send(stripe =>
        stripe.paymentIntents.create(
          {
            amount,
            currency: currency.toLowerCase(),
            description,
            metadata: { attempt: id },
            allowed_payment_method_types: ['card'],
          },
          { idempotencyKey: id },
        ),
      );
      if (!intent.client_secret) throw new GatewayError('stripe', 'the payment has no client secret');
      return { reference: intent.id, checkout: { gateway: 'stripe', clientSecret: intent.client_secret } };
    },

    async fetchPayment({ reference }) {
      if (!reference) return { is: 'unpaid' };
      const intent = await send(stripe => stripe.paymentIntents.retrieve(reference));
      if (intent.status === 'succeeded') {
        const currency = intent.currency.toUpperCase();
        return { is: 'paid', paymentId: intent.id, amount: intent.amount_received, currency };
      }
      if (intent.status === 'processing') return { is: 'pending' };
      return { is: intent.last_payment_error ? 'declined' : 'unpaid' };
    },

    async cancel({ reference }) {
      if (reference)
        await send(stripe => stripe.paymentIntents.cancel(reference), 'payment_intent_unexpected_state');
    },

    async refund({ id }, { paymentId }) {
      await send(
        stripe => stripe.refunds.create({ payment_intent: paymentId }, { idempotencyKey: `${id}-refund` }),
        'charge_already_refunded',
      );
    },
  };
}
