import { createHmac } from 'node:crypto';
import { ApiError } from '#domain/cloud/api-error';
import { createKeySet, verifyIdToken } from './id-token.ts';
import type { CredentialVerifier } from './provider.ts';

const GRAPH_API_URL = 'https://graph.facebook.com/v21.0';

interface FacebookApp {
  id: string;
  secret: string;
}

/** Verifies the credentials of Facebook's SDKs: an ID token from iPhones, and an access token from other devices. */
export function createFacebookVerifier(app: FacebookApp): CredentialVerifier {
  const options = {
    issuers: ['https://www.facebook.com', 'https://limited.facebook.com'],
    audiences: [app.id],
    keys: createKeySet('https://limited.facebook.com/.well-known/oauth/openid/jwks/'),
  };
  const verifyAccessToken = createAccessTokenVerifier(app);
  return async credential => {
    const isIdToken = credential.split('.').length === 3;
    if (!isIdToken) return verifyAccessToken(credential);
    const { sub, name, email } = await verifyIdToken(credential, options);
    return { subject: sub, displayName: name ?? '', email: email ?? '' };
  };
}

/** Access tokens are opaque, so each one is checked with the Graph API. */
function createAccessTokenVerifier(app: FacebookApp): CredentialVerifier {
  return async accessToken => {
    const appAccessToken = `${app.id}|${app.secret}`;
    const { data } = await callGraphApi<{ data?: { is_valid?: boolean; app_id?: string; user_id?: string } }>(
      'debug_token',
      { input_token: accessToken, access_token: appAccessToken },
    );
    // A token issued to another app does not prove who is signing in to this one.
    if (!data?.is_valid || data.app_id !== app.id || !data.user_id)
      throw new ApiError('denied', 'Facebook rejected the credential');
    const proof = createHmac('sha256', app.secret).update(accessToken).digest('hex');
    const profile = await callGraphApi<{ id?: string; name?: string; email?: string }>('me', {
      fields: 'name,email',
      access_token: accessToken,
      appsecret_proof: proof,
    });
    // An error message in place of the profile would leave the user without a name.
    if (!profile.id) throw notResponding();
    return { subject: data.user_id, displayName: profile.name ?? '', email: profile.email ?? '' };
  };
}

const notResponding = () => new ApiError('unavailable', 'Facebook is not responding');

/** Throws `unavailable` if Facebook is down or busy, which says nothing about the credential. */
async function callGraphApi<Body>(endpoint: string, params: Record<string, string>): Promise<Body> {
  const url = `${GRAPH_API_URL}/${endpoint}?${new URLSearchParams(params).toString()}`;
  const response = await fetch(url, { signal: AbortSignal.timeout(5_000) }).catch(() => undefined);
  const body = (await response?.json().catch(() => undefined)) as
    (Body & { error?: { is_transient?: boolean } }) | undefined;
  if (!response || response.status >= 500 || !body || body.error?.is_transient) throw notResponding();
  return body;
}
