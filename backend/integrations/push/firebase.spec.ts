import { generateKeyPairSync, verify } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { createFcmSender } from './firebase.ts';

const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
let passes = 0;
const sent: unknown[] = [];

/** Answers as the real service is known to. */
const firebase = createServer(async (request, response) => {
  const body = Buffer.concat(await request.toArray()).toString();
  if (request.url === '/token') {
    const [head, claims, signature] = new URLSearchParams(body).get('assertion')!.split('.');
    const isSigned = verify(
      'sha256',
      Buffer.from(`${head}.${claims}`),
      publicKey,
      Buffer.from(signature!, 'base64url'),
    );
    passes++;
    response.end(JSON.stringify({ access_token: isSigned ? 'pass' : '', expires_in: 3600 }));
    return;
  }
  const { message } = JSON.parse(body) as { message: { token: string } };
  const isAllowed =
    request.url === '/v1/projects/shop/messages:send' && request.headers.authorization === 'Bearer pass';
  if (!isAllowed || message.token === 'broken') response.writeHead(500).end('{"error": {}}');
  else if (message.token === 'sold')
    response.writeHead(404).end('{"error": {"details": [{"errorCode": "UNREGISTERED"}]}}');
  else {
    sent.push(message);
    response.end('{}');
  }
});
await new Promise<void>(up => firebase.listen(0, '127.0.0.1', up));
afterAll(() => firebase.close());

it('hands notices to Firebase, with one pass for all', async () => {
  const url = `http://127.0.0.1:${(firebase.address() as AddressInfo).port}`;
  const private_key = privateKey.export({ type: 'pkcs8', format: 'pem' }).toString();
  const account = {
    project_id: 'shop',
    client_email: 'shop@example.com',
    private_key,
    token_uri: `${url}/token`,
  };
  const deliver = createFcmSender(account, url);
  const notice = { title: 'Hello', body: 'There', link: { type: 'userMsg', ids: ['asha'] } };
  expect(await deliver('phone', notice)).toBe('delivered');
  expect(await deliver('sold', notice)).toBe('gone');
  await expect(deliver('broken', notice)).rejects.toThrow('500');
  expect(sent).toEqual([
    {
      token: 'phone',
      notification: { title: 'Hello', body: 'There' },
      data: { link: '{"type":"userMsg","ids":["asha"]}' },
    },
  ]);
  expect(passes).toBe(1);
});
