import type { SignedIn } from '#domain/cloud/protocol';
import { afterTestFile } from '#backend/engine/testing/after-test-file';
import { testDatabase } from '#backend/engine/testing/open-test-store';
import { TestClient } from './test-client.ts';
import type { Config, IntegrationsConfig } from '#backend/config';
import { startServer, type RunningServer } from '#backend/server';
import { signIn } from './sign-in.ts';

export interface TestServer extends RunningServer {
  baseUrl: string;
  /** Opens a connection, which closes when the server stops. */
  connect(): Promise<TestClient>;
  /** Signs in with an SMS code. The first sign-in creates the account. */
  signIn(phoneNo: string): Promise<{ client: TestClient; user: SignedIn }>;
}

/** Starts the full backend on its own database. It stops after the test file. */
export async function startTestServer(
  accounts: IntegrationsConfig = {},
  config: Partial<Config> = {},
): Promise<TestServer> {
  const database = await testDatabase();
  const server = await startServer({
    port: 0,
    behindProxy: false,
    demoShop: false,
    integrations: accounts,
    ...database,
    ...config,
  });
  afterTestFile(() => server.close());
  const baseUrl = `http://localhost:${server.port}`;
  const connect = () => TestClient.open(`ws://localhost:${server.port}/cloud`);
  return {
    ...server,
    baseUrl,
    connect,
    signIn: phoneNo => signIn(baseUrl, phoneNo),
  };
}
