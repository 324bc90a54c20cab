import { randomInt } from 'node:crypto';
import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire, type WithId, type Value } from '#domain/cloud/values';
import { Semaphore } from '#backend/lib/semaphore';
import { applyWrite } from './apply-write.ts';
import { createCollectionGroupQuery, createListQuery } from './batch/cacheable-query.ts';
import type { TransactionContext } from './batch/transaction-context.ts';
import type { Change } from './change.ts';
import { validateCollectionPath, parsePath } from './path.ts';
import { parseFields, toDocument, serializeFields, type Fields } from './serialization.ts';

/** What follows a write, in the same transaction: it is kept with the write, or refuses it by throwing. */
export interface Trigger {
  match(path: string): readonly string[] | undefined;
  run(change: Change<unknown>, tx: Transaction): Promise<void>;
}

/** Refuses a write by throwing, and may put stored values back into `change.after`. */
export type WriteGuard = (change: Change<Fields>, tx: Transaction) => Promise<void>;

/** What all steps of one transaction share. */
export interface TransactionState {
  readonly context: TransactionContext;
  readonly now: Date;
  readonly triggers: readonly Trigger[];
  /** Of the first write that failed. Nothing of the transaction is kept then, even if the writer overlooks it. */
  failure?: unknown;
}

/** Triggers that set off each other without end are a fault, which must not hold everybody up. */
const longestChain = 20;

/**
 * Reads and writes that happen together or not at all. Reads see the writes before them, and nothing that was read
 * changes before the end. Everybody else's writes wait meanwhile: slow work belongs into a job.
 */
export class Transaction {
  readonly now: Date;
  private readonly course: TransactionState;
  private readonly chain: number;
  /** One after the other, also when they are not waited for: their triggers may touch the same document. */
  private readonly turns = new Semaphore();

  constructor(course: TransactionState, chain = 0) {
    this.course = course;
    this.now = course.now;
    this.chain = chain;
  }

  async read<T>(path: string): Promise<WithId<T> | undefined> {
    const { id } = parsePath(path);
    const data = await this.course.context.read(path);
    return data === undefined ? undefined : toDocument<T>({ id, data });
  }

  /** Asks for many documents at once, which are then read without asking again. */
  async prefetch(paths: readonly string[]): Promise<void> {
    // An invalid path must fail here, not in the bulk load that other transactions share.
    paths.forEach(parsePath);
    await Promise.all(paths.map(path => this.course.context.read(path)));
  }

  async list<T>(collection: string, query: Query = {}): Promise<WithId<T>[]> {
    validateCollectionPath(collection);
    const rows = await this.course.context.runQuery(createListQuery(collection, query));
    return rows.map(row => toDocument<T>(row));
  }

  /** The paths of `everywhere('products/{id}/options', 'vendorId', id)`, whichever product they are of. */
  async findInCollectionGroup(collections: string, field: string, value: Value): Promise<string[]> {
    const refs = await this.course.context.runQuery(createCollectionGroupQuery(collections, field, value));
    return refs.map(({ collection, id }) => `${collection}/${id}`);
  }

  /** Replaces the document. */
  set(path: string, data: object): Promise<void> {
    return this.write({ kind: 'set', path, data });
  }

  /** Writes these fields, inner records field by field, and creates the document when it is missing. */
  merge(path: string, data: object): Promise<void> {
    return this.write({ kind: 'merge', path, data });
  }

  /** Writes these fields, named with dots ('payment.mode'), and fails when the document is missing. */
  update(path: string, fields: Record<string, unknown>): Promise<void> {
    return this.write({ kind: 'update', path, data: fields });
  }

  delete(path: string): Promise<void> {
    return this.write({ kind: 'delete', path });
  }

  async add(collection: string, data: object): Promise<string> {
    const id = newId();
    this.course.context.markMissing(`${collection}/${id}`);
    await this.set(`${collection}/${id}`, data);
    return id;
  }

  /** Runs raw SQL, for tables maintained alongside the documents. Flushes the write buffer first: avoid on hot paths. */
  async query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    const session = await this.course.context.flush();
    return session.query<Row>(sql, values);
  }

  /** 1, 2, 3, … without gaps. */
  nextCounter(counter: string): Promise<number> {
    return this.course.context.nextCounter(counter);
  }

  /** Leaves slow work, or work for later, to the job of this name. */
  async enqueue(job: string, argument: unknown, when: Date = this.now): Promise<void> {
    this.course.context.enqueue({ name: job, argument: serializeFields(argument ?? null), due: when });
  }

  /** Takes a job off the list; false when another process has taken it over. */
  completeJob({ id, attempts }: { id: number; attempts: number }): Promise<boolean> {
    return this.course.context.completeJob(String(id), attempts);
  }

  /** Records the idempotency key and returns whether it was already used. */
  isDuplicateWrite(writeId: string): Promise<boolean> {
    return this.course.context.isDuplicateWrite(writeId);
  }

  /** What the named methods do; phones' writes come with a judge. */
  write(write: Write, judge?: WriteGuard): Promise<void> {
    const written = this.turns.run(async () => {
      const change = await this.store(write, judge);
      if (change) await this.runTriggers(change);
    });
    written.catch(failure => (this.course.failure ??= failure));
    return written;
  }

  /** Resolves when all that was written is there, also what nobody waits for. */
  settled(): Promise<void> {
    return this.turns.run(async () => {});
  }

  /** For rules and triggers, which write while this one waits for them. */
  private get deeper(): Transaction {
    return new Transaction(this.course, this.chain + 1);
  }

  /** Undefined when nothing changes: then nothing follows. */
  private async store(write: Write, judge?: WriteGuard): Promise<Change<Fields> | undefined> {
    const { context, now } = this.course;
    const { path } = write;
    const ref = parsePath(path);
    // Buffered writes do no I/O, so a long transaction would otherwise starve the sockets.
    await yieldToEventLoop();
    const stored = await context.read(path);
    if (!stored && write.kind === 'update') throw new ApiError('not-found', `There is no ${path}`);

    const given = 'data' in write ? { ...write, data: fromWire(toWire(write.data)) as Fields } : write;
    const change = {
      path,
      ids: [],
      before: stored ? parseFields(stored) : undefined,
      after: applyWrite(stored ? parseFields(stored) : undefined, given, now),
    } as Change<Fields>;
    await judge?.(change, this.deeper);

    const text = change.after && serializeFields(change.after);
    if (text) change.after = parseFields(text);
    if (isDeepStrictEqual(change.before, change.after)) return undefined;

    context.write(path, { ...ref, data: text });
    return change;
  }

  private async runTriggers(change: Change<Fields>): Promise<void> {
    for (const trigger of this.course.triggers) {
      const ids = trigger.match(change.path);
      if (!ids) continue;
      if (this.chain === longestChain)
        throw new Error(`The triggers of ${change.path} set off each other without end`);
      const tx = this.deeper;
      await trigger.run({ ...change, ids }, tx);
      await tx.settled();
    }
  }
}

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

const newId = () => Array.from({ length: 20 }, () => letters[randomInt(letters.length)]).join('');
