import { expect, it } from 'vitest';
import { isSignedForPaytm, signForPaytm } from './paytm-signature.ts';

const text = '{"name":"Café ₹"}';
const key = '0123456789abcdef';
/** Made with Paytm's own library. */
const signature =
  'QuZWwo1vtin+5st/KbroRFE2CVhXa+xGoA4MAFV57wLNT8oFVRxIf96RXZRvgGMaaiaYGJ98kLOwSEKZuHtHfbP40I+i8yxOvqJ4O9q+2xY=';

it.each([
  ["Paytm's signature", text, key, signature, true],
  ['its own signature', text, key, signForPaytm(text, key), true],
  ['the signature of another text', `${text} `, key, signature, false],
  ['a signature with another key', text, 'fedcba9876543210', signature, false],
])('checks %s', (_, signedText, usedKey, given, isValid) => {
  expect(isSignedForPaytm(signedText, usedKey, given)).toBe(isValid);
});
