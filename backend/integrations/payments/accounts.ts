import type { EnvironmentConfig } from '#domain/config/environment';
import type { AccountKind, GatewayName } from '#domain/payment/gateways';
import { gatewayDefinitions } from './gateway-definitions.ts';
import type { GatewayKeys } from './gateway.ts';

/** The public id that selects the built-in sandbox. */
export const SANDBOX_ID = 'sandbox';

type Fields = Record<string, unknown>;

/** Extracts a gateway's keys from its two documents. Returns undefined if a key is missing. */
export function parseKeys(
  gateway: GatewayName,
  settings: Fields,
  secrets: Fields,
  environment: EnvironmentConfig,
): { keys: GatewayKeys; kind: AccountKind } | undefined {
  const { keyFields, isIdPrivate, isTestAccount } = gatewayDefinitions[gateway];
  const id = toText((isIdPrivate ? secrets : settings)[keyFields.id]);
  const secret = toText(secrets[keyFields.secret]);
  if (!id || !secret) return undefined;
  const isTest = isTestAccount({ id, secret }, secrets, environment);
  const realKind = isTest ? 'test' : 'live';
  return { keys: { id, secret, isTest }, kind: id === SANDBOX_ID ? 'sandbox' : realKind };
}

const toText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
