import { generateKeyPairSync, verify } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { createFcmSender } from './firebase.ts';

const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
let tokenRequests = 0;
const sent: unknown[] = [];

/** Imitates the OAuth token endpoint and the FCM send endpoint. */
async function handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const body = Buffer.concat(await request.toArray()).toString();
  if (request.url === '/token') {
    const [header, claims, signature] = new URLSearchParams(body).get('assertion')!.split('.');
    const isSigned = verify(
      'sha256',
      Buffer.from(`${header}.${claims}`),
      publicKey,
      Buffer.from(signature!, 'base64url'),
    );
    tokenRequests++;
    response.end(JSON.stringify({ access_token: isSigned ? 'access-token' : '', expires_in: 3600 }));
    return;
  }
  const { message } = JSON.parse(body) as { message: { token: string } };
  const isAllowed =
    request.url === '/v1/projects/shop/messages:send' &&
    request.headers.authorization === 'Bearer access-token';
  if (!isAllowed || message.token === 'broken') response.writeHead(500).end('{"error": {}}');
  else if (message.token === 'unregistered')
    response.writeHead(404).end('{"error": {"details": [{"errorCode": "UNREGISTERED"}]}}');
  else if (message.token.startsWith('browser:'))
    response
      .writeHead(400)
      .end(
        '{"error": {"message": "The registration token is not a valid FCM registration token", "status": "INVALID_ARGUMENT"}}',
      );
  else {
    sent.push(message);
    response.end('{}');
  }
}
const firebase = createServer((request, response) => void handleRequest(request, response));
await new Promise<void>(resolve => firebase.listen(0, '127.0.0.1', resolve));
afterAll(() => firebase.close());

it('sends notifications through FCM and reuses one access token', async () => {
  const url = `http://127.0.0.1:${(firebase.address() as AddressInfo).port}`;
  const private_key = privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
  const account = {
    project_id: 'shop',
    client_email: 'shop@example.com',
    private_key,
    token_uri: `${url}/token`,
  };
  const sendPush = createFcmSender(account, url);
  const notification = { title: 'Hello', body: 'There', link: { type: 'userMsg', ids: ['asha'] } } as const;
  expect(await sendPush('phone', notification)).toBe('delivered');
  expect(await sendPush('unregistered', notification)).toBe('gone');
  expect(await sendPush('browser:asha', notification)).toBe('gone');
  await expect(sendPush('broken', notification)).rejects.toThrow('500');
  expect(sent).toEqual([
    {
      token: 'phone',
      notification: { title: 'Hello', body: 'There' },
      data: { link: '{"type":"userMsg","ids":["asha"]}' },
      apns: { payload: { aps: { sound: 'default' } } },
    },
  ]);
  expect(tokenRequests).toBe(1);
});
