import {
  GatewayError,
  type CheckoutOf,
  type Fetch,
  type Gateway,
  type GatewayDefinition,
  type GatewayKeys,
} from '../gateway.ts';
import { basicAuthorization, createJsonClient } from './json-client.ts';

interface RazorpayPayment {
  id: string;
  status: 'created' | 'authorized' | 'captured' | 'refunded' | 'failed';
  amount: number;
  currency: string;
  /** Razorpay's fee, with its tax. Null until the payment is captured. */
  fee?: number | null;
  fee_bearer?: 'customer' | 'platform';
}

const CHECKOUT_TIMEOUT_SECONDS = 25 * 60;

export const razorpay: GatewayDefinition<CheckoutOf<'razorpay'>> = {
  keyFields: { id: 'id', secret: 'keySecret' },
  isTestAccount: ({ id }) => !id.startsWith('rzp_live_'),
  connect: createRazorpay,
  openCheckout({ keyId, orderId, prefill }, { attempt, shop, returnUrl }) {
    const { description, image, theme } = shop.razorpay;
    return {
      script: 'https://checkout.razorpay.com/v1/checkout.js',
      sources: ['https://*.razorpay.com'],
      options: {
        key: keyId,
        order_id: orderId,
        amount: attempt.amount,
        currency: attempt.currency,
        name: shop.storeName,
        description: description || `${shop.storeName} Payment`,
        image,
        theme,
        prefill,
        notes: { attempt: attempt.id },
        timeout: CHECKOUT_TIMEOUT_SECONDS,
        callback_url: returnUrl,
      },
      open: `new Razorpay({ ...options, modal: { ondismiss: () => location.replace(options.callback_url) } }).open();`,
    };
  },
};

/**
 * In some accounts, the payer bears Razorpay's fee on top of the order's amount. The shop never receives it. Everything else
 * above that amount belongs to the payer.
 */
function feeOfPayer({ amount, fee, fee_bearer: bearer }: RazorpayPayment, requested: number): number {
  return bearer === 'platform' ? 0 : Math.min(fee ?? 0, Math.max(0, amount - requested));
}

function createRazorpay(keys: GatewayKeys, fetch: Fetch): Gateway {
  const send = createJsonClient('razorpay', fetch, 'https://api.razorpay.com/v1', {
    Authorization: basicAuthorization(keys.id, keys.secret),
  });
  const readStatus = async (paymentId: string) =>
    (await send<RazorpayPayment>(`/payments/${paymentId}`)).data.status;

  return {
    async start({ id, amount, currency }, { name = '', phoneNo = '', email = '', method = '' }) {
      const { data } = await send<{ id: string }>('/orders', {
        body: { amount, currency, receipt: id, notes: { attempt: id } },
      });
      const prefill = { name, contact: phoneNo, email, method };
      return {
        reference: data.id,
        checkout: { gateway: 'razorpay', keyId: keys.id, orderId: data.id, prefill },
      };
    },

    async fetchPayment({ reference, amount: requested }) {
      if (!reference) return { is: 'unpaid' };
      const { data } = await send<{ items: RazorpayPayment[] }>(`/orders/${reference}/payments`);
      // An order has one payment per try, and a failed one can still become authorized.
      const find = (status: RazorpayPayment['status']) => data.items.find(item => item.status === status);
      const payment = find('captured') ?? find('authorized');
      if (payment) {
        const { id: paymentId, currency, status } = payment;
        const amount = payment.amount - feeOfPayer(payment, requested);
        return { is: status === 'captured' ? 'paid' : 'approved', paymentId, amount, currency };
      }
      if (find('created')) return { is: 'pending' };
      return { is: find('failed') ? 'declined' : 'unpaid' };
    },

    async capture(_, { paymentId, amount, currency }) {
      const { ok } = await send(`/payments/${paymentId}/capture`, {
        body: { amount, currency },
        expect: [400],
      });
      // The request is rejected if the account's automatic capture came first.
      if (!ok && (await readStatus(paymentId)) === 'authorized')
        throw new GatewayError('razorpay', 'the capture was rejected');
    },

    async refund({ id }, { paymentId }) {
      const { ok } = await send(`/payments/${paymentId}/refund`, {
        body: {}, // without an amount, the payer gets everything back
        headers: { 'X-Refund-Idempotency': id },
        expect: [400],
      });
      if (!ok && (await readStatus(paymentId)) !== 'refunded')
        throw new GatewayError('razorpay', 'the refund was rejected');
    },
  };
}
