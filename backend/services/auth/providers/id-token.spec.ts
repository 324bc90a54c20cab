import { generateKeyPairSync, sign } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { JwksCache, verifyIdToken } from './id-token.ts';

const own = generateKeyPairSync('rsa', { modulusLength: 2048 });
const foreign = generateKeyPairSync('rsa', { modulusLength: 2048 });

let loads = 0;
const provider = createServer((_, response) => {
  loads++;
  response.end(JSON.stringify({ keys: [{ ...own.publicKey.export({ format: 'jwk' }), kid: 'k1' }] }));
});
await new Promise<void>(up => provider.listen(0, '127.0.0.1', up));
afterAll(() => provider.close());

const keys = new JwksCache(`http://127.0.0.1:${(provider.address() as AddressInfo).port}`);
const trust = { issuers: ['https://accounts.example'], audiences: ['shop-web', 'shop-android'], keys };

const soon = Math.floor(Date.now() / 1000) + 60;
const claims = { iss: 'https://accounts.example', aud: 'shop-android', exp: soon, sub: '42', name: 'Asha' };

function tokenOf(changes: object, head: object = {}, key = own.privateKey): string {
  const parts = [
    { alg: 'RS256', kid: 'k1', ...head },
    { ...claims, ...changes },
  ];
  const text = parts.map(part => Buffer.from(JSON.stringify(part)).toString('base64url')).join('.');
  return `${text}.${sign('sha256', Buffer.from(text), key).toString('base64url')}`;
}

it('believes what the provider signed for this shop', async () => {
  expect(await verifyIdToken(tokenOf({}), trust)).toMatchObject({ sub: '42', name: 'Asha' });
});

it.each([
  ['made for another app', tokenOf({ aud: 'another-shop' })],
  ['made by somebody else', tokenOf({ iss: 'https://elsewhere.example' })],
  ['too old', tokenOf({ exp: soon - 120 })],
  ['signed with another key', tokenOf({}, {}, foreign.privateKey)],
  ['that names an unknown key', tokenOf({}, { kid: 'k2' })],
  ['that wants no signature', `${tokenOf({}, { alg: 'none' }).split('.').slice(0, 2).join('.')}.`],
  ['that is none', 'hello'],
])('refuses a token %s', async (_, token) => {
  await expect(verifyIdToken(token, trust)).rejects.toMatchObject({ code: 'denied' });
});

it('asks the provider once, whatever keys are invented', () => {
  expect(loads).toBe(1);
});
