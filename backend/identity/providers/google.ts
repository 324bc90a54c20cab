import { Keys, readIdToken } from './id-token.ts';
import type { CheckCredential } from './provider.ts';

/** `clientIds`: those of the web page and of each phone app. */
export function google(clientIds: readonly string[]): CheckCredential {
  const keys = new Keys('https://www.googleapis.com/oauth2/v3/certs');
  const trust = {
    issuers: ['https://accounts.google.com', 'accounts.google.com'],
    audiences: clientIds,
    keys,
  };
  return async idToken => {
    const { sub, name, email } = await readIdToken(idToken, trust);
    return { subject: sub, displayName: name ?? '', email: email ?? '' };
  };
}
