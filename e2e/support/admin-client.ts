import { endpoints } from '#domain/cloud/protocol';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { TestClient } from '#backend/testing/test-client';

/** Connects an API client as the demo administrator, for test steps that need no UI. */
export const connectAsAdmin = (backend: BackendProcess): Promise<TestClient> =>
  connectAs(backend, demoUsers.administrator);

export async function connectAs(backend: BackendProcess, { phoneNo }: DemoUser): Promise<TestClient> {
  const client = await TestClient.open(backend.url.replace('http', 'ws') + endpoints.socket);
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  await client.request({ do: 'signInWithCode', verificationId, code: await backend.lastOtp(phoneNo) });
  return client;
}
