import { generateKeyPairSync, sign } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, it } from 'vitest';
import { createKeySet, verifyIdToken } from './id-token.ts';

const providerKeys = generateKeyPairSync('rsa', { modulusLength: 2048 });
const otherKeys = generateKeyPairSync('rsa', { modulusLength: 2048 });

let fetchCount = 0;
const provider = createServer((request, response) => {
  if (request.url === '/down') return void response.writeHead(503).end();
  fetchCount++;
  response.end(
    JSON.stringify({ keys: [{ ...providerKeys.publicKey.export({ format: 'jwk' }), kid: 'k1' }] }),
  );
});
await new Promise<void>(resolve => provider.listen(0, '127.0.0.1', resolve));
afterAll(() => provider.close());

const providerUrl = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`;
const keys = createKeySet(providerUrl);
const validOptions = { issuers: ['https://accounts.example'], audiences: ['shop-web', 'shop-android'], keys };

const soon = Math.floor(Date.now() / 1000) + 60;
const claims = { iss: 'https://accounts.example', aud: 'shop-android', exp: soon, sub: '42', name: 'Asha' };

function signToken(overrides: object, header: object = {}, key = providerKeys.privateKey): string {
  const parts = [
    { alg: 'RS256', kid: 'k1', ...header },
    { ...claims, ...overrides },
  ];
  const signingInput = parts.map(part => Buffer.from(JSON.stringify(part)).toString('base64url')).join('.');
  return `${signingInput}.${sign('sha256', Buffer.from(signingInput), key).toString('base64url')}`;
}

it('accepts a token that the provider signed for this app', async () => {
  expect(await verifyIdToken(signToken({}), validOptions)).toMatchObject({ sub: '42', name: 'Asha' });
});

it.each([
  ['issued for another app', signToken({ aud: 'another-shop' })],
  ['from another issuer', signToken({ iss: 'https://elsewhere.example' })],
  ['that has expired', signToken({ exp: soon - 120 })],
  ['without an expiry', signToken({ exp: undefined })],
  ['without a subject', signToken({ sub: '' })],
  ['signed with another key', signToken({}, {}, otherKeys.privateKey)],
  ['with an unknown key id', signToken({}, { kid: 'k2' })],
  ['with the algorithm "none"', `${signToken({}, { alg: 'none' }).split('.').slice(0, 2).join('.')}.`],
  ['that is not a JWT', 'hello'],
])('rejects a token %s', async (_, token) => {
  await expect(verifyIdToken(token, validOptions)).rejects.toMatchObject({ code: 'denied' });
});

it('reports a key set that cannot be fetched as an outage, not as a bad token', async () => {
  const options = { ...validOptions, keys: createKeySet(`${providerUrl}/down`) };
  await expect(verifyIdToken(signToken({}), options)).rejects.toMatchObject({ code: 'unavailable' });
});

it('fetches the key set only once, even for unknown key ids', () => {
  expect(fetchCount).toBe(1);
});
