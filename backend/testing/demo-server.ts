import type { Role } from '#domain/user/role';
import { demoUsers } from '#backend/demo/users';
import { startTestServer, type TestServer } from './start-test-server.ts';
import type { TestClient } from './test-client.ts';

/** Starts the backend with all demo data. It stops after the test file. */
export const startDemoServer = () => startTestServer({}, { demoShop: true });

/** Connects as a guest, or signs in as the demo user with this role. */
export async function connectAs(role: Role | 'guest', server: TestServer): Promise<TestClient> {
  const user = Object.values(demoUsers).find(user => user.role === role);
  return user ? (await server.signIn(user.phoneNo)).client : server.connect();
}
