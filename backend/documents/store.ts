import { AsyncLocalStorage } from 'node:async_hooks';
import { EventEmitter } from 'node:events';
import type { Query } from '#domain/cloud/query';
import { fromWire, toWire, type Listed } from '#domain/cloud/values';
import type { Trigger } from '../triggers/trigger.ts';
import type { Database } from './database/database.ts';
import { layTables } from './database/tables.ts';
import { LiveQueries } from './live/live-queries.ts';
import type { Question } from './live/live-query.ts';
import { NeighbourNews } from './neighbours.ts';
import { OpenSession } from './open-session.ts';
import { checkCollection, placeOf } from './path.ts';
import { findPlaces, findRow, findRows } from './rows.ts';
import { listed, type Fields } from './stored.ts';
import { Transaction, type Course, type Written } from './transaction.ts';

export interface StoreEvents {
  /** After a transaction was kept, in this process or a neighbour. */
  written: [documents: readonly Written[]];
  /** Neighbours may have written something that was not told. */
  missed: [];
  jobs: [];
}

/** The shop's documents as the backend itself uses them: access rules stand before it, at the doors. */
export class Store {
  readonly events = new EventEmitter<StoreEvents>();
  readonly live: LiveQueries;
  readonly database: Database;
  private readonly neighbours: NeighbourNews;
  private readonly triggers: readonly Trigger[];
  private readonly transactions = new AsyncLocalStorage<OpenSession>();
  private lastMoment = 0;

  static async open(database: Database, triggers: readonly Trigger[]): Promise<Store> {
    const store = new Store(database, triggers);
    await layTables(database);
    await store.neighbours.listen(store.events);
    return store;
  }

  private constructor(database: Database, triggers: readonly Trigger[]) {
    this.database = database;
    this.triggers = triggers;
    this.neighbours = new NeighbourNews(database);
    this.live = new LiveQueries(database);
    this.events.on('written', documents => this.live.written(documents));
    this.events.on('missed', () => this.live.missed());
  }

  async read<T>(path: string): Promise<Listed<T> | undefined> {
    this.checkOutside();
    const row = await findRow(this.database, placeOf(path));
    return row && listed<T>(row);
  }

  async list<T>(collection: string, query: Query = {}): Promise<Listed<T>[]> {
    this.checkOutside();
    checkCollection(collection);
    return (await findRows(this.database, collection, query)).map(row => listed<T>(row));
  }

  /** Documents from anywhere, in the order of their paths; undefined for those that are missing. */
  async readAll(paths: readonly string[]): Promise<(Listed<Fields> | undefined)[]> {
    this.checkOutside();
    const rows = new Map(
      (await findPlaces(this.database, paths.map(placeOf))).map(row => [`${row.collection}/${row.id}`, row]),
    );
    return paths.map(path => rows.get(path)).map(row => row && listed(row));
  }

  /** Everything in it happens or nothing. It may run again after a lost connection, so it only touches `tx`. */
  async transaction<Result>(work: (tx: Transaction) => Promise<Result>): Promise<Result> {
    this.checkOutside();
    let course!: Course;
    const result = await this.database.transaction(async session => {
      const open = new OpenSession(session);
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
        const result = await Promise.race([worked, open.givenUp]);
        if (course.failure) throw course.failure;
        if (course.written.size) await this.neighbours.tell(session, course.written.keys());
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
  watch<T>(collection: string, query: Query, news: (rows: Listed<T>[]) => void): () => void {
    this.checkOutside();
    checkCollection(collection);
    const question: Question = {
      collection,
      query: fromWire(toWire(query)) as Query,
      view: 'backend',
      show: (_, data) => data,
    };
    const watch = this.live.watch(question, () => news(watch.answer.rows.map(row => listed<T>(row))));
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
