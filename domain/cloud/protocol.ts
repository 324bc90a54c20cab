import type { Query } from './query.ts';

/*
 * The JSON messages that client and server exchange over their WebSocket. Documents are serialized with toWire.
 *
 * Each request gets one response with the same id. A client's requests run in the order they were sent.
 */

export type ClientRequest =
  /**
   * Heartbeat, answered ahead of pending requests with the server's time in epoch milliseconds. A client cannot otherwise
   * detect a dead connection or a wrong clock.
   */
  | { id: number; do: 'ping' }
  /**
   * Resumes a session from an earlier connection. Returns SignedIn, or null if the session has ended. Rejected with
   * 'disabled' while the user is blocked.
   */
  | { id: number; do: 'resume'; session: string }
  /** Sends a one-time code by SMS. Returns { verificationId }. */
  | { id: number; do: 'sendCode'; phoneNo: string }
  | { id: number; do: 'signInWithCode'; verificationId: string; code: string }
  | { id: number; do: 'signInWithProvider'; provider: Provider; credential: string }
  | { id: number; do: 'signOut' }
  /** Unregisters a push token after its user has signed out, so the device gets no more notifications. */
  | { id: number; do: 'forgetDevice'; deviceToken: string }
  /** Returns a bearer token for HTTP requests, valid for one hour. */
  | { id: number; do: 'identityToken' }
  | { id: number; do: 'read'; path: string }
  | { id: number; do: 'list'; collection: string; query: Query }
  /** Returns the live query's id. Results arrive as LiveUpdate events; the first is immediate, even if empty. */
  | { id: number; do: 'watch'; collection: string; query: Query }
  | { id: number; do: 'unwatch'; live: number }
  /** An atomic batch. `writeId` is an idempotency key: a repeat gets the same response and writes nothing. */
  | { id: number; do: 'write'; writeId: string; writes: readonly Write[] }
  | { id: number; do: 'call'; name: string; argument: unknown };

export type Provider = 'google' | 'facebook' | 'apple';

/** The result of a sign-in. Live queries continue across sign-in and sign-out, with the new user's access. */
export interface SignedIn {
  uid: string;
  displayName: string;
  email: string;
  /** The session token, stored by the client for 'resume'. Revoked at sign-out and when the account is blocked. */
  session: string;
  /**
   * A token, returned by `signInWithCode`. The client sends it as the WebSocket subprotocol, so that its device has limits of its
   * own instead of sharing those of its network address, also after a sign-out.
   */
  device?: string;
}

export type Write =
  /** Replaces the document. */
  | { kind: 'set'; path: string; data: unknown }
  /** Deep-merges the fields into the document, creating it if it is missing. */
  | { kind: 'merge'; path: string; data: unknown }
  /** Sets the fields, given as dotted paths. Fails if the document is missing. */
  | { kind: 'update'; path: string; data: Record<string, unknown> }
  | { kind: 'delete'; path: string };

export type ServerResponse = { id: number; ok: unknown } | { id: number; error: ErrorCode; message: string };

/** `docs` has the new and changed documents. `ids` is set when the list changed. `whole`: discard cached documents. */
export interface LiveUpdate {
  live: number;
  ids?: readonly string[];
  docs: Record<string, unknown>;
  whole?: true;
}

/** A message that the server pushes without a request. */
export type ServerEvent = LiveUpdate | { signedOut: 'blocked' | 'ended' };

export type ErrorCode =
  | 'denied'
  | 'not-found'
  | 'conflict'
  | 'invalid'
  | 'too-large'
  | 'too-many'
  | 'signed-out'
  | 'disabled'
  | 'unavailable'
  | 'internal';

/** The result of a read. Undefined fields are omitted; a missing document is returned as null. */
export interface StoredDocument {
  id: string;
  data: Record<string, unknown>;
}

/** The response to POST /files/{path}, whose body is a data URL and whose bearer token is the identity token. */
export interface StoredFile {
  /** The download URL. It needs no authentication. */
  url: string;
}

/** The build of the app that the phone apps should run. */
export interface AppRelease {
  id: string;
  /** The apps with another version number may lack plugins that it needs. */
  version: string;
  /** The server that it connects to. */
  backendUrl: string;
}

/** Identifies the user of a product search. */
export interface SearchKey {
  key: string;
}

/** The server's endpoints, relative to its base URL. */
export const endpoints = {
  socket: '/cloud',
  files: '/files/',
  /** Tiles of the built-in map, used when no map provider is configured: /map-tiles/15/23325/15471.svg. */
  map: '/map-tiles/',
  /** The checkout page of a payment attempt, /pay/{id}, and the card frame, /pay/card. */
  pay: '/pay/',
  /** Issues a `SearchKey` as JSON. */
  searchKey: '/search-getSearchKey/',
  /** A `FirstVisit` as JSON. */
  firstVisit: '/first-visit',
  /** Takes the position of a delivery agent as JSON. */
  agentPosition: '/agent-position',
  /** An `AppRelease` as JSON. Its files follow at /app-release/{id}?href={path}. */
  appRelease: '/app-release',
  /** The fake account chooser for Google, Facebook and Apple: /sign-in/google. It posts a ProviderResult. */
  fakeProvider: '/sign-in/',
} as const;

/**
 * The result of a social sign-in on the client. The fake account chooser posts it to its opener or parent window
 * as { providerResult: ProviderResult }.
 */
export type ProviderResult =
  | { credential: string; givenName: string; familyName: string; email: string }
  /** Cancelled by the user, or rejected by the provider. */
  | { error: 'cancelled' | 'failed' };

/** The close code if a network address has too many connections. The client reconnects later, or for its next request. */
export const TRY_AGAIN_LATER = 1013;

/** Error messages that the client matches on. They come with the codes 'too-many', 'invalid' and 'disabled'. */
export const DEVICE_BLOCKED_MESSAGE =
  'We have blocked all requests from this device due to unusual activity. Try again later.';
/** Starts the message of an `invalid` error if a function's argument does not match its schema. */
export const INVALID_ARGUMENT = 'Invalid argument';
export const ACCOUNT_DISABLED_MESSAGE = 'The user account has been disabled by an administrator.';

export const MAX_DOCUMENT_BYTES = 4 * 1024 * 1024;

/** A larger message closes the connection, so senders check the size first. */
export const MAX_MESSAGE_BYTES = 8 * 1024 * 1024;
