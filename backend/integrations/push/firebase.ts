import { readFileSync } from 'node:fs';
import { createPrivateKey } from 'node:crypto';
import { SignJWT } from 'jose';
import { z } from 'zod';
import { StartupError } from '#backend/lib/startup-error';
import type { SendPush } from './push-service.ts';

/** The fields that are used from a Firebase service account key file. */
const accountSchema = z.object({
  project_id: z.string(),
  client_email: z.string(),
  private_key: z.string(),
  token_uri: z.url(),
});

type FirebaseAccount = z.infer<typeof accountSchema>;

/** Reads the key file of a service account. Its errors never quote the file, which holds a private key. */
export function readFirebaseAccount(file: string): FirebaseAccount {
  try {
    const account = accountSchema.parse(JSON.parse(readFileSync(file, 'utf8')));
    createPrivateKey(account.private_key);
    return account;
  } catch (error) {
    const { syscall, message } = error as NodeJS.ErrnoException;
    const reason = syscall ? message : `${file} is not the key file of a Firebase service account`;
    throw new StartupError(`PUSH_ACCOUNT_FILE: ${reason}`);
  }
}

/**
 * FCM rejects a token that it did not issue as an invalid argument. Users still have such tokens from the shop's time in
 * sandbox mode, and each message to them would fail until its job gives up.
 */
const UNUSABLE_TOKEN = /UNREGISTERED|not a valid FCM registration token|"message\.token"/;

/** Sends push notifications through FCM. Both the Android and the iOS app register there. */
export function createFcmSender(account: FirebaseAccount, baseUrl = 'https://fcm.googleapis.com'): SendPush {
  const sendUrl = `${baseUrl}/v1/projects/${account.project_id}/messages:send`;
  const getAccessToken = createAccessTokenProvider(account);
  return async (token, { title, body, link }) => {
    const message = {
      token,
      notification: { title, body },
      data: link && { link: JSON.stringify(link) },
      // Without a sound's name, iPhones show the message silently.
      apns: { payload: { aps: { sound: 'default' } } },
    };
    const response = await fetch(sendUrl, {
      method: 'POST',
      headers: { Authorization: `Bearer ${await getAccessToken()}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ message }),
      signal: AbortSignal.timeout(10_000),
    });
    if (response.ok) return 'delivered';
    const errorBody = await response.text();
    if (UNUSABLE_TOKEN.test(errorBody)) return 'gone';
    throw new Error(`FCM responded with ${response.status}: ${errorBody.slice(0, 500)}`);
  };
}

/**
 * Returns a function that gets an OAuth access token in exchange for a JWT signed with the service account's key.
 * The token is valid for an hour and is cached until shortly before it expires.
 */
function createAccessTokenProvider({
  client_email,
  private_key,
  token_uri,
}: FirebaseAccount): () => Promise<string> {
  let cached = { token: '', expiresAt: 0 };
  return async () => {
    if (cached.expiresAt > Date.now()) return cached.token;
    // Google rejects an assertion that is valid for more than an hour, so both claims use one clock reading.
    const nowSeconds = Math.floor(Date.now() / 1000);
    const assertion = await new SignJWT({ scope: 'https://www.googleapis.com/auth/firebase.messaging' })
      .setProtectedHeader({ alg: 'RS256', typ: 'JWT' })
      .setIssuer(client_email)
      .setAudience(token_uri)
      .setIssuedAt(nowSeconds)
      .setExpirationTime(nowSeconds + 3600)
      .sign(createPrivateKey(private_key));
    const response = await fetch(token_uri, {
      method: 'POST',
      body: new URLSearchParams({ grant_type: 'urn:ietf:params:oauth:grant-type:jwt-bearer', assertion }),
      signal: AbortSignal.timeout(10_000),
    });
    if (!response.ok) throw new Error(`FCM access token request failed with status ${response.status}`);
    const { access_token, expires_in } = (await response.json()) as {
      access_token: string;
      expires_in: number;
    };
    cached = { token: access_token, expiresAt: Date.now() + (expires_in - 60) * 1000 };
    return cached.token;
  };
}
