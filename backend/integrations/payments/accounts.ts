import type { EnvironmentConfig } from '#domain/config/environment';
import type { AccountKind, GatewayName } from '#domain/payment/gateways';
import type { GatewayKeys } from './gateway.ts';

/** The public id that selects the built-in sandbox. */
export const SANDBOX_ID = 'sandbox';

/**
 * The fields that hold each gateway's keys. `id` is in payment/{gateway}, except Cashfree's, which the app does not
 * need. That one and `secret` are in payment/{gateway}/private/keys.
 */
export const keyFields: Record<GatewayName, { id: string; secret: string }> = {
  razorpay: { id: 'id', secret: 'keySecret' },
  stripe: { id: 'publishableKey', secret: 'secretKey' },
  paypal: { id: 'client_id', secret: 'secret' },
  paytm: { id: 'merchantId', secret: 'key' },
  cashfree: { id: 'appId', secret: 'secretKey' },
};

type Fields = Record<string, unknown>;

/** Extracts a gateway's keys from its two documents. Returns undefined if a key is missing. */
export function parseKeys(
  gateway: GatewayName,
  settings: Fields,
  secrets: Fields,
  environment: EnvironmentConfig,
): { keys: GatewayKeys; kind: AccountKind } | undefined {
  const fields = keyFields[gateway];
  const id = toText((gateway === 'cashfree' ? secrets : settings)[fields.id]);
  const secret = toText(secrets[fields.secret]);
  if (!id || !secret) return undefined;
  // An unrecognized key counts as a test key, so that a real shop does not accept it.
  const isTest = {
    razorpay: !id.startsWith('rzp_live_'),
    stripe: !/^[sr]k_live_/.test(secret),
    paytm: environment.paytm.ENVIRONMENT !== 'production',
    paypal: Boolean(secrets['test']),
    cashfree: Boolean(secrets['test']),
  }[gateway];
  const realKind = isTest ? 'test' : 'live';
  return { keys: { id, secret, isTest }, kind: id === SANDBOX_ID ? 'sandbox' : realKind };
}

const toText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
