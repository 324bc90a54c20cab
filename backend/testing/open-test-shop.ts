import { afterAll } from 'vitest';
import type { SignedIn } from '#domain/cloud/protocol';
import { testDatabase } from '../documents/testing/open-test-store.ts';
import { TestClient } from '../documents/testing/test-client.ts';
import type { SentNote } from '../outbox/outbox.ts';
import type { Accounts } from '../settings.ts';
import { openShop, type Shop } from '../shop.ts';

export interface TestShop extends Shop {
  address: string;
  /** Ended with the shop. */
  connect(): Promise<TestClient>;
  /** With a code that the text message brought; the account is made at the first time. */
  signIn(phoneNo: string): Promise<{ phone: TestClient; person: SignedIn }>;
}

/** The whole shop on a database of its own, closed after the tests of the file. */
export async function openTestShop(accounts: Accounts = {}): Promise<TestShop> {
  const database = await testDatabase();
  const shop = await openShop({ port: 0, behindProxy: true, demoShop: false, accounts, ...database });
  afterAll(() => shop.close());
  const address = `http://localhost:${shop.port}`;
  const connect = () => TestClient.open(`ws://localhost:${shop.port}/cloud`);
  return {
    ...shop,
    address,
    connect,
    async signIn(phoneNo) {
      const phone = await connect();
      const { verificationId } = await phone.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
      const code = await lastCode(address, phoneNo);
      return { phone, person: await phone.ask({ do: 'signInWithCode', verificationId, code }) };
    },
  };
}

/** What the outbox of the stand-in shows. */
export async function lastCode(address: string, phoneNo: string): Promise<string> {
  const answer = await fetch(`${address}/outbox`, { headers: { Accept: 'application/json' } });
  const sent = (await answer.json()) as SentNote[];
  return /\d{6}/.exec(sent.find(({ to }) => to === phoneNo)!.text)![0];
}
