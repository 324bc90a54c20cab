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
import { signForPaytm } from './paytm-signature.ts';

interface ResultInfo {
  resultStatus: string;
  resultCode: string;
}

// Paytm reports these as TXN_FAILURE, although they say nothing about the payment.
const SERVER_DOWN = '501';
const INVALID_MERCHANT = '335';
const INVALID_CHECKSUM = '330';
const UNKNOWN_ORDER = '334';
/** A refund with the same `refId` is in progress or has succeeded. */
const alreadyRefundedCodes = ['617', '629'];

export const paytm: GatewayDefinition<CheckoutOf<'paytm'>> = {
  keyFields: { id: 'merchantId', secret: 'key' },
  isTestAccount: (_keys, _secrets, shop) => shop.paytm.ENVIRONMENT !== 'production',
  acceptsCurrency: currency => currency === 'INR',
  connect: (keys, fetch, shop) => createPaytm(keys, fetch, shop.paytm.WEBSITE),
  openCheckout: ({ url, mid, txnToken }, { attempt }) => ({
    postTo: url,
    fields: { mid, orderId: attempt.id, txnToken },
  }),
};

function createPaytm(keys: GatewayKeys, fetch: Fetch, websiteName: string): Gateway {
  const host = keys.isTest ? 'https://securestage.paytmpayments.com' : 'https://secure.paytmpayments.com';
  const sendJson = createJsonClient('paytm', fetch, host);
  const mid = keys.id;

  async function send<T>(path: string, body: object) {
    // The signature covers the exact JSON text of the body.
    const text = JSON.stringify({ mid, ...body });
    if (Buffer.byteLength(keys.secret) !== 16)
      throw new GatewayError('paytm', 'the merchant key must have 16 characters');
    const signature = signForPaytm(text, keys.secret);
    const { data } = await sendJson<{ body: T & { resultInfo: ResultInfo } }>(path, {
      body: `{"head":${JSON.stringify({ signature })},"body":${text}}`,
    });
    return { ...data.body, signature };
  }

  return {
    async start({ id, amount, currency }, payer, returnUrl) {
      const query = new URLSearchParams({ mid, orderId: id }).toString();
      const { resultInfo, txnToken, signature } = await send<{ txnToken: string }>(
        `/theia/api/v1/initiateTransaction?${query}`,
        {
          requestType: 'Payment',
          websiteName,
          orderId: id,
          callbackUrl: returnUrl,
          txnAmount: { value: formatAmount(amount), currency },
          userInfo: { custId: payer.id },
        },
      );
      if (resultInfo.resultStatus !== 'S') throw rejected('payment', resultInfo);
      const url = `${host}/theia/api/v1/showPaymentPage?${query}`;
      return { reference: id, checkout: { gateway: 'paytm', url, mid, txnToken, checksum: signature } };
    },

    async fetchPayment({ reference }) {
      if (!reference) return { is: 'unpaid' };
      const { resultInfo, txnId, txnAmount } = await send<{ txnId: string; txnAmount: string }>(
        '/v3/order/status',
        { orderId: reference },
      );
      const { resultStatus, resultCode } = resultInfo;
      if (resultStatus === 'TXN_SUCCESS')
        return {
          is: 'paid',
          paymentId: txnId,
          amount: toMinorUnits(Number(txnAmount), 'INR'),
          currency: 'INR',
        };
      if (resultStatus === 'PENDING') return { is: 'pending' };
      if (resultStatus === 'NO_RECORD_FOUND' || resultCode === UNKNOWN_ORDER) return { is: 'unpaid' };
      if (
        resultStatus !== 'TXN_FAILURE' ||
        [SERVER_DOWN, INVALID_MERCHANT, INVALID_CHECKSUM].includes(resultCode)
      )
        throw rejected('status request', resultInfo);
      return { is: 'declined' };
    },

    async refund({ id }, { paymentId, amount }) {
      const { resultInfo } = await send<object>('/refund/apply', {
        txnType: 'REFUND',
        orderId: id,
        txnId: paymentId,
        refId: `${id}R`,
        refundAmount: formatAmount(amount),
      });
      const { resultStatus, resultCode } = resultInfo;
      const isAccepted = ['TXN_SUCCESS', 'PENDING'].includes(resultStatus) && resultCode !== SERVER_DOWN;
      if (!isAccepted && !alreadyRefundedCodes.includes(resultCode)) throw rejected('refund', resultInfo);
    },
  };
}

const formatAmount = (minorUnits: number) => fromMinorUnits(minorUnits, 'INR').toFixed(2);

const rejected = (subject: string, { resultCode }: ResultInfo) =>
  new GatewayError('paytm', `the ${subject} was rejected with code ${resultCode}`);
