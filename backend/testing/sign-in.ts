import type { SignedIn } from '#domain/cloud/protocol';
import { TestClient } from './test-client.ts';
import type { OutboxMessage } from '#backend/integrations/sandbox/outbox';

/** With a code that the text message brought; the account is made at the first time. */
export async function signIn(address: string, phoneNo: string) {
  const phone = await TestClient.open(`${address.replace('http', 'ws')}/cloud`);
  const { verificationId } = await phone.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  const code = await lastCode(address, phoneNo);
  return { phone, person: await phone.ask<SignedIn>({ do: 'signInWithCode', verificationId, code }) };
}

/** What the outbox of the stand-in shows. */
export async function lastCode(address: string, phoneNo: string): Promise<string> {
  const answer = await fetch(`${address}/outbox`, { headers: { Accept: 'application/json' } });
  const sent = (await answer.json()) as OutboxMessage[];
  return /\d{6}/.exec(sent.find(({ to }) => to === phoneNo)!.text)![0];
}
