import { createKeySet, verifyIdToken } from './id-token.ts';
import type { CredentialVerifier } from './provider.ts';

/** Verifies Apple ID tokens. `clientIds` are the app's bundle id and the website's service id. */
export function createAppleVerifier(clientIds: readonly string[]): CredentialVerifier {
  const keys = createKeySet('https://appleid.apple.com/auth/keys');
  const options = { issuers: ['https://appleid.apple.com'], audiences: clientIds, keys };
  return async idToken => {
    const { sub, email } = await verifyIdToken(idToken, options);
    // Apple sends the name only to the client, and only on the first sign-in.
    return { subject: sub, displayName: '', email: email ?? '' };
  };
}
