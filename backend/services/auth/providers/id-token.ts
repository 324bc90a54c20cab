import { createRemoteJWKSet, errors, jwtVerify, type JWTVerifyGetKey } from 'jose';
import { ApiError } from '#domain/cloud/api-error';

/** The claims of an OpenID Connect ID token that sign-in uses. */
interface IdClaims {
  sub: string;
  name?: string;
  email?: string;
}

/** The accepted issuers and audiences (client ids), and the provider's signing keys. */
interface IdTokenOptions {
  issuers: readonly string[];
  audiences: readonly string[];
  keys: JWTVerifyGetKey;
}

const invalidToken = () => new ApiError('denied', 'The ID token is invalid or has expired');

/**
 * Verifies an ID token's signature, issuer, audience and expiry, and returns its claims.
 * Throws `denied` for an invalid token and `unavailable` if the provider's keys cannot be fetched.
 */
export async function verifyIdToken(
  token: string,
  { issuers, audiences, keys }: IdTokenOptions,
): Promise<IdClaims> {
  const { payload } = await jwtVerify<IdClaims>(token, keys, {
    // Fixed, so that the token cannot choose how it is verified.
    algorithms: ['RS256'],
    issuer: [...issuers],
    audience: [...audiences],
    requiredClaims: ['exp'],
  }).catch((error: unknown) => {
    throw error instanceof errors.JOSEError ? invalidToken() : error;
  });
  if (!payload.sub) throw invalidToken();
  return payload;
}

/** Returns a cached view of a provider's JWKS. Providers rotate their keys every few days. */
export function createKeySet(url: string): JWTVerifyGetKey {
  // An unknown key id triggers a refetch. The cooldown keeps made-up ids from causing a request each.
  const getKey = createRemoteJWKSet(new URL(url), { cooldownDuration: 60_000, timeoutDuration: 5_000 });
  return (header, token) =>
    getKey(header, token).catch((error: unknown) => {
      const isTokenError =
        error instanceof errors.JWKSNoMatchingKey || error instanceof errors.JWKSMultipleMatchingKeys;
      throw isTokenError ? error : new ApiError('unavailable', 'The sign-in provider is not responding');
    });
}
