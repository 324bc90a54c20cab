import type { ClientRequest } from '#domain/cloud/protocol';
import type { Caller } from '#backend/engine/access/caller';

/** The requests that are not document operations: authentication and function calls. */
type RpcRequest = Extract<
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

/** The state of one open connection, as exposed to authentication and callable functions. */
export interface ClientSession {
  /** The client's IP address, for rate limiting. */
  readonly address: string;
  /**
   * Hashes of the phone numbers that have signed in on the client's device, the latest first. The device proves them with a
   * token, so that strangers at its address cannot use up its limits.
   */
  knownNumbers: readonly string[];
  /** The caller's role and permissions at the start of the request. */
  readonly caller: Caller;
  /** Aborts when the connection closes or its user changes. */
  readonly signal: AbortSignal;
  /** The signed-in user, or undefined for a guest. */
  readonly uid: string | undefined;
  /** The connection's session token, so that signing out revokes the right session. */
  readonly session: string | undefined;
  /**
   * Continues as this user, or as a guest if there are no arguments. Aborts `signal` if the user is another one, and
   * reruns the live queries with the new permissions.
   */
  switchUser(uid?: string, session?: string): void;
  /** Loads the user's permissions, then switches to the user. Returns false and changes nothing if the user is blocked. */
  resumeSession(uid: string, session: string): Promise<boolean>;
}

/** Handles an RPC request of a connection. Throws `ApiError` to reject it. */
export type RpcHandler = (request: RpcRequest, client: ClientSession) => Promise<unknown>;
