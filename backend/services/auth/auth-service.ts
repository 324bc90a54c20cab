import { ACCOUNT_DISABLED_MESSAGE, type Provider, type SignedIn } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { CallerResolver } from './caller-resolver.ts';
import type { DocumentStore } from '#backend/engine/store/store';
import type { ClientSession } from './client-session.ts';
import { upsertProviderAccount, upsertPhoneAccount, type Account } from './accounts.ts';
import { minutes } from '#backend/lib/rate-limiter';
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

/** Signs users in and out, and issues and verifies identity tokens. */
export class AuthService {
  private readonly deps: AuthDependencies;
  private readonly sessions: Sessions;

  constructor(deps: AuthDependencies) {
    this.deps = deps;
    this.sessions = new Sessions(deps.store);
  }

  async sendCode(phoneNo: string, { address }: ClientSession): Promise<{ verificationId: string }> {
    return { verificationId: await this.deps.otp.send(phoneNo, address) };
  }

  async signInWithCode(verificationId: string, code: string, client: ClientSession): Promise<SignedIn> {
    const phoneNo = await this.deps.otp.redeem(verificationId, code);
    return this.startSession(await upsertPhoneAccount(phoneNo, this.deps.store), client);
  }

  async signInWithProvider(provider: Provider, credential: string, client: ClientSession): Promise<SignedIn> {
    const verifyCredential = Object.hasOwn(this.deps.providers, provider) && this.deps.providers[provider];
    if (!verifyCredential) throw new ApiError('unavailable', `Sign-in with ${provider} is not configured`);
    return this.startSession(
      await upsertProviderAccount(provider, await verifyCredential(credential), this.deps.store),
      client,
    );
  }

  /** Resumes a session, or returns null if it has ended. Throws `disabled` if the user has been blocked since. */
  async resume(session: string, client: ClientSession): Promise<SignedIn | null> {
    const { store, callers } = this.deps;
    const uid = await this.sessions.resume(session);
    if (!(await callers.read(uidFromSession(session))))
      throw new ApiError('disabled', ACCOUNT_DISABLED_MESSAGE);
    if (!uid) return null;
    const account = await store.read<Account>(`accounts/${uid}`);
    client.uid = uid;
    client.session = session;
    return { uid, displayName: account?.displayName ?? '', email: account?.email ?? '', session };
  }

  async signOut(client: ClientSession): Promise<void> {
    const { session } = client;
    client.uid = undefined;
    client.session = undefined;
    if (session) await this.sessions.revoke(session);
  }

  /** Issues a one-hour token that authenticates HTTP requests made outside the WebSocket connection. */
  identityToken({ uid }: ClientSession): string {
    if (!uid) throw new ApiError('signed-out');
    return this.deps.tokens.sign('identity', { uid }, minutes(60));
  }

  /** Returns the uid in an Authorization header, or undefined for a guest (no token). Throws if the token is invalid. */
  verifyAuthorizationHeader(authorization = ''): string | undefined {
    const token = authorization.replace(/^Bearer */i, '');
    if (!token) return undefined;
    const claims = this.deps.tokens.verify<{ uid: string }>('identity', token);
    if (!claims) throw new ApiError('signed-out', 'The identity token is invalid or has expired');
    return claims.uid;
  }

  private async startSession(
    { id: uid, displayName, email }: WithId<Account>,
    client: ClientSession,
  ): Promise<SignedIn> {
    if (!(await this.deps.callers.read(uid))) throw new ApiError('disabled', ACCOUNT_DISABLED_MESSAGE);
    await this.signOut(client);
    const session = await this.sessions.create(uid);
    client.uid = uid;
    client.session = session;
    return { uid, displayName, email, session };
  }
}
