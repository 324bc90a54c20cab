import { createKeySet, verifyIdToken } from './id-token.ts';
import type { CredentialVerifier } from './provider.ts';

/** Verifies Google ID tokens. `clientIds` are the OAuth client ids of the website and of each native app. */
export function createGoogleVerifier(clientIds: readonly string[]): CredentialVerifier {
  const keys = createKeySet('https://www.googleapis.com/oauth2/v3/certs');
  const options = {
    issuers: ['https://accounts.google.com', 'accounts.google.com'],
    audiences: clientIds,
    keys,
  };
  return async idToken => {
    const { sub, name, email } = await verifyIdToken(idToken, options);
    return { subject: sub, displayName: name ?? '', email: email ?? '' };
  };
}
