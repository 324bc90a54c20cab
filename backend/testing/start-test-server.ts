import { afterAll } from 'vitest';
import type { SignedIn } from '#domain/cloud/protocol';
import { testDatabase } from '#backend/engine/testing/open-test-store';
import { TestClient } from './test-client.ts';
import type { IntegrationsConfig } from '#backend/config';
import { startServer, type RunningServer } from '#backend/server';
import { signIn } from './sign-in.ts';

export interface TestServer extends RunningServer {
  address: string;
  /** Ended with the shop. */
  connect(): Promise<TestClient>;
  /** With a code that the text message brought; the account is made at the first time. */
  signIn(phoneNo: string): Promise<{ phone: TestClient; person: SignedIn }>;
}

/** The whole shop on a database of its own, closed after the tests of the file. */
export async function startTestServer(accounts: IntegrationsConfig = {}): Promise<TestServer> {
  const database = await testDatabase();
  const shop = await startServer({ port: 0, behindProxy: true, demoShop: false, accounts, ...database });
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
