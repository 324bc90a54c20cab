import { endpoints } from '#domain/cloud/protocol';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers } from '#backend/demo/users';
import { TestClient } from '#backend/testing/test-client';

/** The administrator somewhere else, for what needs no screen in a journey. */
export async function administrator(shop: BackendProcess): Promise<TestClient> {
  const { phoneNo } = demoUsers.administrator;
  const client = await TestClient.open(shop.address.replace('http', 'ws') + endpoints.socket);
  const { verificationId } = await client.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  await client.ask({ do: 'signInWithCode', verificationId, code: await shop.codeFor(phoneNo) });
  return client;
}
