import {
  ACCOUNT_DISABLED_MESSAGE,
  DEVICE_BLOCKED_MESSAGE,
  type Provider,
  type SignedIn,
} from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { CallerResolver } from './caller-resolver.ts';
import type { DocumentStore } from '#backend/engine/store/store';
import type { ClientSession } from './client-session.ts';
import { upsertProviderAccount, upsertPhoneAccount, type Account } from './accounts.ts';
import { toHousehold } from '#backend/http/client-ip';
import { logRepeatableEvent, logSecurityEvent } from '#backend/lib/logger';
import { minutes, RateLimiter } from '#backend/lib/rate-limiter';
import type { OtpService } from './otp-service.ts';
import type { CredentialVerifier } from './providers/provider.ts';
import { uidFromSession, Sessions } from './sessions.ts';
import type { TokenSigner } from './tokens.ts';

interface AuthDependencies {
  store: DocumentStore;
  callers: CallerResolver;
  tokens: TokenSigner;
  otp: OtpService;
  providers: Readonly<Partial<Record<Provider, CredentialVerifier>>>;
}

/**
 * Each credential is verified with a request to Facebook, which limits the requests of a shop. Without this limit, one guest could
 * use them up with invalid credentials. It allows for many users behind one address.
 */
const facebookSignIns = new RateLimiter(100, minutes(60));

const MAX_KNOWN_NUMBERS = 5;
const DEVICE_TOKEN_LIFETIME_MS = minutes(10 * 365 * 24 * 60);

/** Signs users in and out, and issues and verifies identity tokens. */
export class AuthService {
  readonly sessions: Sessions;
  private readonly deps: AuthDependencies;

  constructor(deps: AuthDependencies) {
    this.deps = deps;
    this.sessions = new Sessions(deps.store, deps.tokens);
  }

  async sendCode(
    phoneNo: string,
    { address, knownNumbers }: ClientSession,
  ): Promise<{ verificationId: string }> {
    const isKnownDevice = knownNumbers.includes(this.deps.tokens.hash('number', phoneNo));
    return { verificationId: await this.deps.otp.send(phoneNo, address, isKnownDevice) };
  }

  async signInWithCode(verificationId: string, code: string, client: ClientSession): Promise<SignedIn> {
    const { otp, store, tokens } = this.deps;
    const phoneNo = await otp.redeem(verificationId, code).catch((error: Error) => {
      logRepeatableEvent('sign-in failed', { reason: error.message, ip: client.address });
      throw error;
    });
    const numbers = new Set([tokens.hash('number', phoneNo), ...client.knownNumbers]);
    client.knownNumbers = [...numbers].slice(0, MAX_KNOWN_NUMBERS);
    const signedIn = await this.startSession(await upsertPhoneAccount(phoneNo, store), client);
    return { ...signedIn, device: tokens.sign('device', client.knownNumbers, DEVICE_TOKEN_LIFETIME_MS) };
  }

  async signInWithProvider(provider: Provider, credential: string, client: ClientSession): Promise<SignedIn> {
    const verifyCredential = Object.hasOwn(this.deps.providers, provider) && this.deps.providers[provider];
    if (!verifyCredential) throw new ApiError('unavailable', `Sign-in with ${provider} is not configured`);
    if (provider === 'facebook' && !facebookSignIns.tryConsume(toHousehold(client.address)))
      throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
    return this.startSession(
      await upsertProviderAccount(provider, await verifyCredential(credential), this.deps.store),
      client,
    );
  }

  /** Resumes a session, or returns null if it has ended. Throws `disabled` if the user has been blocked since. */
  async resume(session: string, client: ClientSession): Promise<SignedIn | null> {
    const { store, callers } = this.deps;
    const uid = await this.sessions.resume(session);
    const account = uid ? await store.read(`accounts/${uid}`) : undefined;
    // Blocking a user ends their sessions, so an ended session is checked too.
    const isAllowed = uid
      ? await client.resumeSession(uid, session)
      : await callers.read(uidFromSession(session));
    if (!isAllowed) throw new ApiError('disabled', ACCOUNT_DISABLED_MESSAGE);
    if (!uid) return null;
    return { uid, displayName: account?.displayName ?? '', email: account?.email ?? '', session };
  }

  async signOut(client: ClientSession): Promise<void> {
    const { session } = client;
    client.switchUser();
    if (session) await this.sessions.revoke(session);
  }

  /** Issues a one-hour token that authenticates HTTP requests made outside the WebSocket connection. */
  identityToken({ uid, session }: ClientSession): string {
    if (!uid || !session) throw new ApiError('signed-out');
    return this.deps.tokens.sign('identity', { uid, sessionId: this.sessions.idOf(session) }, minutes(60));
  }

  /**
   * Returns the uid in an Authorization header, or undefined for a guest (no token). Throws if the token is invalid, or
   * expired more than `graceMs` ago.
   */
  async verifyAuthorizationHeader(authorization = '', graceMs = 0): Promise<string | undefined> {
    const token = authorization.replace(/^Bearer */i, '');
    if (!token) return undefined;
    const claims = this.deps.tokens.verify<{ uid: string; sessionId: string }>('identity', token, graceMs);
    if (!claims) throw new ApiError('signed-out', 'The identity token is invalid or has expired');
    // A blocked user's sessions are revoked too, but that has an error of its own.
    if (!(await this.sessions.isActive(claims.sessionId)) && (await this.deps.callers.read(claims.uid)))
      throw new ApiError('signed-out', 'The session has ended');
    return claims.uid;
  }

  private async startSession(
    { id: uid, displayName, email }: WithId<Account>,
    client: ClientSession,
  ): Promise<SignedIn> {
    const caller = await this.deps.callers.read(uid);
    if (!caller) throw new ApiError('disabled', ACCOUNT_DISABLED_MESSAGE);
    await this.signOut(client);
    const session = await this.sessions.create(uid);
    logSecurityEvent('signed in', { uid, role: caller.role, ip: client.address });
    client.switchUser(uid, session);
    return { uid, displayName, email, session };
  }
}
