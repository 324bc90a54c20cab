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
