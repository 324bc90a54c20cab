import { exportJWK, generateKeyPair, SignJWT } from 'jose';
import { expect, it, vi } from 'vitest';
import { createFacebookVerifier } from './facebook.ts';

it.each([
  ['accepts', 'our-app', { subject: '42', displayName: 'Asha', email: '' }],
  ['rejects', 'another-app', { code: 'denied' }],
])('%s the ID token of an iPhone that was issued to %s', async (_, audience, expected) => {
  const { privateKey, publicKey } = await generateKeyPair('RS256');
  const keys = [{ ...(await exportJWK(publicKey)), kid: 'k1' }];
  vi.stubGlobal('fetch', async () => Response.json({ keys }));
  const idToken = await new SignJWT({ name: 'Asha' })
    .setProtectedHeader({ alg: 'RS256', kid: 'k1' })
    .setIssuer('https://www.facebook.com')
    .setAudience(audience)
    .setSubject('42')
    .setExpirationTime('1m')
    .sign(privateKey);
  const verify = createFacebookVerifier({ id: 'our-app', secret: 'secret' });
  expect(await verify(idToken).catch((error: unknown) => error)).toMatchObject(expected);
  vi.unstubAllGlobals();
});

const valid = { data: { is_valid: true, app_id: 'our-app', user_id: '42' } };
const busy = { error: { code: 4, message: 'Application request limit reached', is_transient: true } };

it.each<[string, check: Response, profile: Response, expected: object]>([
  [
    'accepts a valid one',
    Response.json(valid),
    Response.json({ id: '42', name: 'Asha' }),
    { subject: '42', displayName: 'Asha', email: '' },
  ],
  [
    'rejects an invalid one',
    Response.json({ data: { is_valid: false } }),
    Response.json({}),
    { code: 'denied' },
  ],
  [
    'says if Facebook is down',
    new Response('<html>', { status: 502 }),
    Response.json({}),
    { code: 'unavailable' },
  ],
  [
    'says if Facebook is busy',
    Response.json(busy, { status: 403 }),
    Response.json({}),
    { code: 'unavailable' },
  ],
  [
    'creates no user without a name if Facebook fails to send it',
    Response.json(valid),
    Response.json({ error: { code: 1 } }, { status: 500 }),
    { code: 'unavailable' },
  ],
])('checks an access token: %s', async (_, check, profile, expected) => {
  vi.stubGlobal('fetch', async (url: string) => (url.includes('debug_token') ? check : profile));
  const verify = createFacebookVerifier({ id: 'our-app', secret: 'secret' });
  expect(await verify('token').catch((error: unknown) => error)).toMatchObject(expected);
  vi.unstubAllGlobals();
});
