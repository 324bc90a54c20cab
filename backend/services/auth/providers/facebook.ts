import { createHmac } from 'node:crypto';
import { ApiError } from '#domain/cloud/api-error';
import type { CredentialVerifier } from './provider.ts';

const graph = 'https://graph.facebook.com/v21.0';

/** Facebook's phone sign-in brings an access token, which only Facebook itself can judge. */
export function facebook(app: { id: string; secret: string }): CredentialVerifier {
  return async accessToken => {
    const asApp = `${app.id}|${app.secret}`;
    const { data } = await ask<{ data?: { is_valid?: boolean; app_id?: string; user_id?: string } }>(
      'debug_token',
      { input_token: accessToken, access_token: asApp },
    );
    // A token that another app was given says nothing about who is holding this phone.
    if (!data?.is_valid || data.app_id !== app.id || !data.user_id)
      throw new ApiError('denied', 'Facebook did not vouch for this sign-in');
    const proof = createHmac('sha256', app.secret).update(accessToken).digest('hex');
    const person = await ask<{ name?: string; email?: string }>('me', {
      fields: 'name,email',
      access_token: accessToken,
      appsecret_proof: proof,
    });
    return { subject: data.user_id, displayName: person.name ?? '', email: person.email ?? '' };
  };
}

async function ask<Answer>(what: string, how: Record<string, string>): Promise<Answer> {
  const address = `${graph}/${what}?${new URLSearchParams(how)}`;
  const answer = await fetch(address, { signal: AbortSignal.timeout(5_000) }).catch(() => undefined);
  if (!answer) throw new ApiError('unavailable', 'Facebook does not answer');
  return (await answer.json()) as Answer;
}
