import { inject, Service } from '@angular/core';
import type { Provider, SignedIn } from '#domain/cloud/protocol';
import { Connection, type SessionEnd } from './connection.ts';
import { listenToOtherTabs, SessionStore, writeDeviceToken } from './session-store.ts';

type SignedInUser = Pick<SignedIn, 'uid' | 'displayName' | 'email'>;
/** The reason for a sign-out that the user did not request. 'incomplete': the sign-in itself failed. */
export type SignOutReason = SessionEnd | 'incomplete';
type Listener = (user: SignedInUser | undefined, reason?: SignOutReason) => void;

/** How long sign-out waits for the server. It takes effect on the client immediately. */
const SIGN_OUT_WAIT_MS = 5_000;

/** The authentication state. It is persisted on the device, so it is known at startup without a network. */
@Service()
export class Identity {
  private readonly connection = inject(Connection);
  private readonly sessionStore = inject(SessionStore);
  private readonly listeners = new Set<Listener>();
  private user: SignedInUser | undefined;
  private readonly sessionLoaded = this.sessionStore.read().then(signedIn => {
    this.user = signedIn && toUser(signedIn);
  });

  constructor() {
    this.connection.listen({ signedOut: reason => this.clearUser(reason) });
  }

  /** Calls the listener with the current user (undefined for a guest) and on every change. Returns an unsubscribe function. */
  onAuthStateChange(listener: Listener): () => void {
    this.listeners.add(listener);
    void this.sessionLoaded.then(() => this.listeners.has(listener) && listener(this.user));
    return () => this.listeners.delete(listener);
  }

  /** The current user's id. Empty for a guest. */
  async uid(): Promise<string> {
    await this.sessionLoaded;
    return this.user?.uid ?? '';
  }

  /** Sends a new one-time code by SMS. Returns the verification id for `signInWithCode`. */
  async sendCode(phoneNo: string): Promise<string> {
    const response = this.connection.request<{ verificationId: string }>({ do: 'sendCode', phoneNo });
    return (await response).verificationId;
  }

  async signInWithCode(verificationId: string, code: string): Promise<SignedInUser> {
    return this.setUser(await this.connection.request({ do: 'signInWithCode', verificationId, code }));
  }

  async signInWithProvider(provider: Provider, credential: string): Promise<SignedInUser> {
    return this.setUser(await this.connection.request({ do: 'signInWithProvider', provider, credential }));
  }

  /** Also works offline: the request is sent once the connection is back. */
  async signOut(reason?: 'incomplete'): Promise<void> {
    const acknowledged = this.connection.request({ do: 'signOut' }, Infinity);
    this.clearUser(reason);
    await Promise.race([acknowledged, new Promise(resolve => setTimeout(resolve, SIGN_OUT_WAIT_MS))]);
  }

  /**
   * Restarts this browser tab as the user who signs in in another one, and signs out with it. The server reports a sign-out to
   * all tabs too, but only once the tab that signed out is online, and the user may close it before.
   */
  followOtherTabs(): void {
    listenToOtherTabs(isSignedIn => {
      if (isSignedIn) location.reload();
      else if (this.user) this.connection.endSession('ended');
    });
  }

  /** Unregisters the device's push token. Has no timeout, so it waits until the network is back. */
  async forgetDevice(deviceToken: string): Promise<void> {
    await this.connection.request({ do: 'forgetDevice', deviceToken }, Infinity);
  }

  /** Returns the bearer token for HTTP requests. Empty for a guest. */
  async token(): Promise<string> {
    await this.sessionLoaded;
    return this.user ? this.connection.request<string>({ do: 'identityToken' }) : '';
  }

  private async setUser(signedIn: SignedIn): Promise<SignedInUser> {
    await this.sessionStore.write(signedIn);
    if (signedIn.device) writeDeviceToken(signedIn.device);
    const user = toUser(signedIn);
    const isDifferentUser = user.uid !== this.user?.uid;
    this.user = user;
    // Let the caller of the sign-in continue before the listeners are notified.
    setTimeout(() => isDifferentUser && this.user === user && this.notify());
    return user;
  }

  private clearUser(reason?: SignOutReason): void {
    void this.sessionStore.write(undefined);
    if (!this.user) return;
    this.user = undefined;
    this.notify(reason);
  }

  private notify(reason?: SignOutReason): void {
    this.listeners.forEach(listener => listener(this.user, reason));
  }
}

const toUser = ({ uid, displayName, email }: SignedIn): SignedInUser => ({ uid, displayName, email });
