import { Keys, readIdToken } from './id-token.ts';
import type { CheckCredential } from './provider.ts';

/** `clientIds`: the app's bundle id, and the service id of the web page. */
export function apple(clientIds: readonly string[]): CheckCredential {
  const keys = new Keys('https://appleid.apple.com/auth/keys');
  const trust = { issuers: ['https://appleid.apple.com'], audiences: clientIds, keys };
  return async idToken => {
    const { sub, email } = await readIdToken(idToken, trust);
    // The name is given to the phone alone, and only at the first sign-in.
    return { subject: sub, displayName: '', email: email ?? '' };
  };
}
