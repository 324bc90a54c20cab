import type { ClientRequest } from '#domain/cloud/protocol';
import type { Caller } from '#backend/engine/access/caller';

/** The requests of a connection that are not about documents: signing in and out, and calling functions. */
export type RpcRequest = Extract<
  ClientRequest,
  {
    do:
      | 'resume'
      | 'sendCode'
      | 'signInWithCode'
      | 'signInWithProvider'
      | 'signOut'
      | 'forgetDevice'
      | 'identityToken'
      | 'call';
  }
>;

/** One open connection, as signing in and the functions see it. */
export interface ClientSession {
  /** The client's network address, for limits. */
  readonly address: string;
  /** The person as the stored records say, when the request began. */
  readonly caller: Caller;
  /** Whose connection it is; undefined for a guest. Set by signing in and out: live queries then show the new person's. */
  uid: string | undefined;
  /** The session that it goes on with, so that signing out ends the right one. */
  session: string | undefined;
}

/** Answers them; a connection passes them on with itself as the visit. Throws Refused. */
export type RpcHandler = (request: RpcRequest, visit: ClientSession) => Promise<unknown>;
