import { createHmac, randomBytes } from 'node:crypto';
import type { DocumentStore } from '#backend/engine/store/store';
import { isSameSecret } from '#backend/lib/is-same-secret';
import { StartupError } from '#backend/lib/startup-error';

const REAL_SECRET = 'secrets/tokens';

interface TokenPayload<Claims> {
  for: string;
  until: number;
  claims: Claims;
}

/** Signs and verifies expiring HMAC-SHA256 tokens, each bound to one purpose. */
export class TokenSigner {
  private readonly secret: Buffer;

  constructor(secret: Buffer) {
    this.secret = secret;
  }

  /** `purpose` prevents a token issued for one use from being accepted for another. */
  sign(purpose: string, claims: object, lifetimeMs: number): string {
    const payload: TokenPayload<object> = { for: purpose, until: Date.now() + lifetimeMs, claims };
    const encodedPayload = Buffer.from(JSON.stringify(payload)).toString('base64url');
    return `${encodedPayload}.${this.computeSignature(encodedPayload).toString('base64url')}`;
  }

  /**
   * Returns the claims, or undefined if the signature is invalid, the purpose differs or the token expired more than
   * `graceMs` ago.
   */
  verify<Claims>(purpose: string, token: string, graceMs = 0): Claims | undefined {
    const [encodedPayload = '', signature = ''] = token.split('.');
    if (!isSameSecret(signature, this.computeSignature(encodedPayload).toString('base64url')))
      return undefined;
    const payload = JSON.parse(Buffer.from(encodedPayload, 'base64url').toString()) as TokenPayload<Claims>;
    return payload.for === purpose && payload.until + graceMs > Date.now() ? payload.claims : undefined;
  }

  /**
   * Returns a keyed hash, which cannot be computed or tested against guesses without the secret. The dot keeps it from being a
   * valid token signature, because an encoded payload contains none.
   */
  hash(purpose: string, value: string): string {
    return this.computeSignature(`${purpose}.${value}`).toString('base64url');
  }

  private computeSignature(encodedPayload: string): Buffer {
    return createHmac('sha256', this.secret).update(encodedPayload).digest();
  }
}

/**
 * Creates the secret on first start and stores it in the database, so that tokens stay valid across restarts. Sandbox
 * mode, where anyone can sign in as anyone, has its own: its sessions, codes and tokens are void in a real shop.
 *
 * Sandbox mode refuses the database of a real shop. Otherwise a deleted line in the configuration would open every
 * customer's account to anyone, while no customer gets a code.
 */
export async function loadTokenSigner(store: DocumentStore, isSandbox = false): Promise<TokenSigner> {
  const path = isSandbox ? 'secrets/sandboxTokens' : REAL_SECRET;
  const secret = await store.transaction(async tx => {
    if (isSandbox && (await tx.read(REAL_SECRET)))
      throw new StartupError(
        `TEXT_MESSAGES_URL: missing, but this database belongs to a real shop. To turn a copy of it into a sandbox, run: npm run documents -- delete ${REAL_SECRET}`,
      );
    const stored = await tx.read(path);
    const value = stored?.value ?? randomBytes(32).toString('base64url');
    await tx.set(path, { value });
    return value;
  });
  return new TokenSigner(Buffer.from(secret, 'base64url'));
}
