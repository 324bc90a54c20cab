import { randomInt } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { Write } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire, type WithId, type Value } from '#domain/cloud/values';
import type { PathOf, QueryOn, RecordAt, RecordIn, Stored, Update } from '#domain/cloud/document-types';
import type { Client } from '#backend/lib/current-client';
import { Semaphore } from '#backend/lib/semaphore';
import type { TimeSlice } from '#backend/lib/time-slice';
import { applyWrite } from './apply-write.ts';
import { createCollectionGroupQuery, createListQuery } from './batch/cacheable-query.ts';
import type { TransactionContext } from './batch/transaction-context.ts';
import type { Change } from './change.ts';
import type { Jobs } from './job.ts';
import { validateCollectionPath, parsePath } from './path.ts';
import { parseFields, toDocument, serializeFields, type Fields } from './serialization.ts';

/** Runs after a write, in the same transaction. Its writes commit with that write; throwing rejects both. */
export interface Trigger {
  /** The first name in the paths that it matches. */
  readonly root: string;
  match(path: string): readonly string[] | undefined;
  run(change: Change<unknown>, tx: Transaction): Promise<void>;
}

/**
 * Authorizes a write and throws to reject it. May restore stored values in `change.after`. An update or delete of a
 * missing document has neither `before` nor `after`.
 */
export type WriteGuard = (change: Change<Fields>, tx: Transaction) => Promise<void>;

/** State shared by a transaction and the nested ones given to its rules and triggers. */
export interface TransactionState {
  readonly context: TransactionContext;
  readonly slice: TimeSlice;
  readonly now: Date;
  readonly client: Client | undefined;
  /** By `root`, because a write would take longer with each trigger of other documents. */
  readonly triggers: ReadonlyMap<string, readonly Trigger[]>;
  /** The error of the first failed write. It rolls back the transaction even if the caller catches it. */
  failure?: Error;
  actor?: string;
  readonly commitListeners: (() => void)[];
}

/** Stops endless trigger recursion, which would block all other writes. */
const MAX_TRIGGER_DEPTH = 20;

/**
 * Atomic reads and writes. Reads see the transaction's earlier writes, and data that was read cannot change before the
 * commit. All other writes wait meanwhile, so slow work belongs in a job.
 */
export class Transaction {
  readonly now: Date;
  private readonly state: TransactionState;
  private readonly depth: number;
  /** Serializes writes, including unawaited ones, because their triggers may touch the same document. */
  private readonly writeQueue = new Semaphore();

  constructor(state: TransactionState, depth = 0) {
    this.state = state;
    this.now = state.now;
    this.depth = depth;
  }

  /** The client for whose request the transaction runs, or undefined for the server's own work. */
  get client(): Client | undefined {
    return this.state.client;
  }

  /** Who made the write, for the log. For a client's write it is the user id. */
  get actor(): string | undefined {
    return this.state.actor ?? this.client?.account;
  }

  set actor(actor: string | undefined) {
    this.state.actor = actor;
  }

  /** Calls the listener once, after the commit. It is lost in a crash, so work that must happen belongs in a job. */
  afterCommit(listener: () => void): void {
    this.state.commitListeners.push(listener);
  }

  async read<Path extends string>(path: Path): Promise<WithId<RecordAt<Path>> | undefined> {
    const { id } = parsePath(path);
    const data = await this.state.context.read(path);
    return data === undefined ? undefined : toDocument<RecordAt<Path>>({ id, data });
  }

  /** Loads these documents with one query, so that later reads come from the cache. */
  async prefetch(paths: readonly string[]): Promise<void> {
    // An invalid path must fail here, not in the bulk load that other transactions share.
    paths.forEach(parsePath);
    await Promise.all(paths.map(path => this.state.context.read(path)));
  }

  async list<Collection extends string>(
    collection: Collection,
    query: QueryOn<Collection> = {},
  ): Promise<WithId<RecordIn<Collection>>[]> {
    validateCollectionPath(collection);
    const rows = await this.state.context.runQuery(createListQuery(collection, query));
    for (const { id, data } of rows) this.state.context.cache(`${collection}/${id}`, data);
    return rows.map(row => toDocument<RecordIn<Collection>>(row));
  }

  /** Returns the matching paths across all parents: `findInCollectionGroup('products/{id}/options', 'vendorId', id)`. */
  async findInCollectionGroup<Collections extends string>(
    collections: Collections,
    field: string,
    value: Value,
  ): Promise<PathOf<`${Collections}/{id}`>[]> {
    const refs = await this.state.context.runQuery(createCollectionGroupQuery(collections, field, value));
    return refs.map(({ collection, id }) => `${collection}/${id}` as PathOf<`${Collections}/{id}`>);
  }

  /** Replaces the document. */
  set<Path extends string>(path: Path, data: Stored<Path>): Promise<void> {
    return this.write({ kind: 'set', path, data });
  }

  /** Deep-merges the fields into the document, creating it if it is missing. */
  merge<Path extends string>(path: Path, data: Stored<Path>): Promise<void> {
    return this.write({ kind: 'merge', path, data });
  }

  /** Sets fields by dotted path ('payment.mode'). Throws if the document is missing. */
  update<Path extends string>(path: Path, fields: Update<Path>): Promise<void> {
    return this.write({ kind: 'update', path, data: fields as Fields });
  }

  delete(path: string): Promise<void> {
    return this.write({ kind: 'delete', path });
  }

  async add<Collection extends string>(
    collection: Collection,
    data: Stored<`${Collection}/${string}`>,
  ): Promise<string> {
    const id = newId();
    this.state.context.cache(`${collection}/${id}`);
    await this.set(`${collection}/${id}`, data);
    return id;
  }

  /**
   * Runs raw SQL, for tables maintained alongside the documents. Flushes the write buffer first: avoid on hot paths.
   * Never write the store's own tables with it, because caches, triggers and live queries would miss the change.
   */
  query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    return this.state.context.runRawQuery<Row>(sql, values);
  }

  /** Returns the next value of a gapless counter that starts at 1. */
  nextCounter(counter: string): Promise<number> {
    return this.state.context.nextCounter(counter);
  }

  /** Enqueues a background job that runs after the commit, no earlier than `when`. */
  async enqueue<Name extends keyof Jobs>(
    job: Name,
    argument: Jobs[Name],
    when: Date = this.now,
  ): Promise<void> {
    // Workers compare with the database's clock. `now` can be ahead of it, which would leave the job to the next poll.
    // Copied, because a date that was read from a document serializes to the wire format, which SQL cannot parse.
    const due = when > this.now ? new Date(when) : undefined;
    this.state.context.enqueue({ name: job, argument: serializeFields(argument ?? null), due });
  }

  /** Removes a job from the queue. Returns false if another worker has claimed or completed it. */
  completeJob({ id, attempts }: { id: number; attempts: number }): Promise<boolean> {
    return this.state.context.completeJob(String(id), attempts);
  }

  /** Records the idempotency key and returns whether it was already used. */
  isDuplicateWrite(writeId: string): Promise<boolean> {
    return this.state.context.isDuplicateWrite(writeId);
  }

  /** Applies a write and runs its triggers. Client writes pass a guard that enforces the access rules. */
  write(write: Write, guard?: WriteGuard): Promise<void> {
    const written = this.writeQueue.run(async () => {
      const change = await this.bufferWrite(write, guard);
      if (change) await this.runTriggers(change);
    });
    written.catch((error: Error) => (this.state.failure ??= error));
    return written;
  }

  /** Resolves when all pending writes have finished, including unawaited ones. */
  settled(): Promise<void> {
    return this.writeQueue.run(async () => {});
  }

  /** A transaction with its own write queue, for rules and triggers, which write while this one waits for them. */
  private get nested(): Transaction {
    return new Transaction(this.state, this.depth + 1);
  }

  /** Buffers the write and returns the change, or undefined if nothing changed, in which case no triggers run. */
  private async bufferWrite(write: Write, guard?: WriteGuard): Promise<Change<Fields> | undefined> {
    const { context, now } = this.state;
    const { path } = write;
    const ref = parsePath(path);
    // Buffered writes do no I/O, so a long transaction would otherwise starve the sockets.
    if (this.state.slice.isOver) await this.state.slice.pause();
    const stored = await context.read(path);
    const isMissing = !stored && write.kind === 'update';

    const normalized = 'data' in write ? { ...write, data: fromWire(toWire(write.data)) as Fields } : write;
    const change = {
      path,
      ids: [],
      before: stored ? parseFields(stored) : undefined,
      after: applyWrite(stored ? parseFields(stored) : undefined, normalized, now),
    } as Change<Fields>;
    if (isMissing) change.after = undefined;
    await guard?.(change, this.nested);
    if (isMissing) throw new ApiError('not-found', `There is no ${path}`);

    const text = change.after && serializeFields(change.after);
    if (text) change.after = parseFields(text);
    if (isDeepStrictEqual(change.before, change.after)) return undefined;

    context.write(path, { ...ref, data: text });
    return change;
  }

  private async runTriggers(change: Change<Fields>): Promise<void> {
    for (const trigger of this.state.triggers.get(change.path.split('/', 1)[0]!) ?? []) {
      const ids = trigger.match(change.path);
      if (!ids) continue;
      if (this.depth === MAX_TRIGGER_DEPTH)
        throw new Error(`The triggers of ${change.path} exceeded the maximum depth`);
      const tx = this.nested;
      await trigger.run({ ...change, ids }, tx);
      await tx.settled();
    }
  }
}

const ID_ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

/** A random id of 20 letters and digits. */
export const newId = (): string =>
  Array.from({ length: 20 }, () => ID_ALPHABET[randomInt(ID_ALPHABET.length)]).join('');
