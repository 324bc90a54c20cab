import { createPublicKey, verify, type JsonWebKey, type KeyObject } from 'node:crypto';
import { ApiError } from '#domain/cloud/api-error';

/** The part of an OpenID identity token that sign-in goes by. */
export interface IdClaims {
  iss: string;
  aud: string;
  exp: number;
  sub: string;
  name?: string;
  email?: string;
}

/** Who may have signed a token, and for which apps it counts. */
export interface IdTokenOptions {
  issuers: readonly string[];
  audiences: readonly string[];
  keys: JwksCache;
}

const refused = () => new ApiError('denied', 'The provider did not vouch for this sign-in');

/** Checks that the provider signed the token, for this shop's apps, and that it is still good. */
export async function verifyIdToken(
  token: string,
  { issuers, audiences, keys }: IdTokenOptions,
): Promise<IdClaims> {
  const [head = '', body = '', signature = ''] = token.split('.');
  const { alg, kid } = parse<{ alg?: string; kid?: string }>(head);
  // The token must not choose how it is checked.
  const key = alg === 'RS256' && kid ? await keys.find(kid) : undefined;
  if (!key || !verify('sha256', Buffer.from(`${head}.${body}`), key, Buffer.from(signature, 'base64url')))
    throw refused();
  const claims = parse<IdClaims>(body);
  const good =
    issuers.includes(claims.iss) &&
    audiences.includes(claims.aud) &&
    claims.exp * 1000 > Date.now() &&
    claims.sub;
  if (!good) throw refused();
  return claims;
}

function parse<Part>(part: string): Part {
  try {
    return JSON.parse(Buffer.from(part, 'base64url').toString()) as Part;
  } catch {
    throw refused();
  }
}

/** A provider's published keys. It changes them every few days, and names each token's key. */
export class JwksCache {
  private readonly address: string;
  private known = new Map<string, KeyObject>();
  private loadedAt = 0;

  constructor(address: string) {
    this.address = address;
  }

  async find(id: string): Promise<KeyObject | undefined> {
    // Invented names must not make the shop ask without end.
    if (!this.known.has(id) && Date.now() - this.loadedAt > 60_000) await this.load();
    return this.known.get(id);
  }

  private async load(): Promise<void> {
    const answer = await fetch(this.address, { signal: AbortSignal.timeout(5_000) }).catch(() => undefined);
    if (!answer?.ok) throw new ApiError('unavailable', 'The provider does not answer');
    const { keys } = (await answer.json()) as { keys: (JsonWebKey & { kid: string })[] };
    this.known = new Map(keys.map(key => [key.kid, createPublicKey({ key, format: 'jwk' })]));
    this.loadedAt = Date.now();
  }
}
