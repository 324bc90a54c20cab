import { DestroyRef, inject, Service } from '@angular/core';
import { endpoints, MAX_MESSAGE_BYTES } from '#domain/cloud/protocol';
import type {
  ServerResponse,
  LiveUpdate,
  ServerEvent,
  ClientRequest,
  SignedIn,
} from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { repeatableFunctions } from '#domain/functions';
import { BACKEND_URL } from './backend-url.ts';
import { Connectivity } from './connectivity.ts';
import { parseResponse, stringifyRequest } from './file-urls.ts';
import { PING_ID, ReconnectingSocket } from './reconnecting-socket.ts';
import { ServerClock } from './server-clock.ts';
import { SessionStore } from './session-store.ts';
import { sizeInBytes } from './size-in-bytes.ts';
import { UnansweredError } from './unanswered-error.ts';

/** 'blocked': an administrator blocked the user. */
export type SessionEnd = 'blocked' | 'ended';

type WithoutId<R> = R extends unknown ? Omit<R, 'id'> : never;
type RequestBody = WithoutId<ClientRequest>;

interface ConnectionListener {
  liveUpdate?(update: LiveUpdate): void;
  closed?(): void;
  /** Live queries must resubscribe, because the connection is new or the user has changed. */
  resubscribe?(): void;
  /** The server ended the session. */
  signedOut?(reason: SessionEnd): void;
}

interface PendingRequest {
  readonly request: RequestBody;
  readonly text: string;
  readonly timeoutMs: number;
  onResult: (result: unknown) => void;
  onError: (error: ApiError) => void;
  /** The request was sent on the current connection. */
  sent?: boolean;
  /** The request was sent on this or an earlier connection. */
  wasSent?: boolean;
  timer?: ReturnType<typeof setTimeout>;
}

const CONNECT_TIMEOUT_MS = 10_000;
const REQUEST_TIMEOUT_MS = 30_000;

/** Requests that are not idempotent, and so are not retried after a lost response. Of the calls, some are. */
const NON_IDEMPOTENT_REQUESTS: readonly RequestBody['do'][] = [
  'resume',
  'sendCode',
  'signInWithCode',
  'signInWithProvider',
  'unwatch',
  'watch',
];

/** Requests whose responses are dropped on sign-out, because callers would use them for the previous user. */
const USER_SPECIFIC_REQUESTS: readonly RequestBody['do'][] = [
  'call',
  'identityToken',
  'list',
  'read',
  'write',
];

/**
 * Sends requests to the server in order, across reconnects. Idempotent requests without a response are resent. Every
 * request settles within its timeout, except that user-specific requests pending at sign-out never settle.
 */
@Service()
export class Connection {
  private readonly backendUrl = inject(BACKEND_URL);
  private readonly clock = inject(ServerClock);
  private readonly connectivity = inject(Connectivity);
  private readonly listeners: ConnectionListener[] = [];
  private readonly pending = new Map<number, PendingRequest>();
  private lastId = 0;
  private readonly socket: ReconnectingSocket;
  /** The session of the user who made the oldest pending request. */
  private session: string | undefined;
  private isReady = false;

  constructor() {
    const sessionLoaded = inject(SessionStore)
      .read()
      .then(signedIn => (this.session = signedIn?.session));
    this.socket = new ReconnectingSocket(this.backendUrl.replace(/^http/, 'ws') + endpoints.socket, {
      opened: () => void sessionLoaded.then(() => this.handleOpen()),
      closed: () => this.handleClose(),
      message: text =>
        this.handleMessage(parseResponse(text, this.backendUrl) as ServerResponse | ServerEvent),
    });
    inject(DestroyRef).onDestroy(() => this.socket.close());
  }

  /** Whether the socket is open and requests run as the current user. */
  get isOpen(): boolean {
    return this.isReady;
  }

  listen(listener: ConnectionListener): void {
    this.listeners.push(listener);
  }

  request<Result>(body: RequestBody, timeoutMs = REQUEST_TIMEOUT_MS): Promise<Result> {
    return new Promise((resolve, reject) =>
      this.enqueue(body, timeoutMs, result => resolve(result as Result), reject),
    );
  }

  /** Like `request`, but with callbacks that run synchronously, before the next message is handled. */
  enqueue(
    body: RequestBody,
    timeoutMs: number,
    onResult: PendingRequest['onResult'],
    onError: PendingRequest['onError'],
  ): void {
    const id = ++this.lastId;
    const text = stringifyRequest({ id, ...body }, this.backendUrl);
    if (sizeInBytes(text) > MAX_MESSAGE_BYTES) return onError(new ApiError('too-large'));
    const pending: PendingRequest = { request: body, text, timeoutMs, onResult, onError };
    this.pending.set(id, pending);
    if (this.isOpen) this.send(id, pending);
    else {
      this.startTimeout(CONNECT_TIMEOUT_MS, id, pending);
      this.socket.retrySoon();
    }
    if (body.do === 'signOut') this.dropUserResponses();
  }

  /**
   * Drops the previous user's responses as soon as sign-out is requested, so that none of their data is shown or
   * cached afterwards. Their pending writes are still sent.
   */
  private dropUserResponses(): void {
    for (const pending of this.pending.values())
      if (USER_SPECIFIC_REQUESTS.includes(pending.request.do))
        pending.onResult = pending.onError = () => undefined;
    this.resubscribe();
  }

  private send(id: number, pending: PendingRequest): void {
    pending.sent = pending.wasSent = true;
    this.startTimeout(pending.timeoutMs, id, pending);
    this.socket.send(pending.text);
  }

  private startTimeout(delayMs: number, id: number, pending: PendingRequest): void {
    clearTimeout(pending.timer);
    if (pending.timeoutMs !== Infinity) pending.timer = setTimeout(() => this.handleTimeout(id), delayMs);
  }

  private handleTimeout(id: number): void {
    const pending = this.removePending(id);
    // A network that accepts the connection but never answers is noticed only when the attempt to connect times out, which
    // can be later.
    if (!this.isReady) this.connectivity.isOffline.set(true);
    if (pending) this.giveUp(pending);
    // A late response would sign the connection in without the client knowing.
    if (pending?.sent && isSignIn(pending.request)) this.socket.connect();
  }

  private removePending(id: number): PendingRequest | undefined {
    const pending = this.pending.get(id);
    clearTimeout(pending?.timer);
    this.pending.delete(id);
    return pending;
  }

  private handleOpen(): void {
    if (this.isOpen || !this.socket.isOpen) return; // closed again in the meantime
    this.isReady = true;
    this.connectivity.isOffline.set(false);
    const inOrder = [...this.pending];
    if (this.session) this.resume(this.session);
    else this.socket.ping();
    for (const [id, pending] of inOrder) this.send(id, pending);
    this.resubscribe();
  }

  private resume(session: string): void {
    const onResult = (signedIn: unknown) => {
      if (signedIn === null) this.endSession('ended');
      this.socket.ping(); // not earlier, because any response resets the backoff
    };
    const onError = ({ code }: ApiError) => {
      if (code === 'disabled') this.endSession('blocked');
      // The server could not check the session. On this connection, the user's requests would run as a guest's.
      else if (this.isReady) this.socket.retry();
    };
    this.enqueue({ do: 'resume', session }, REQUEST_TIMEOUT_MS, onResult, onError);
  }

  private handleClose(): void {
    // A dropped connection is usually restored at once, so only a failed attempt to connect counts as offline.
    if (!this.isReady) this.connectivity.isOffline.set(true);
    this.isReady = false;
    this.listeners.forEach(listener => listener.closed?.());
    for (const [id, pending] of this.pending) {
      if (!pending.sent) continue; // its timeout keeps running across failed reconnects
      pending.sent = false;
      if (isIdempotent(pending.request)) this.startTimeout(CONNECT_TIMEOUT_MS, id, pending);
      else {
        this.removePending(id);
        this.giveUp(pending);
      }
    }
  }

  private giveUp({ wasSent, onError }: PendingRequest): void {
    onError(wasSent ? new UnansweredError() : new ApiError('unavailable'));
  }

  private handleMessage(message: ServerResponse | ServerEvent): void {
    if ('live' in message) return this.listeners.forEach(listener => listener.liveUpdate?.(message));
    if ('signedOut' in message) return this.endSession(message.signedOut);
    if (message.id === PING_ID && 'ok' in message) return this.clock.synchronize(message.ok as number);
    const pending = this.removePending(message.id);
    if (!pending) return;
    if ('error' in message) return pending.onError(new ApiError(message.error, message.message));
    if (pending.request.do === 'signOut') this.session = undefined;
    if (isSignIn(pending.request)) {
      this.session = (message.ok as SignedIn).session;
      this.resubscribe();
    }
    pending.onResult(message.ok);
  }

  /** Continues as a guest, because the session has ended on the server or in another browser tab. */
  endSession(reason: SessionEnd): void {
    this.session = undefined;
    this.resubscribe();
    this.listeners.forEach(listener => listener.signedOut?.(reason));
  }

  private resubscribe(): void {
    this.listeners.forEach(listener => listener.resubscribe?.());
  }
}

const isSignIn = (body: RequestBody) => body.do === 'signInWithCode' || body.do === 'signInWithProvider';

const isIdempotent = (body: RequestBody) =>
  body.do === 'call' ? repeatableFunctions.includes(body.name) : !NON_IDEMPOTENT_REQUESTS.includes(body.do);
