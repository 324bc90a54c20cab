import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto';

/* Paytm signs a text with its salted hash, encrypted with the merchant key. The last four characters are the salt. */

const CIPHER = 'aes-128-cbc';
const IV = '@@@@&&&&####$$$$';

const hashWithSalt = (text: string, salt: string) =>
  createHash('sha256').update(`${text}|${salt}`).digest('hex') + salt;

/** The key must have 16 characters. */
export function signForPaytm(text: string, key: string): string {
  const salt = randomBytes(3).toString('base64');
  const cipher = createCipheriv(CIPHER, key, IV);
  return cipher.update(hashWithSalt(text, salt), 'utf8', 'base64') + cipher.final('base64');
}

export function isSignedForPaytm(text: string, key: string, signature: string): boolean {
  try {
    const decipher = createDecipheriv(CIPHER, key, IV);
    const hash = decipher.update(signature, 'base64', 'utf8') + decipher.final('utf8');
    return hash === hashWithSalt(text, hash.slice(-4));
  } catch {
    return false; // signed with another key
  }
}
