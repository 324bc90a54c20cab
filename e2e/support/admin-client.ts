import { endpoints } from '#domain/cloud/protocol';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers } from '#backend/demo/users';
import { TestClient } from '#backend/testing/test-client';

/** Connects an API client as the demo administrator, for test steps that need no UI. */
export async function connectAsAdmin(backend: BackendProcess): Promise<TestClient> {
  const { phoneNo } = demoUsers.administrator;
  const client = await TestClient.open(backend.url.replace('http', 'ws') + endpoints.socket);
  const { verificationId } = await client.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
  await client.request({ do: 'signInWithCode', verificationId, code: await backend.lastOtp(phoneNo) });
  return client;
}
