import type { SignedIn } from '#domain/cloud/protocol';
import { TestClient } from './test-client.ts';
import type { OutboxMessage } from '#backend/integrations/sandbox/outbox';

/** Signs in with the SMS code from the sandbox outbox. The first sign-in creates the account. */
export async function signIn(baseUrl: string, phoneNo: string) {
  const client = await TestClient.open(`${baseUrl.replace('http', 'ws')}/cloud`);
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = await lastCode(baseUrl, phoneNo);
  return { client, user: await client.request<SignedIn>({ do: 'signInWithCode', verificationId, code }) };
}

/** Returns the latest SMS code for this number from the sandbox outbox. */
export const lastCode = async (baseUrl: string, phoneNo: string): Promise<string> =>
  /\d{6}/.exec(await lastText(baseUrl, phoneNo))![0];

/** Returns the latest text message to this number from the sandbox outbox. */
export async function lastText(baseUrl: string, phoneNo: string): Promise<string> {
  const response = await fetch(`${baseUrl}/outbox`, { headers: { Accept: 'application/json' } });
  const sent = (await response.json()) as OutboxMessage[];
  return sent.find(({ to }) => to === phoneNo)!.text;
}
