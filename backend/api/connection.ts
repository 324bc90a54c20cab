import { setImmediate as yieldToEventLoop, setTimeout as sleep } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { logRepeatableEvent, logger } from '#backend/lib/logger';
import type { ServerResponse, ServerEvent, ClientRequest } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { Query } from '#domain/cloud/query';
import { toWire } from '#domain/cloud/values';
import { toApiError } from '#backend/lib/to-api-error';
import { runForClient, type Client } from '#backend/lib/current-client';
import { toHousehold } from '#backend/http/client-ip';
import { FairQueue, threadClock } from '#backend/lib/fair-queue';
import { requestTurn } from '#backend/lib/request-turns';
import { Semaphore } from '#backend/lib/semaphore';
import type { RpcHandler, ClientSession } from '#backend/services/auth/client-session';
import type { AccessControl } from '#backend/engine/access/access-control';
import { guest, isStaff, type Caller } from '#backend/engine/access/caller';
import type { CallerResolver } from '#backend/services/auth/caller-resolver';
import type { Sessions } from '#backend/services/auth/sessions';
import type { TokenSigner } from '#backend/services/auth/tokens';
import { GuardedStore, type ProjectedDocument } from '#backend/engine/access/guarded-store';
import type { DocumentStore } from '#backend/engine/store/store';
import { MAX_QUERY_ROWS } from '#backend/engine/store/query-sql';
import { parseEnvelope, parseRequest, type RequestEnvelope } from './parse-request.ts';
import { countWrites } from './write-budget.ts';
import { ClientSubscription } from './client-subscription.ts';
import type { ClientSocket } from './client-socket.ts';

/** Dependencies shared by all connections. */
export interface ConnectionDeps {
  store: DocumentStore;
  access: AccessControl;
  callers: CallerResolver;
  sessions: Pick<Sessions, 'onEnd'>;
  tokens: Pick<TokenSigner, 'verify'>;
  /** Handles authentication requests and function calls. */
  handleRpc: RpcHandler;
}

/** These requests can take long and later ones do not depend on them, so they run concurrently. */
const SLOW_REQUEST_TYPES: readonly string[] = ['call', 'sendCode', 'watch'] satisfies ClientRequest['do'][];

/**
 * Keeps one user, or the guests of one address, from filling the queues that all clients share, such as that of the
 * global write lock.
 */
const runningRequests = new FairQueue({ perAccount: 20 });

/** A message of several megabytes takes a tenth of a second to parse, during which nothing else runs. */
const largeMessages = new FairQueue({ concurrency: 1, perAccount: 1, restFactor: 4, clock: threadClock });
const MIN_LARGE_MESSAGE_BYTES = 64 * 1024;

const MAX_DESCRIBED_BYTES = 1000;
const MAX_HEARTBEAT_BYTES = 100;
/** More frequent ones wait for their turn, like any request. */
const MIN_HEARTBEAT_INTERVAL_MS = 100;

/** A guest's request keeps its place for this long, which limits an address to 800 requests a second. */
const GUEST_REQUEST_INTERVAL_MS = 25;

const MAX_SUBSCRIPTIONS = 100;

/** In all live queries of a connection together. One write can make the server load all of them again. */
const MAX_WATCHED_DOCUMENTS = MAX_QUERY_ROWS + 1000;

/** One client's connection: handles its requests in the order received and pushes server events to it. */
export class Connection implements ClientSession {
  readonly address: string;
  knownNumbers: readonly string[];
  caller: Caller = guest;
  uid: string | undefined;
  /** Replaced when the user or the user's role changes. */
  private client: Client;
  session: string | undefined;
  /**
   * The requests that wait for their turn. Nothing else refers to them until then, so that they can be dropped. A packet can
   * contain thousands, which take the least memory in an array.
   */
  readonly waiting: Buffer[] = [];
  /** What they take, with the one in progress. */
  pendingBytes = 0;
  private readonly deps: ConnectionDeps;
  private readonly socket: ClientSocket;
  private readonly requestQueue = new Semaphore();
  private lastHeartbeatAt = -Infinity;
  private readonly subscriptions = new Map<number, ClientSubscription>();
  private hasSessionEnded = false;
  private isCallerStale = false;
  /** Live updates that wait until a change of the user or the user's permissions has been applied. */
  private updatesAwaitingCaller?: (() => void)[];
  private isClosed = false;
  private hasDiscardedRequests = false;
  private userLifetime = new AbortController();
  private stopWatchingCaller = () => {};
  private stopWatchingSession = () => {};

  constructor(address: string, deviceToken: string, socket: ClientSocket, deps: ConnectionDeps) {
    this.address = address;
    this.knownNumbers = deps.tokens.verify<string[]>('device', deviceToken) ?? [];
    this.client = this.describeClient();
    this.socket = socket;
    this.deps = deps;
  }

  /** What the server holds for this client: its waiting requests, and the responses that it has not read. */
  get bufferedBytes(): number {
    return this.pendingBytes + this.socket.bufferedBytes;
  }

  /** Users close the app without waiting for a response, but a guest has nothing to save. */
  get isAbandoned(): boolean {
    return this.isClosed && (!this.uid || this.hasDiscardedRequests);
  }

  /** Whose limits apply: the user's, or for a guest those of the device's last phone number, or else of the network address. */
  get account(): string {
    return this.client.account;
  }

  get liveQueryBytes(): number {
    let bytes = 0;
    for (const subscription of this.subscriptions.values()) bytes += subscription.bytes;
    return bytes;
  }

  get excessLiveQueryBytes(): number {
    return this.deps.store.live.excessBytes(this.client);
  }

  get signal(): AbortSignal {
    return this.userLifetime.signal;
  }

  switchUser(uid?: string, session?: string): void {
    this.watchSession(session);
    if (uid !== this.uid && !this.isClosed) {
      this.userLifetime.abort();
      this.userLifetime = new AbortController();
    }
    this.uid = uid;
    this.stopWatchingCaller();
    this.stopWatchingCaller =
      uid && !this.isClosed ? this.deps.callers.onChange(uid, () => this.invalidateCaller()) : () => {};
    this.invalidateCaller();
  }

  async resumeSession(uid: string, session: string): Promise<boolean> {
    const { callers } = this.deps;
    let hasChanged = false;
    const stopWatching = callers.onChange(uid, () => (hasChanged = true));
    try {
      const caller = await callers.read(uid);
      if (!caller) return false;
      this.switchUser(uid, session);
      // `switchUser` schedules a reload, which is needed only if the permissions changed during the read.
      this.isCallerStale = hasChanged;
      if (!hasChanged) {
        this.setCaller(caller);
        this.endCallerRefresh();
      }
      return true;
    } finally {
      stopWatching();
    }
  }

  /** Returns false if the message is another request, or must wait for its turn. */
  answerHeartbeat(message: Buffer): boolean {
    const now = performance.now();
    if (message.length >= MAX_HEARTBEAT_BYTES || now - this.lastHeartbeatAt <= MIN_HEARTBEAT_INTERVAL_MS)
      return false;
    const request = parseEnvelope(message.toString());
    if (request?.do !== 'ping') return false;
    this.lastHeartbeatAt = now;
    this.sendResult(request.id, String(Date.now()));
    return true;
  }

  /** Resolves when the request has finished or, for a slow request, has started. */
  async handleNextMessage(): Promise<void> {
    // Thousands can be left, for which the other guests of the address would wait.
    if (this.isAbandoned) return this.discardRequests();
    await this.requestQueue.run(async () => {
      // Backpressure: wait until the client has read the earlier responses.
      await this.socket.drained();
      await new Promise<void>((resolve, reject) => {
        const handle = async () => {
          const message = this.waiting.shift();
          if (!message || this.isAbandoned) return resolve();
          await requestTurn(this.client);
          await this.handleInTurn(message, resolve).finally(resolve);
          if (!this.uid) await sleep(GUEST_REQUEST_INTERVAL_MS);
        };
        runningRequests.run(describeWork(this.waiting[0]), handle, this.client).catch(reject);
      });
    });
  }

  /** Calls `onStart` if later requests need not wait for this one. Even parsing waits, because it takes time too. */
  private async handleInTurn(message: Buffer, onStart: () => void): Promise<void> {
    if (this.isAbandoned) return;
    const request = await this.parse(message);
    if (!request) return this.socket.close(1007, 'Malformed request');
    if (request.do === 'ping') return this.sendResult(request.id, String(Date.now()));
    try {
      // After the wait, so that the request runs with the caller's current permissions.
      await this.refreshCaller();
      const finished = runForClient(this.client, () => this.dispatch(request));
      if (SLOW_REQUEST_TYPES.includes(request.do)) onStart();
      await finished;
    } catch (error) {
      this.sendError(request, error);
    }
  }

  private async parse(message: Buffer): Promise<RequestEnvelope | undefined> {
    if (message.length < MIN_LARGE_MESSAGE_BYTES) return parseEnvelope(message.toString());
    return largeMessages.run(
      '',
      async () => {
        await yieldToEventLoop();
        return parseEnvelope(message.toString());
      },
      this.client,
    );
  }

  /** Stops the subscriptions. A user's queued requests still run, since users close the app without waiting for a response. */
  close(): void {
    this.isClosed = true;
    this.userLifetime.abort();
    this.stopWatchingCaller();
    this.stopWatchingSession();
    for (const subscription of this.subscriptions.values()) subscription.stop();
    this.subscriptions.clear();
  }

  /** Drops what a user has left behind. Connecting again and again, one could otherwise fill the memory. */
  discardRequests(): void {
    this.hasDiscardedRequests = true;
    this.waiting.length = 0;
    this.pendingBytes = 0;
  }

  private async dispatch(envelope: RequestEnvelope): Promise<void> {
    const request = parseRequest(envelope);
    const documents = new GuardedStore(this.deps.store, this.deps.access, this.caller);
    switch (request.do) {
      case 'read': {
        const document = await documents.read(request.path);
        return this.sendResult(request.id, document ? serializeDocument(document) : 'null');
      }
      case 'list': {
        const found = await documents.list(request.collection, request.query);
        return this.sendResult(request.id, `[${found.map(serializeDocument).join()}]`);
      }
      case 'write':
        if (!countWrites(this.caller, request.writes))
          throw new ApiError('too-many', 'Too much data written');
        await documents.write(request.writeId, request.writes);
        return this.sendResult(request.id, 'null');
      case 'watch':
        return this.subscribe(request, documents);
      case 'unwatch':
        this.subscriptions.get(request.live)?.stop();
        this.subscriptions.delete(request.live);
        return this.sendResult(request.id, 'null');
      default:
        return this.sendResult(
          request.id,
          JSON.stringify(toWire(await this.deps.handleRpc(request, this)) ?? null),
        );
    }
  }

  private async subscribe(
    request: Extract<ClientRequest, { do: 'watch' }>,
    documents: GuardedStore,
  ): Promise<void> {
    if (this.isClosed) return;
    const { id, collection, query } = request;
    // Replacing the subscription would leak the old one, which would keep its permissions after a user change.
    if (this.subscriptions.has(id)) throw new ApiError('invalid', 'A live query with this id already exists');
    if (this.subscriptions.size >= MAX_SUBSCRIPTIONS) throw new ApiError('too-many', 'Too many live queries');
    const authorizedQuery = documents.authorizeQuery(collection, query);
    let isOpen = false;
    const beforeUpdate = () => {
      if (isOpen) return this.enforceDocumentLimit();
      if (this.watchesTooManyDocuments) throw new ApiError('too-many', 'Too many watched documents');
      isOpen = true;
      this.sendResult(id, String(id));
    };
    const subscription = new ClientSubscription(request, this.deps.store.live, this.socket, {
      beforeUpdate,
      findBlocker: () => this.findUpdateBlocker(),
    });
    this.subscriptions.set(id, subscription);
    try {
      await subscription.subscribe(authorizedQuery);
    } catch (error) {
      subscription.stop();
      this.subscriptions.delete(id);
      throw error;
    }
  }

  private get watchesTooManyDocuments(): boolean {
    let count = 0;
    for (const subscription of this.subscriptions.values()) count += subscription.documentCount;
    return count > MAX_WATCHED_DOCUMENTS;
  }

  /** Results can grow after they were admitted. The client reconnects, and the excess queries are then rejected. */
  private enforceDocumentLimit(): void {
    if (this.watchesTooManyDocuments) this.terminate();
  }

  /** Signing out on another connection of the same session signs this one out too. */
  private watchSession(session: string | undefined): void {
    this.session = session;
    this.hasSessionEnded = false;
    this.stopWatchingSession();
    const onEnd = () => {
      this.hasSessionEnded = true;
      this.invalidateCaller();
    };
    this.stopWatchingSession =
      session && !this.isClosed ? this.deps.sessions.onEnd(session, onEnd) : () => {};
  }

  /** Schedules a reload of the caller after the user or the user's permissions changed. */
  private invalidateCaller(): void {
    this.isCallerStale = true;
    this.updatesAwaitingCaller ??= [];
    this.requestQueue.run(() => this.refreshCaller()).catch(error => this.abort(error));
  }

  private endCallerRefresh(): void {
    const waiting = this.updatesAwaitingCaller ?? [];
    this.updatesAwaitingCaller = undefined;
    for (const resolve of waiting) resolve();
  }

  private findUpdateBlocker(): Promise<void> | undefined {
    const waiting = this.updatesAwaitingCaller;
    // Checked first: a client that stops reading delays the refresh, and must not get another update before it.
    if (waiting) return new Promise(resolve => waiting.push(resolve));
    return this.socket.isBackpressured ? this.socket.drained() : undefined;
  }

  private async refreshCaller(): Promise<void> {
    while (this.isCallerStale) {
      this.isCallerStale = false;
      const caller = await this.deps.callers.read(this.uid).catch(error => {
        this.isCallerStale = true;
        throw error;
      });
      if (!caller || this.hasSessionEnded) {
        this.switchUser();
        this.sendEvent({ signedOut: caller ? 'ended' : 'blocked' });
      } else this.setCaller(caller);
    }
    this.endCallerRefresh();
  }

  private setCaller(caller: Caller): void {
    if (isDeepStrictEqual(caller, this.caller)) return;
    this.caller = caller;
    this.client = this.describeClient();
    runForClient(this.client, () => this.resubscribeAll());
  }

  private describeClient(): Client {
    const { caller, knownNumbers, address } = this;
    return {
      account: caller.uid || knownNumbers[0] || toHousehold(address),
      isStaff: isStaff(caller),
      isAbandoned: () => this.isAbandoned,
    };
  }

  private resubscribeAll(): void {
    const documents = new GuardedStore(this.deps.store, this.deps.access, this.caller);
    for (const subscription of this.subscriptions.values()) {
      try {
        subscription
          .subscribe(documents.authorizeQuery(subscription.collection, subscription.query))
          .catch(error => this.abort(error));
      } catch {
        subscription.suspend();
      }
    }
  }

  private sendResult(id: number, json: string): void {
    this.socket.send(`{"id":${id},"ok":${json}}`);
  }

  private sendError({ id, do: kind }: RequestEnvelope, error: unknown): void {
    const { code, message } = toApiError(error, `Request "${kind}"`);
    if (code === 'too-many')
      logRepeatableEvent('limit exceeded', {
        request: kind,
        limit: message,
        ip: this.address,
        uid: this.uid,
      });
    this.socket.send(JSON.stringify({ id, error: code, message } satisfies ServerResponse));
  }

  private sendEvent(event: ServerEvent): void {
    this.socket.send(JSON.stringify(event));
  }

  terminate(): void {
    this.socket.terminate();
  }

  /** Drops the connection after an unexpected error. The client reconnects and subscribes again. */
  abort(error: unknown): void {
    logger.error('Closing a connection after an unexpected error:', error);
    this.socket.terminate();
  }
}

/**
 * Returns the kind of a request, by which the queue estimates how long it takes: its type and the limit of a list. For a large
 * message, it is the size, because parsing takes time.
 */
function describeWork(message: Buffer | undefined): string {
  const size = message?.length ?? 0;
  const request = size < MAX_DESCRIBED_BYTES ? parseEnvelope(String(message)) : undefined;
  if (!request?.do) return String(Math.ceil(Math.log2(size)));
  return JSON.stringify([request.do, (request['query'] as Query | undefined)?.limit]);
}

const serializeDocument = ({ id, data }: ProjectedDocument) => `{"id":${JSON.stringify(id)},"data":${data}}`;
