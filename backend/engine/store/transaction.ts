import { randomInt } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { Write } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire, type WithId, type Value } from '#domain/cloud/values';
import { Semaphore } from '#backend/lib/semaphore';
import { applyWrite } from './apply-write.ts';
import type { Change } from './change.ts';
import type { SqlSession } from '../database/database.ts';
import type { CommittedWrite } from './events.ts';
import { validateCollectionPath, parsePath, type DocumentRef } from './path.ts';
import { findInCollectionGroup, findByRefs, findRow, findRows } from './rows.ts';
import { parseFields, toDocument, serializeFields, type Fields, type StoredRow } from './serialization.ts';

/** What follows a write, in the same transaction: it is kept with the write, or refuses it by throwing. */
export interface Trigger {
  match(path: string): readonly string[] | undefined;
  run(change: Change<unknown>, tx: Transaction): Promise<void>;
}

/** Refuses a write by throwing, and may put stored values back into `change.after`. */
export type WriteGuard = (change: Change<Fields>, tx: Transaction) => Promise<void>;

/** What all steps of one transaction share. */
export interface TransactionState {
  readonly session: SqlSession;
  readonly now: Date;
  readonly triggers: readonly Trigger[];
  /** By path: a document that was written twice is told once. */
  readonly written: Map<string, CommittedWrite>;
  /** By path, as they are now. Nobody else changes them before the end; undefined: there is none. */
  readonly known: Map<string, StoredRow | undefined>;
  hasJobs: boolean;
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
    const row = await this.find(parsePath(path));
    return row && toDocument<T>(row);
  }

  /** Asks for many documents at once, which are then read without asking again. */
  async prefetch(paths: readonly string[]): Promise<void> {
    const { session, known } = this.course;
    const places = paths.filter(path => !known.has(path)).map(parsePath);
    const rows = await findByRefs(session, places);
    for (const { collection, id } of places)
      known.set(
        `${collection}/${id}`,
        rows.find(row => row.collection === collection && row.id === id),
      );
  }

  async list<T>(collection: string, query: Query = {}): Promise<WithId<T>[]> {
    validateCollectionPath(collection);
    return (await findRows(this.course.session, collection, query)).map(row => toDocument<T>(row));
  }

  /** The paths of `everywhere('products/{id}/options', 'vendorId', id)`, whichever product they are of. */
  async findInCollectionGroup(collections: string, field: string, value: Value): Promise<string[]> {
    const places = await findInCollectionGroup(this.course.session, collections, field, value);
    return places.map(({ collection, id }) => `${collection}/${id}`);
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
    await this.set(`${collection}/${id}`, data);
    return id;
  }

  /** For tables beside the documents: whoever keeps one writes it in step with them. */
  query<Row = Record<string, unknown>>(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    return this.course.session.query<Row>(sql, values);
  }

  /** 1, 2, 3, … without gaps. */
  async nextCounter(counter: string): Promise<number> {
    const [row] = await this.course.session.query<{ value: number }>(
      `insert into counter values ($1, 1)
       on conflict (name) do update set value = counter.value + 1 returning value`,
      [counter],
    );
    return row!.value;
  }

  /** Leaves slow work, or work for later, to the job of this name. */
  async enqueue(job: string, argument: unknown, when: Date = this.now): Promise<void> {
    await this.course.session.query('insert into job (name, argument, due) values ($1, $2::jsonb, $3)', [
      job,
      serializeFields(argument ?? null),
      when,
    ]);
    this.course.hasJobs = true;
  }

  /** Takes a job off the list; false when another process has taken it over. */
  async completeJob({ id, attempts }: { id: number; attempts: number }): Promise<boolean> {
    const sql = 'delete from job where id = $1 and attempts = $2 returning id';
    return (await this.course.session.query(sql, [id, attempts])).length === 1;
  }

  /** Has something with this id been written before? From now on it has. */
  async isDuplicateWrite(writeId: string): Promise<boolean> {
    const sql = 'insert into written (id) values ($1) on conflict do nothing returning id';
    return (await this.course.session.query(sql, [writeId])).length === 0;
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
    const { session, now, written, known } = this.course;
    const { path } = write;
    const place = parsePath(path);
    const row = await this.find(place);
    if (!row && write.kind === 'update') throw new ApiError('not-found', `There is no ${path}`);

    const given = 'data' in write ? { ...write, data: fromWire(toWire(write.data)) as Fields } : write;
    const change = {
      path,
      ids: [],
      before: row && parseFields(row.data),
      after: applyWrite(row && parseFields(row.data), given, now),
    } as Change<Fields>;
    await judge?.(change, this.deeper);

    const text = change.after && serializeFields(change.after);
    if (text) change.after = parseFields(text);
    if (isDeepStrictEqual(change.before, change.after)) return undefined;

    const { data, version } = await storeText(session, place, text);
    written.set(path, { ...place, data, version });
    known.set(path, data === undefined ? undefined : { id: place.id, data, version });
    return change;
  }

  private async find(place: DocumentRef): Promise<StoredRow | undefined> {
    const { session, known } = this.course;
    const path = `${place.collection}/${place.id}`;
    if (!known.has(path)) known.set(path, await findRow(session, place));
    return known.get(path);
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

async function storeText(
  session: SqlSession,
  { collection, id }: DocumentRef,
  text?: string,
): Promise<Omit<CommittedWrite, keyof DocumentRef>> {
  // The database puts fields into an order of its own: given back, equal documents have equal texts.
  const [row] = text
    ? await session.query<StoredRow>(
        `insert into document values ($1, $2, $3::jsonb, nextval('version'))
           on conflict (collection, id) do update set data = excluded.data, version = excluded.version
         returning data, version`,
        [collection, id, text],
      )
    : await session.query<{ data: undefined; version: number }>(
        `delete from document where collection = $1 and id = $2 returning nextval('version') as version`,
        [collection, id],
      );
  return { data: row!.data, version: row!.version };
}

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

const newId = () => Array.from({ length: 20 }, () => letters[randomInt(letters.length)]).join('');
