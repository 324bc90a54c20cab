import { AsyncLocalStorage } from 'node:async_hooks';
import { EventEmitter } from 'node:events';
import type { Query } from '#domain/cloud/query';
import { fromWire, toWire, type WithId } from '#domain/cloud/values';
import type { Trigger } from './transaction.ts';
import type { Database } from '../database/database.ts';
import { ensureSchema } from '../database/schema.ts';
import { LiveQueries } from './live/live-queries.ts';
import type { AuthorizedQuery } from './live/live-query.ts';
import { ChangeBroadcaster } from './change-broadcaster.ts';
import { TransactionSession } from './transaction-session.ts';
import { validateCollectionPath, parsePath } from './path.ts';
import { findByRefs, findRow, findRows } from './rows.ts';
import { toDocument, type Fields } from './serialization.ts';
import { Transaction, type TransactionState } from './transaction.ts';
import type { StoreEvents } from './events.ts';

/** The shop's documents as the backend itself uses them: access rules stand before it, at the doors. */
export class DocumentStore {
  readonly events = new EventEmitter<StoreEvents>();
  readonly live: LiveQueries;
  readonly database: Database;
  private readonly neighbours: ChangeBroadcaster;
  private readonly triggers: readonly Trigger[];
  private readonly transactions = new AsyncLocalStorage<TransactionSession>();
  private lastMoment = 0;

  static async open(database: Database, triggers: readonly Trigger[]): Promise<DocumentStore> {
    const store = new DocumentStore(database, triggers);
    await ensureSchema(database);
    await store.neighbours.listen(store.events);
    return store;
  }

  private constructor(database: Database, triggers: readonly Trigger[]) {
    this.database = database;
    this.triggers = triggers;
    this.neighbours = new ChangeBroadcaster(database);
    this.live = new LiveQueries(database);
    this.events.on('written', documents => this.live.written(documents));
    this.events.on('missed', () => this.live.missed());
  }

  async read<T>(path: string): Promise<WithId<T> | undefined> {
    this.checkOutside();
    const row = await findRow(this.database, parsePath(path));
    return row && toDocument<T>(row);
  }

  async list<T>(collection: string, query: Query = {}): Promise<WithId<T>[]> {
    this.checkOutside();
    validateCollectionPath(collection);
    return (await findRows(this.database, collection, query)).map(row => toDocument<T>(row));
  }

  /** Documents from anywhere, in the order of their paths; undefined for those that are missing. */
  async readAll(paths: readonly string[]): Promise<(WithId<Fields> | undefined)[]> {
    this.checkOutside();
    const rows = new Map(
      (await findByRefs(this.database, paths.map(parsePath))).map(row => [
        `${row.collection}/${row.id}`,
        row,
      ]),
    );
    return paths.map(path => rows.get(path)).map(row => row && toDocument(row));
  }

  /** Everything in it happens or nothing. It may run again after a lost connection, so it only touches `tx`. */
  async transaction<Result>(work: (tx: Transaction) => Promise<Result>): Promise<Result> {
    this.checkOutside();
    let course!: TransactionState;
    const result = await this.database.transaction(async session => {
      const open = new TransactionSession(session);
      course = {
        session: open,
        now: this.nextMoment(),
        triggers: this.triggers,
        written: new Map(),
        known: new Map(),
        hasJobs: false,
      };
      try {
        const tx = new Transaction(course);
        const worked = this.transactions.run(open, () => work(tx).finally(() => tx.settled()));
        const result = await Promise.race([worked, open.timedOut]);
        if (course.failure) throw course.failure;
        if (course.written.size) await this.neighbours.publish(session, course.written.keys());
        return result;
      } finally {
        open.end();
      }
    });
    if (course.written.size) this.events.emit('written', [...course.written.values()]);
    if (course.hasJobs) this.events.emit('jobs');
    return result;
  }

  /** The list now and after every change; returns how to stop. */
  watch<T>(collection: string, query: Query, news: (rows: WithId<T>[]) => void): () => void {
    this.checkOutside();
    validateCollectionPath(collection);
    const question: AuthorizedQuery = {
      collection,
      query: fromWire(toWire(query)) as Query,
      view: 'backend',
      show: (_, data) => data,
    };
    const watch = this.live.watch(question, () => news(watch.answer.rows.map(row => toDocument<T>(row))));
    watch.opened.catch(error => console.error(`${collection} cannot be watched:`, error));
    return watch.stop;
  }

  async close(): Promise<void> {
    this.live.close();
    await this.database.close();
  }

  /** The embedded database would wait for itself for ever, and a server answer with what the transaction has not seen. */
  private checkOutside(): void {
    if (this.transactions.getStore()?.isOpen)
      throw new Error('Inside a transaction, read and write through the transaction');
  }

  /** Never the same twice, so that two messages written at once keep their order. */
  private nextMoment(): Date {
    this.lastMoment = Math.max(Date.now(), this.lastMoment + 1);
    return new Date(this.lastMoment);
  }
}
