import type { Query } from './query.ts';

/*
 * What the app and the backend say to each other over their one WebSocket, as JSON texts. Documents are in the
 * form of toWire.
 *
 * A request is answered once, with its number; requests of one client are carried out in the order sent.
 */

export type ClientRequest =
  /** Answered at once, ahead of requests still at work: a phone cannot see that its connection has died. */
  | { id: number; do: 'ping' }
  /**
   * Goes on with a session from an earlier connection. Answered with SignedIn, or null when it has ended; refused as
   * 'disabled' while the person is blocked.
   */
  | { id: number; do: 'resume'; session: string }
  /** Answered with { verificationId }; the code itself goes to the phone. */
  | { id: number; do: 'sendCode'; phoneNo: string }
  | { id: number; do: 'signInWithCode'; verificationId: string; code: string }
  | { id: number; do: 'signInWithProvider'; provider: Provider; credential: string }
  | { id: number; do: 'signOut' }
  /** Nobody's messages reach the phone with this push token any more: whoever used it has left. */
  | { id: number; do: 'forgetDevice'; deviceToken: string }
  /** Proves over plain HTTPS who is asking; good for an hour. */
  | { id: number; do: 'identityToken' }
  | { id: number; do: 'read'; path: string }
  | { id: number; do: 'list'; collection: string; query: Query }
  /** Answered with the number of the live query; its news come as LiveNews, the first at once, also when empty. */
  | { id: number; do: 'watch'; collection: string; query: Query }
  | { id: number; do: 'unwatch'; live: number }
  /** All or nothing. A repeated `writeId` is answered like the first time and changes nothing more. */
  | { id: number; do: 'write'; writeId: string; writes: readonly Write[] }
  | { id: number; do: 'call'; name: string; argument: unknown };

export type Provider = 'google' | 'facebook' | 'apple';

/** Live queries go on after a sign-in or sign-out, and show what the new person may see. */
export interface SignedIn {
  uid: string;
  displayName: string;
  email: string;
  /** Kept on the phone to resume with; it ends at sign-out and when the account is blocked. */
  session: string;
}

export type Write =
  /** Replaces the document. */
  | { kind: 'set'; path: string; data: unknown }
  /** Writes these fields, inner records field by field, and creates the document when it is missing. */
  | { kind: 'merge'; path: string; data: unknown }
  /** Writes these fields, named with dots, and fails when the document is missing. */
  | { kind: 'update'; path: string; data: Record<string, unknown> }
  | { kind: 'delete'; path: string };

export type ServerResponse = { id: number; ok: unknown } | { id: number; refused: ErrorCode; text: string };

/** Documents in `docs` are new or changed; `ids` is there when the list itself changed; `whole`: forget the old ones. */
export interface LiveUpdate {
  live: number;
  ids?: readonly string[];
  docs: Record<string, unknown>;
  whole?: true;
}

/** Said by the backend without being asked. */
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

/** A document as it is read: `undefined` data does not travel, a missing document is answered with null. */
export interface StoredDocument {
  id: string;
  data: Record<string, unknown>;
}

/** A file arrives as the data URL in the body of POST /files/{path}, with the identity token as bearer. */
export interface StoredFile {
  /** The address that everybody who was given it can load the file from. */
  url: string;
}

/** Where the backend answers, below its own address: the WebSocket, files, and the app's one plain request. */
export const endpoints = {
  socket: '/cloud',
  files: '/files/',
  /** Tiles of the map that stands in for a map maker's: /map-tiles/15/23325/15471.svg. */
  map: '/map-tiles/',
  searchKey: '/search-getSearchKey/',
  /** The account chooser that stands in for Google, Facebook and Apple: /sign-in/google. It posts a ProviderAnswer. */
  providerStandIn: '/sign-in/',
} as const;

/**
 * What a provider's sign-in on the phone brings back. The stand-in's page sends it to the window that opened it, or
 * that holds it in a frame, as the message { providerAnswer: ProviderAnswer }.
 */
export type ProviderResult =
  | { credential: string; givenName: string; familyName: string; email: string }
  /** Closed by the person, or refused by the provider with its reason. */
  | { refused: 'cancelled' | 'failed' };

/** Texts of refusals that the app tells apart; they come with the codes 'too-many' and 'disabled'. */
export const deviceBlocked =
  'We have blocked all requests from this device due to unusual activity. Try again later.';
export const accountDisabled = 'The user account has been disabled by an administrator.';

export const MAX_DOCUMENT_BYTES = 4 * 1024 * 1024;

/** In bytes. A larger one ends the connection, so a sender checks before it sends. */
export const MAX_MESSAGE_BYTES = 8 * 1024 * 1024;
