import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { DocumentStore } from '#backend/engine/store/store';

interface Sealed<Claims> {
  for: string;
  until: number;
  claims: Claims;
}

/** Texts that the shop hands out and recognises later: nobody else can make or change one. */
export class TokenSigner {
  private readonly secret: Buffer;

  constructor(secret: Buffer) {
    this.secret = secret;
  }

  /** `purpose` keeps a token for one thing from being shown for another. */
  sign(purpose: string, claims: object, lifetime: number): string {
    const sealed: Sealed<object> = { for: purpose, until: Date.now() + lifetime, claims };
    const text = Buffer.from(JSON.stringify(sealed)).toString('base64url');
    return `${text}.${this.seal(text).toString('base64url')}`;
  }

  /** Undefined when it is not ours, was made for something else, or has run out. */
  verify<Claims>(purpose: string, token: string): Claims | undefined {
    const [text = '', seal = ''] = token.split('.');
    const expected = this.seal(text);
    const given = Buffer.from(seal, 'base64url');
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    const sealed = JSON.parse(Buffer.from(text, 'base64url').toString()) as Sealed<Claims>;
    return sealed.for === purpose && sealed.until > Date.now() ? sealed.claims : undefined;
  }

  private seal(text: string): Buffer {
    return createHmac('sha256', this.secret).update(text).digest();
  }
}

/** The secret is made at the first start and stays in the database, so that tokens outlive a restart. */
export async function loadTokenSigner(store: DocumentStore): Promise<TokenSigner> {
  const secret = await store.transaction(async tx => {
    const kept = await tx.read<{ value: string }>('secrets/tokens');
    const value = kept?.value ?? randomBytes(32).toString('base64url');
    await tx.set('secrets/tokens', { value });
    return value;
  });
  return new TokenSigner(Buffer.from(secret, 'base64url'));
}
