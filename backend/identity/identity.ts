import { accountDisabled, type Provider, type SignedIn } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import type { Listed } from '#domain/cloud/values';
import type { Callers } from '../documents/callers.ts';
import type { Store } from '../documents/store.ts';
import type { Visit } from '../visit.ts';
import { accountOfPerson, accountOfPhone, type Account } from './accounts.ts';
import { minutes } from './limit.ts';
import type { OneTimeCodes } from './one-time-codes.ts';
import type { CheckCredential } from './providers/provider.ts';
import { personOf, Sessions } from './sessions.ts';
import type { Tokens } from './tokens.ts';

interface Parts {
  store: Store;
  callers: Callers;
  tokens: Tokens;
  codes: OneTimeCodes;
  providers: Readonly<Partial<Record<Provider, CheckCredential>>>;
}

/** Signing in and out, and who asks. */
export class Identity {
  private readonly parts: Parts;
  private readonly sessions: Sessions;

  constructor(parts: Parts) {
    this.parts = parts;
    this.sessions = new Sessions(parts.store);
  }

  async sendCode(phoneNo: string, { address }: Visit): Promise<{ verificationId: string }> {
    return { verificationId: await this.parts.codes.send(phoneNo, address) };
  }

  async signInWithCode(verificationId: string, code: string, visit: Visit): Promise<SignedIn> {
    const phoneNo = await this.parts.codes.redeem(verificationId, code);
    return this.enter(await accountOfPhone(phoneNo, this.parts.store), visit);
  }

  async signInWithProvider(provider: Provider, credential: string, visit: Visit): Promise<SignedIn> {
    const check = Object.hasOwn(this.parts.providers, provider) && this.parts.providers[provider];
    if (!check) throw new Refused('unavailable', `The shop has no account with ${provider}`);
    return this.enter(await accountOfPerson(provider, await check(credential), this.parts.store), visit);
  }

  /** Null when the session has ended. Whoever was blocked meanwhile hears why. */
  async resume(session: string, visit: Visit): Promise<SignedIn | null> {
    const { store, callers } = this.parts;
    const uid = await this.sessions.resume(session);
    if (!(await callers.read(personOf(session)))) throw new Refused('disabled', accountDisabled);
    if (!uid) return null;
    const account = await store.read<Account>(`accounts/${uid}`);
    visit.uid = uid;
    visit.session = session;
    return { uid, displayName: account?.displayName ?? '', email: account?.email ?? '', session };
  }

  async signOut(visit: Visit): Promise<void> {
    const { session } = visit;
    visit.uid = undefined;
    visit.session = undefined;
    if (session) await this.sessions.end(session);
  }

  /** For requests beside the connection. */
  identityToken({ uid }: Visit): string {
    if (!uid) throw new Refused('signed-out');
    return this.parts.tokens.issue('identity', { uid }, minutes(60));
  }

  /** Whose token came with a request; undefined for a guest, who sends none or an empty one. */
  uidFrom(authorization = ''): string | undefined {
    const token = authorization.replace(/^Bearer */i, '');
    if (!token) return undefined;
    const claims = this.parts.tokens.read<{ uid: string }>('identity', token);
    if (!claims) throw new Refused('signed-out', 'The identity token is not good, or not any more');
    return claims.uid;
  }

  private async enter({ id: uid, displayName, email }: Listed<Account>, visit: Visit): Promise<SignedIn> {
    if (!(await this.parts.callers.read(uid))) throw new Refused('disabled', accountDisabled);
    await this.signOut(visit);
    const session = await this.sessions.begin(uid);
    visit.uid = uid;
    visit.session = session;
    return { uid, displayName, email, session };
  }
}
