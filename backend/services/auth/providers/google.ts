import { JwksCache, verifyIdToken } from './id-token.ts';
import type { CredentialVerifier } from './provider.ts';

/** `clientIds`: those of the web page and of each phone app. */
export function google(clientIds: readonly string[]): CredentialVerifier {
  const keys = new JwksCache('https://www.googleapis.com/oauth2/v3/certs');
  const trust = {
    issuers: ['https://accounts.google.com', 'accounts.google.com'],
    audiences: clientIds,
    keys,
  };
  return async idToken => {
    const { sub, name, email } = await verifyIdToken(idToken, trust);
    return { subject: sub, displayName: name ?? '', email: email ?? '' };
  };
}
