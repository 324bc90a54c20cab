import { AsyncLocalStorage } from 'node:async_hooks';
import { EventEmitter } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import type { WithId } from '#domain/cloud/values';
import type { QueryOn, RecordAt, RecordIn } from '#domain/cloud/document-types';
import { currentClient, runForClient } from '#backend/lib/current-client';
import { TimeSlice } from '#backend/lib/time-slice';
import type { Trigger } from './transaction.ts';
import type { Database } from '../database/database.ts';
import { ensureSchema } from '../database/schema.ts';
import { GroupCommitter } from './batch/group-committer.ts';
import type { TransactionContext } from './batch/transaction-context.ts';
import { LiveQueries } from './live/live-queries.ts';
import { ChangeBroadcaster } from './change-broadcaster.ts';
import { validateCollectionPath, parsePath } from './path.ts';
import { findByRefs, findRow, findRows } from './rows.ts';
import { parseFields, toDocument, type Fields } from './serialization.ts';
import { Transaction, type TransactionState } from './transaction.ts';
import type { StoreEvents } from './events.ts';

/** How far transaction timestamps may run ahead of the clock. */
const MAX_CLOCK_LEAD_MS = 100;
/** With a longer lead, the clock was ahead for a moment and has been corrected. */
const MIN_CLOCK_CORRECTION_MS = 60_000;

/** The document store with full access, for backend code. Client requests go through `GuardedStore`. */
export class DocumentStore {
  readonly events = new EventEmitter<StoreEvents>();
  readonly live: LiveQueries;
  readonly database: Database;
  private readonly broadcaster: ChangeBroadcaster;
  private readonly triggers: ReadonlyMap<string, readonly Trigger[]>;
  private readonly transactions = new AsyncLocalStorage<TransactionContext>();
  private readonly committer: GroupCommitter;
  /** All transactions share the thread, so they also pause together. A request takes several turns of the event loop. */
  private readonly slice = new TimeSlice(1);
  private lastTimestamp = 0;
  /** Background work stops once this is set, because its queries would fail. */
  isClosing = false;

  static async open(database: Database, triggers: readonly Trigger[]): Promise<DocumentStore> {
    const store = new DocumentStore(database, triggers);
    await ensureSchema(database);
    await store.broadcaster.listen(store.events);
    return store;
  }

  private constructor(database: Database, triggers: readonly Trigger[]) {
    this.database = database;
    this.triggers = Map.groupBy(triggers, ({ root }) => root);
    this.broadcaster = new ChangeBroadcaster(database);
    this.live = new LiveQueries(database);
    this.committer = new GroupCommitter(database, {
      beforeCommit: (session, paths) => this.broadcaster.publish(session, paths),
      afterCommit: ({ flushed, hasJobs }) => {
        // What follows from a write is not done for the client that happened to commit the batch.
        runForClient(undefined, () => {
          if (flushed.size) this.events.emit('committed', [...flushed.values()]);
          if (hasJobs) this.events.emit('jobs');
        });
      },
    });
    this.events.setMaxListeners(20); // Most last as long as the store, so they are no leak.
    this.events.on('committed', documents => this.live.handleWrites(documents));
    this.events.on('missed', () => this.live.refreshAll());
  }

  async read<Path extends string>(path: Path): Promise<WithId<RecordAt<Path>> | undefined> {
    this.assertOutsideTransaction();
    const row = await findRow(this.database, parsePath(path));
    return row && toDocument<RecordAt<Path>>(row);
  }

  /** Returns the fields without the document id, for documents that have their own `id` field. */
  async readFields(path: string): Promise<Fields | undefined> {
    this.assertOutsideTransaction();
    const row = await findRow(this.database, parsePath(path));
    return row && parseFields(row.data);
  }

  async list<Collection extends string>(
    collection: Collection,
    query: QueryOn<Collection> = {},
  ): Promise<WithId<RecordIn<Collection>>[]> {
    this.assertOutsideTransaction();
    validateCollectionPath(collection);
    return (await findRows(this.database, collection, query)).map(row =>
      toDocument<RecordIn<Collection>>(row),
    );
  }

  /** Loads documents from any collections with one query, in the order of `paths`. Missing ones are undefined. */
  async readAll(paths: readonly string[]): Promise<(WithId<Fields> | undefined)[]> {
    this.assertOutsideTransaction();
    const rows = new Map(
      (await findByRefs(this.database, paths.map(parsePath))).map(row => [
        `${row.collection}/${row.id}`,
        row,
      ]),
    );
    return paths.map(path => rows.get(path)).map(row => row && toDocument(row));
  }

  /** Loads these documents with one query. The returned reader serves them from memory and others from the database. */
  async prefetch(paths: readonly string[]): Promise<Pick<DocumentStore, 'read' | 'list'>> {
    const documents = await this.readAll(paths);
    return {
      read: async <Path extends string>(path: Path) =>
        paths.includes(path)
          ? structuredClone(documents[paths.indexOf(path)] as WithId<RecordAt<Path>>)
          : this.read(path),
      list: (collection, query) => this.list(collection, query),
    };
  }

  /** Runs `work` atomically. It often runs more than once, so it must have no effects except through `tx`. */
  async transaction<Result>(work: (tx: Transaction) => Promise<Result>): Promise<Result> {
    this.assertOutsideTransaction();
    // A batch runs the transactions of several clients.
    const client = currentClient();
    const { result, commitListeners } = await this.committer.run(async context => {
      const now = context.isPrefetch ? new Date() : await this.nextTimestamp();
      const state: TransactionState = {
        context,
        now,
        client,
        slice: this.slice,
        triggers: this.triggers,
        commitListeners: [],
      };
      try {
        const tx = new Transaction(state);
        const finished = this.transactions.run(context, () => work(tx).finally(() => tx.settled()));
        const result = await Promise.race([finished, context.timedOut]);
        if (state.failure) throw state.failure;
        return { result, commitListeners: state.commitListeners };
      } finally {
        context.close();
      }
    });
    for (const listener of commitListeners) listener();
    return result;
  }

  async close(): Promise<void> {
    this.isClosing = true;
    this.live.close();
    await this.committer.drained();
    await this.database.close();
  }

  /** Bypassing an open transaction would deadlock the embedded database, and miss uncommitted writes on a server. */
  assertOutsideTransaction(): void {
    if (this.transactions.getStore()?.isOpen)
      throw new Error('Inside a transaction, read and write through the transaction');
  }

  /** Strictly increasing unless the clock is corrected, so that two messages written in the same millisecond keep their order. */
  private async nextTimestamp(): Promise<Date> {
    if (this.lastTimestamp - Date.now() > MIN_CLOCK_CORRECTION_MS) this.lastTimestamp = 0;
    // Above 1,000 transactions per second, the lead would otherwise grow without limit.
    if (this.lastTimestamp - Date.now() > MAX_CLOCK_LEAD_MS) await sleep(1);
    this.lastTimestamp = Math.max(Date.now(), this.lastTimestamp + 1);
    return new Date(this.lastTimestamp);
  }
}
