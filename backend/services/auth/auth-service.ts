import { accountDisabled, type Provider, type SignedIn } from '#domain/cloud/protocol';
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

interface Parts {
  store: DocumentStore;
  callers: CallerResolver;
  tokens: TokenSigner;
  codes: OtpService;
  providers: Readonly<Partial<Record<Provider, CredentialVerifier>>>;
}

/** Signing in and out, and who asks. */
export class AuthService {
  private readonly parts: Parts;
  private readonly sessions: Sessions;

  constructor(parts: Parts) {
    this.parts = parts;
    this.sessions = new Sessions(parts.store);
  }

  async sendCode(phoneNo: string, { address }: ClientSession): Promise<{ verificationId: string }> {
    return { verificationId: await this.parts.codes.send(phoneNo, address) };
  }

  async signInWithCode(verificationId: string, code: string, visit: ClientSession): Promise<SignedIn> {
    const phoneNo = await this.parts.codes.redeem(verificationId, code);
    return this.enter(await upsertPhoneAccount(phoneNo, this.parts.store), visit);
  }

  async signInWithProvider(provider: Provider, credential: string, visit: ClientSession): Promise<SignedIn> {
    const check = Object.hasOwn(this.parts.providers, provider) && this.parts.providers[provider];
    if (!check) throw new ApiError('unavailable', `The shop has no account with ${provider}`);
    return this.enter(
      await upsertProviderAccount(provider, await check(credential), this.parts.store),
      visit,
    );
  }

  /** Null when the session has ended. Whoever was blocked meanwhile hears why. */
  async resume(session: string, visit: ClientSession): Promise<SignedIn | null> {
    const { store, callers } = this.parts;
    const uid = await this.sessions.resume(session);
    if (!(await callers.read(uidFromSession(session)))) throw new ApiError('disabled', accountDisabled);
    if (!uid) return null;
    const account = await store.read<Account>(`accounts/${uid}`);
    visit.uid = uid;
    visit.session = session;
    return { uid, displayName: account?.displayName ?? '', email: account?.email ?? '', session };
  }

  async signOut(visit: ClientSession): Promise<void> {
    const { session } = visit;
    visit.uid = undefined;
    visit.session = undefined;
    if (session) await this.sessions.revoke(session);
  }

  /** For requests beside the connection. */
  identityToken({ uid }: ClientSession): string {
    if (!uid) throw new ApiError('signed-out');
    return this.parts.tokens.sign('identity', { uid }, minutes(60));
  }

  /** Whose token came with a request; undefined for a guest, who sends none or an empty one. */
  uidFrom(authorization = ''): string | undefined {
    const token = authorization.replace(/^Bearer */i, '');
    if (!token) return undefined;
    const claims = this.parts.tokens.verify<{ uid: string }>('identity', token);
    if (!claims) throw new ApiError('signed-out', 'The identity token is not good, or not any more');
    return claims.uid;
  }

  private async enter(
    { id: uid, displayName, email }: WithId<Account>,
    visit: ClientSession,
  ): Promise<SignedIn> {
    if (!(await this.parts.callers.read(uid))) throw new ApiError('disabled', accountDisabled);
    await this.signOut(visit);
    const session = await this.sessions.create(uid);
    visit.uid = uid;
    visit.session = session;
    return { uid, displayName, email, session };
  }
}
