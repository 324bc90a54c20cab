import { isDeepStrictEqual } from 'node:util';
import type { ServerResponse, ServerEvent, ClientRequest } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { toWire } from '#domain/cloud/values';
import { toApiError } from '#backend/lib/to-api-error';
import { Semaphore } from '#backend/lib/semaphore';
import type { RpcHandler, ClientSession } from '#backend/services/auth/client-session';
import type { AccessControl } from '#backend/engine/access/access-control';
import { guest, type Caller } from '#backend/engine/access/caller';
import type { CallerResolver } from '#backend/services/auth/caller-resolver';
import { GuardedStore, type ProjectedDocument } from '#backend/engine/access/guarded-store';
import type { DocumentStore } from '#backend/engine/store/store';
import { validateRequestType, validateWrites } from './parse-request.ts';
import { ClientSubscription } from './client-subscription.ts';
import type { ClientSocket } from './client-socket.ts';

/** What all connections work with. */
export interface ConnectionDeps {
  store: DocumentStore;
  access: AccessControl;
  callers: CallerResolver;
  /** Signing in and out, and the functions. */
  handleRpc: RpcHandler;
}

/** These may take long, and what a client asks next does not hang on them. */
const slow: readonly ClientRequest['do'][] = ['call', 'sendCode', 'watch'];

/** Of one client. Everybody else's requests stand in one row with them. */
const mostSlowOnes = 20;

const mostWatches = 500;

/** One client: what it asks, in the order in which it asks, and what it is told of by itself. */
export class Connection implements ClientSession {
  readonly address: string;
  session: string | undefined;
  caller: Caller = guest;
  private readonly shop: ConnectionDeps;
  private readonly line: ClientSocket;
  private readonly turns = new Semaphore();
  private readonly slowOnes = new Semaphore(mostSlowOnes);
  private readonly watches = new Map<number, ClientSubscription>();
  private person: string | undefined;
  private isAnother = false;
  private isClosed = false;
  private unfollow = () => {};

  constructor(address: string, line: ClientSocket, shop: ConnectionDeps) {
    this.address = address;
    this.line = line;
    this.shop = shop;
  }

  get uid(): string | undefined {
    return this.person;
  }

  set uid(uid: string | undefined) {
    this.person = uid;
    this.unfollow();
    this.unfollow =
      uid && !this.isClosed ? this.shop.callers.onChange(uid, () => this.invalidateCaller()) : () => {};
    this.invalidateCaller();
  }

  /** Resolves when the next request may be looked at. */
  async handleRequest(request: ClientRequest): Promise<void> {
    if (request.do === 'ping') return this.answer(request.id, 'null');
    await this.turns.run(async () => {
      // A client that does not take its answers gets no new ones.
      await this.line.drained();
      const refuse = (error: unknown) => this.refuse(request, error);
      await this.refreshCaller().then(() => {
        const answer = () => this.dispatch(request).catch(refuse);
        return slow.includes(request.do) ? this.slowOnes.start(answer) : answer();
      }, refuse);
    });
  }

  /** What it asked for before is still carried out: nobody waits for the answer to his last tap. */
  close(): void {
    this.isClosed = true;
    this.unfollow();
    for (const watch of this.watches.values()) watch.stop();
    this.watches.clear();
  }

  private async dispatch(request: Exclude<ClientRequest, { do: 'ping' }>): Promise<void> {
    validateRequestType(request);
    const documents = new GuardedStore(this.shop.store, this.shop.access, this.caller);
    switch (request.do) {
      case 'read': {
        const document = await documents.read(request.path);
        return this.answer(request.id, document ? textOf(document) : 'null');
      }
      case 'list': {
        const found = await documents.list(request.collection, request.query);
        return this.answer(request.id, `[${found.map(textOf).join()}]`);
      }
      case 'write':
        validateWrites(request);
        await documents.write(request.writeId, request.writes);
        return this.answer(request.id, 'null');
      case 'watch':
        return this.watch(request, documents);
      case 'unwatch':
        this.watches.get(request.live)?.stop();
        this.watches.delete(request.live);
        return this.answer(request.id, 'null');
      default:
        return this.answer(
          request.id,
          JSON.stringify(toWire(await this.shop.handleRpc(request, this)) ?? null),
        );
    }
  }

  private async watch(
    { id, collection, query }: Extract<ClientRequest, { do: 'watch' }>,
    documents: GuardedStore,
  ): Promise<void> {
    if (this.isClosed) return;
    // The earlier one would go on out of reach, whoever is there later.
    if (this.watches.has(id)) throw new ApiError('invalid', 'There is a live query with this number');
    if (this.watches.size >= mostWatches) throw new ApiError('too-many', 'Too many live queries');
    const question = documents.question(collection, query);
    const watch = new ClientSubscription(id, collection, query, this.shop.store.live, this.line);
    this.watches.set(id, watch);
    try {
      await watch.subscribe(question, () => this.answer(id, String(id)));
    } catch (error) {
      watch.stop();
      this.watches.delete(id);
      throw error;
    }
  }

  /** Somebody else may be there now, or somebody who may do other things. */
  private invalidateCaller(): void {
    this.isAnother = true;
    this.turns.run(() => this.refreshCaller()).catch(error => this.giveUp(error));
  }

  private async refreshCaller(): Promise<void> {
    while (this.isAnother) {
      this.isAnother = false;
      const caller = await this.shop.callers.read(this.person).catch(error => {
        this.isAnother = true;
        throw error;
      });
      if (!caller) {
        this.session = undefined;
        this.uid = undefined;
        this.tell({ signedOut: 'blocked' });
      } else if (!isDeepStrictEqual(caller, this.caller)) {
        this.caller = caller;
        this.resubscribeAll();
      }
    }
  }

  private resubscribeAll(): void {
    const documents = new GuardedStore(this.shop.store, this.shop.access, this.caller);
    for (const watch of this.watches.values()) {
      try {
        watch.subscribe(documents.question(watch.collection, watch.query)).catch(error => this.giveUp(error));
      } catch {
        watch.hide();
      }
    }
  }

  private answer(id: number, json: string): void {
    this.line.send(`{"id":${id},"ok":${json}}`);
  }

  private refuse({ id, do: kind }: ClientRequest, error: unknown): void {
    const { code, message } = toApiError(error, `Request "${kind}"`);
    this.line.send(JSON.stringify({ id, refused: code, text: message } satisfies ServerResponse));
  }

  private tell(notice: ServerEvent): void {
    this.line.send(JSON.stringify(notice));
  }

  /** The client comes back by itself and asks for everything anew. */
  private giveUp(error: unknown): void {
    console.error('A connection has to begin anew:', error);
    this.line.end();
  }
}

const textOf = ({ id, data }: ProjectedDocument) => `{"id":${JSON.stringify(id)},"data":${data}}`;
