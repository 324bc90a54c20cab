import { inject, Service } from '@angular/core';
import type { Provider, SignedIn } from '#domain/cloud/protocol';
import { Connection, type SessionEnd } from './connection.ts';
import { SessionStore } from './session-store.ts';

export type SignedInUser = Pick<SignedIn, 'uid' | 'displayName' | 'email'>;
/** Why nobody is signed in any more, when the person did not ask for it. Incomplete: the sign-in itself went wrong. */
export type SignOutReason = SessionEnd | 'incomplete';
type Listener = (user: SignedInUser | undefined, why?: SignOutReason) => void;

/** How long a sign-out waits for the backend; it counts on the phone at once. */
const goodbye = 5_000;

/** Who uses the app. The phone remembers it, so that a start needs no network to know. */
@Service()
export class Identity {
  private readonly connection = inject(Connection);
  private readonly memory = inject(SessionStore);
  private readonly listeners = new Set<Listener>();
  private user: SignedInUser | undefined;
  private readonly remembered = this.memory.read().then(person => {
    this.user = person && userOf(person);
  });

  constructor() {
    this.connection.listen({ signedOut: why => this.leave(why) });
  }

  /** Tells who is signed in now, or that nobody is, and then every change. Returns how to stop. */
  states(tell: Listener): () => void {
    this.listeners.add(tell);
    void this.remembered.then(() => this.listeners.has(tell) && tell(this.user));
    return () => this.listeners.delete(tell);
  }

  /** Of the person who is signed in; empty for a guest. */
  async uid(): Promise<string> {
    await this.remembered;
    return this.user?.uid ?? '';
  }

  /** A new code goes to the phone at every call. Answers what `signInWithCode` needs beside it. */
  async sendCode(phoneNo: string): Promise<string> {
    const sent = await this.connection.ask<{ verificationId: string }>({ do: 'sendCode', phoneNo });
    return sent.verificationId;
  }

  async signInWithCode(verificationId: string, code: string): Promise<SignedInUser> {
    return this.enter(await this.connection.ask({ do: 'signInWithCode', verificationId, code }));
  }

  async signInWithProvider(provider: Provider, credential: string): Promise<SignedInUser> {
    return this.enter(await this.connection.ask({ do: 'signInWithProvider', provider, credential }));
  }

  /** Works without a network too: the backend hears of it as soon as there is one again. */
  async signOut(why?: 'incomplete'): Promise<void> {
    const heard = this.connection.ask({ do: 'signOut' }, Infinity);
    this.leave(why);
    await Promise.race([heard, new Promise(resolve => setTimeout(resolve, goodbye))]);
  }

  /** Messages to whoever used this phone reach it no more. Waits for a network for as long as it takes. */
  async forgetDevice(deviceToken: string): Promise<void> {
    await this.connection.ask({ do: 'forgetDevice', deviceToken }, Infinity);
  }

  /** Proves over plain HTTPS who is asking; empty for a guest. */
  async token(): Promise<string> {
    await this.remembered;
    return this.user ? this.connection.ask<string>({ do: 'identityToken' }) : '';
  }

  private async enter(person: SignedIn): Promise<SignedInUser> {
    await this.memory.write(person);
    const user = userOf(person);
    const isAnother = user.uid !== this.user?.uid;
    this.user = user;
    // Whoever asked for the sign-in goes on before everybody else hears of it.
    setTimeout(() => isAnother && this.user === user && this.tell());
    return user;
  }

  private leave(why?: SignOutReason): void {
    void this.memory.write(undefined);
    if (!this.user) return;
    this.user = undefined;
    this.tell(why);
  }

  private tell(why?: SignOutReason): void {
    this.listeners.forEach(tell => tell(this.user, why));
  }
}

const userOf = ({ uid, displayName, email }: SignedIn): SignedInUser => ({ uid, displayName, email });
