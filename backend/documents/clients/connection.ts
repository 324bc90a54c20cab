import { isDeepStrictEqual } from 'node:util';
import type { Answer, Notice, Request } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import { toWire } from '#domain/cloud/values';
import { refusalFrom } from '../../refusal-from.ts';
import { Turns } from '../../turns.ts';
import type { AnswerOthers, Visit } from '../../visit.ts';
import type { Access } from '../access.ts';
import { guest, type Caller } from '../caller.ts';
import type { Callers } from '../callers.ts';
import { GuardedStore, type ShownDocument } from '../guarded-store.ts';
import type { Store } from '../store.ts';
import { checkKind, checkWrites } from './check-request.ts';
import { ClientWatch } from './client-watch.ts';
import type { Line } from './line.ts';

/** What all connections work with. */
export interface Shop {
  store: Store;
  access: Access;
  callers: Callers;
  /** Signing in and out, and the functions. */
  answerOthers: AnswerOthers;
}

/** These may take long, and what a client asks next does not hang on them. */
const slow: readonly Request['do'][] = ['call', 'sendCode', 'watch'];

/** Of one client. Everybody else's requests stand in one row with them. */
const mostSlowOnes = 20;

const mostWatches = 500;

/** One client: what it asks, in the order in which it asks, and what it is told of by itself. */
export class Connection implements Visit {
  readonly address: string;
  session: string | undefined;
  caller: Caller = guest;
  private readonly shop: Shop;
  private readonly line: Line;
  private readonly turns = new Turns();
  private readonly slowOnes = new Turns(mostSlowOnes);
  private readonly watches = new Map<number, ClientWatch>();
  private person: string | undefined;
  private isAnother = false;
  private isClosed = false;
  private unfollow = () => {};

  constructor(address: string, line: Line, shop: Shop) {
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
    this.unfollow = uid && !this.isClosed ? this.shop.callers.follow(uid, () => this.lookAgain()) : () => {};
    this.lookAgain();
  }

  /** Resolves when the next request may be looked at. */
  async hear(request: Request): Promise<void> {
    if (request.do === 'ping') return this.answer(request.id, 'null');
    await this.turns.take(async () => {
      // A client that does not take its answers gets no new ones.
      await this.line.caughtUp();
      const refuse = (error: unknown) => this.refuse(request, error);
      await this.recognise().then(() => {
        const answer = () => this.carryOut(request).catch(refuse);
        return slow.includes(request.do) ? this.slowOnes.begin(answer) : answer();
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

  private async carryOut(request: Exclude<Request, { do: 'ping' }>): Promise<void> {
    checkKind(request);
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
        checkWrites(request);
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
          JSON.stringify(toWire(await this.shop.answerOthers(request, this)) ?? null),
        );
    }
  }

  private async watch(
    { id, collection, query }: Extract<Request, { do: 'watch' }>,
    documents: GuardedStore,
  ): Promise<void> {
    if (this.isClosed) return;
    // The earlier one would go on out of reach, whoever is there later.
    if (this.watches.has(id)) throw new Refused('invalid', 'There is a live query with this number');
    if (this.watches.size >= mostWatches) throw new Refused('too-many', 'Too many live queries');
    const question = documents.question(collection, query);
    const watch = new ClientWatch(id, collection, query, this.shop.store.live, this.line);
    this.watches.set(id, watch);
    try {
      await watch.ask(question, () => this.answer(id, String(id)));
    } catch (error) {
      watch.stop();
      this.watches.delete(id);
      throw error;
    }
  }

  /** Somebody else may be there now, or somebody who may do other things. */
  private lookAgain(): void {
    this.isAnother = true;
    this.turns.take(() => this.recognise()).catch(error => this.giveUp(error));
  }

  private async recognise(): Promise<void> {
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
        this.showAnew();
      }
    }
  }

  private showAnew(): void {
    const documents = new GuardedStore(this.shop.store, this.shop.access, this.caller);
    for (const watch of this.watches.values()) {
      try {
        watch.ask(documents.question(watch.collection, watch.query)).catch(error => this.giveUp(error));
      } catch {
        watch.hide();
      }
    }
  }

  private answer(id: number, json: string): void {
    this.line.send(`{"id":${id},"ok":${json}}`);
  }

  private refuse({ id, do: kind }: Request, error: unknown): void {
    const { code, message } = refusalFrom(error, `Request "${kind}"`);
    this.line.send(JSON.stringify({ id, refused: code, text: message } satisfies Answer));
  }

  private tell(notice: Notice): void {
    this.line.send(JSON.stringify(notice));
  }

  /** The client comes back by itself and asks for everything anew. */
  private giveUp(error: unknown): void {
    console.error('A connection has to begin anew:', error);
    this.line.end();
  }
}

const textOf = ({ id, data }: ShownDocument) => `{"id":${JSON.stringify(id)},"data":${data}}`;
