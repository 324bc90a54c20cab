import { JwksCache, verifyIdToken } from './id-token.ts';
import type { CredentialVerifier } from './provider.ts';

/** `clientIds`: the app's bundle id, and the service id of the web page. */
export function apple(clientIds: readonly string[]): CredentialVerifier {
  const keys = new JwksCache('https://appleid.apple.com/auth/keys');
  const trust = { issuers: ['https://appleid.apple.com'], audiences: clientIds, keys };
  return async idToken => {
    const { sub, email } = await verifyIdToken(idToken, trust);
    // The name is given to the phone alone, and only at the first sign-in.
    return { subject: sub, displayName: '', email: email ?? '' };
  };
}
