import { afterAll } from 'vitest';
import type { SignedIn } from '#domain/cloud/protocol';
import { testDatabase } from '../documents/testing/open-test-store.ts';
import { TestClient } from '../documents/testing/test-client.ts';
import type { Accounts } from '../settings.ts';
import { openShop, type Shop } from '../shop.ts';
import { signIn } from './sign-in.ts';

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
    signIn: phoneNo => signIn(address, phoneNo),
  };
}
