import type { GatewayName } from '#domain/payment/gateways';
import { GatewayError, type Fetch } from '../gateway.ts';

export const REQUEST_TIMEOUT_MS = 15_000;

export interface JsonRequest {
  /** Makes the request a POST. A string is sent as it is, an object as JSON. */
  body?: object | string;
  headers?: Record<string, string>;
  /** The error statuses that the caller handles. Any other error status throws. */
  expect?: readonly number[];
}

/** Creates a function that sends requests to a gateway's JSON API. */
export function createJsonClient(
  gateway: GatewayName,
  fetch: Fetch,
  baseUrl: string,
  commonHeaders: Record<string, string> = {},
) {
  return async <T>(path: string, { body, headers, expect = [] }: JsonRequest = {}) => {
    const method = body === undefined ? 'GET' : 'POST';
    const fail = (problem: string) => new GatewayError(gateway, `${method} ${path.split('?')[0]} ${problem}`);
    const response = await fetch(baseUrl + path, {
      method,
      headers: { 'Content-Type': 'application/json', ...commonHeaders, ...headers },
      body: typeof body === 'object' ? JSON.stringify(body) : body,
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    }).catch((error: Error) => {
      // The error's message is left out because it quotes malformed header values, which may be keys.
      throw fail(`got no response (${error.name})`);
    });
    const { ok, status } = response;
    const data = (await response.json().catch(() => undefined)) as T | undefined;
    if (!ok && !expect.includes(status)) throw fail(`responded with ${status}`);
    if (!data) throw fail('responded without JSON');
    return { ok, status, data };
  };
}

export const basicAuthorization = (user: string, password: string) =>
  `Basic ${Buffer.from(`${user}:${password}`).toString('base64')}`;
