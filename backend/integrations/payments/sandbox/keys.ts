import { SANDBOX_ID } from '../accounts.ts';
import { basicAuthorization } from '../adapters/json-client.ts';

/** The secret that every fake gateway expects. It has 16 characters, as Paytm's signature requires. */
export const SANDBOX_SECRET = 'sandbox-secret-1';

export const SANDBOX_BASIC_AUTHORIZATION = basicAuthorization(SANDBOX_ID, SANDBOX_SECRET);
