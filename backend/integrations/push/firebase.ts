import { readFileSync } from 'node:fs';
import { sign } from 'node:crypto';
import type { SendPush } from './push-service.ts';

/** The file that Firebase gives out for a service account, as far as it is read here. */
export interface FirebaseAccount {
  project_id: string;
  client_email: string;
  private_key: string;
  token_uri: string;
}

export const readFirebaseAccount = (file: string) =>
  JSON.parse(readFileSync(file, 'utf8')) as FirebaseAccount;

/** Reaches Android and iOS devices alike; their apps register with Firebase. */
export function createFcmSender(account: FirebaseAccount, service = 'https://fcm.googleapis.com'): SendPush {
  const address = `${service}/v1/projects/${account.project_id}/messages:send`;
  const pass = passFor(account);
  return async (token, { title, body, link }) => {
    const message = { token, notification: { title, body }, data: link && { link: JSON.stringify(link) } };
    const answer = await fetch(address, {
      method: 'POST',
      headers: { Authorization: `Bearer ${await pass()}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ message }),
      signal: AbortSignal.timeout(10_000),
    });
    if (answer.ok) return 'delivered';
    const said = await answer.text();
    if (said.includes('UNREGISTERED')) return 'gone';
    throw new Error(`Firebase answered ${answer.status}: ${said.slice(0, 500)}`);
  };
}

/** The service takes no key, but a pass that the key was used to ask for; it lasts an hour. */
function passFor({ client_email, private_key, token_uri }: FirebaseAccount): () => Promise<string> {
  let pass = { text: '', until: 0 };
  return async () => {
    if (pass.until > Date.now()) return pass.text;
    const now = Math.floor(Date.now() / 1000);
    const scope = 'https://www.googleapis.com/auth/firebase.messaging';
    const claims = { iss: client_email, scope, aud: token_uri, iat: now, exp: now + 3600 };
    const text = [{ alg: 'RS256', typ: 'JWT' }, claims]
      .map(part => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    const answer = await fetch(token_uri, {
      method: 'POST',
      body: new URLSearchParams({
        grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer',
        assertion: `${text}.${sign('sha256', Buffer.from(text), private_key).toString('base64url')}`,
      }),
      signal: AbortSignal.timeout(10_000),
    });
    if (!answer.ok) throw new Error(`Firebase gives no pass: ${answer.status}`);
    const { access_token, expires_in } = (await answer.json()) as {
      access_token: string;
      expires_in: number;
    };
    pass = { text: access_token, until: Date.now() + (expires_in - 60) * 1000 };
    return pass.text;
  };
}
