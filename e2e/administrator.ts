import { addresses } from '#domain/cloud/protocol';
import type { Shop } from '#testing/shop';
import { demoPeople } from '../backend/demo/people.ts';
import { TestClient } from '../backend/documents/testing/test-client.ts';

/** The administrator somewhere else, for what needs no screen in a journey. */
export async function administrator(shop: Shop): Promise<TestClient> {
  const { phoneNo } = demoPeople.administrator;
  const client = await TestClient.open(shop.address.replace('http', 'ws') + addresses.socket);
  const { verificationId } = await client.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  await client.ask({ do: 'signInWithCode', verificationId, code: await shop.codeFor(phoneNo) });
  return client;
}
