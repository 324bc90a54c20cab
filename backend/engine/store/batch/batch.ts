import type { SqlSession } from '../../database/database.ts';
import type { CommittedWrite } from '../events.ts';
import { parsePath, type DocumentRef } from '../path.ts';
import { findByIdsInCollectionGroup, findByRefs } from '../rows.ts';
import { BatchLoader } from './batch-loader.ts';
import type { CacheableQuery, QuerySource } from './cacheable-query.ts';
import { WriteBuffer, type BufferedWrite } from './write-buffer.ts';

interface CachedResult {
  rows: Promise<unknown[]>;
  /** The result is known to be valid for this many entries of the write log. */
  logPosition: number;
}

/**
 * Transactions that work from the cache send no statements. Must stay below `idle_in_transaction_session_timeout`,
 * after which a PostgreSQL server closes the connection of the whole batch.
 */
const HEARTBEAT_INTERVAL_MS = 5000;

const toPath = ({ collection, id }: DocumentRef) => `${collection}/${id}`;

/**
 * The read cache and write buffer shared by the transactions of one commit. A batch exists only while it holds the
 * global write lock, so no other process can make its cache stale.
 */
export class Batch implements QuerySource {
  readonly session: SqlSession;
  /** JSON text by path; undefined for a missing document. */
  readonly documents = new BatchLoader(paths => this.loadDocuments(paths));
  readonly counters = new BatchLoader(names => this.loadCounters(names));
  /** Whether an idempotency key has been used. */
  readonly writeIds = new BatchLoader(ids => this.loadWriteIds(ids));
  /** Attempt count by job id; undefined for a completed job. */
  readonly jobAttempts = new BatchLoader(ids => this.loadJobAttempts(ids));
  /** The last flushed write to each path. */
  readonly flushed = new Map<string, CommittedWrite>();
  hasJobs = false;
  /** The first SQL error, even if its caller caught it: PostgreSQL turns a later commit into a silent rollback. */
  sqlError?: Error;
  private isOpen = true;
  private buffer = new WriteBuffer();
  /** Every document write of the batch, in order. Cached query results are validated against it. */
  private readonly writeLog: BufferedWrite[] = [];
  private flushedLogPosition = 0;
  private readonly queryCache = new Map<string, CachedResult>();
  private readonly groupLoaders = new Map<string, BatchLoader<DocumentRef[]>>();
  private readonly heartbeat: NodeJS.Timeout;

  constructor(session: SqlSession) {
    this.session = {
      query: async <Row>(sql: string, values?: readonly unknown[]) => {
        if (!this.isOpen) throw new Error('The transaction has ended: an operation in it was not awaited');
        return session.query<Row>(sql, values).catch((error: Error) => {
          throw (this.sqlError ??= error);
        });
      },
    };
    // A failure is recorded in `sqlError`.
    this.heartbeat = setInterval(
      () => void this.session.query('select 1').catch(() => {}),
      HEARTBEAT_INTERVAL_MS,
    );
  }

  get writtenPaths(): Set<string> {
    return new Set(this.writeLog.map(toPath));
  }

  /** Makes a transaction's writes visible to the transactions after it, and buffers them for the next flush. */
  apply(writes: WriteBuffer): void {
    for (const [path, write] of writes.documents) {
      this.documents.set(path, write.data);
      this.writeLog.push(write);
    }
    for (const [name, value] of writes.counters) this.counters.set(name, value);
    for (const id of writes.writeIds) this.writeIds.set(id, true);
    for (const id of writes.completedJobIds) this.jobAttempts.set(id, undefined);
    this.hasJobs ||= writes.jobs.length > 0;
    this.buffer.append(writes);
  }

  /** Returns the cached result. If a write of this batch may have changed it, flushes and queries again. */
  async runQuery<Row>(query: CacheableQuery<Row>): Promise<Row[]> {
    for (;;) {
      const cached = this.queryCache.get(query.cacheKey) ?? {
        rows: query.execute(this),
        logPosition: this.flushedLogPosition,
      };
      this.queryCache.set(query.cacheKey, cached);
      const rows = (await cached.rows) as Row[];
      if (!this.writeLog.slice(cached.logPosition).some(write => query.isInvalidatedBy(write, rows))) {
        cached.logPosition = this.writeLog.length;
        return rows;
      }
      this.queryCache.delete(query.cacheKey);
      await this.flush();
    }
  }

  findByIdInGroup(collections: string, id: string): Promise<DocumentRef[]> {
    const loader =
      this.groupLoaders.get(collections) ?? new BatchLoader(ids => this.loadRefs(collections, ids));
    this.groupLoaders.set(collections, loader);
    // `runQuery` caches the result and knows when it is stale.
    return loader.loadUncached(id);
  }

  async flush(): Promise<void> {
    const { buffer } = this;
    this.buffer = new WriteBuffer();
    this.flushedLogPosition = this.writeLog.length;
    for (const write of await buffer.flush(this.session)) this.flushed.set(toPath(write), write);
  }

  close(): void {
    this.isOpen = false;
    clearInterval(this.heartbeat);
  }

  private async loadDocuments(paths: readonly string[]) {
    const rows = await findByRefs(this.session, paths.map(parsePath));
    const dataByPath = new Map(rows.map(row => [toPath(row), row.data]));
    return (path: string) => dataByPath.get(path);
  }

  private async loadRefs(collections: string, ids: readonly string[]) {
    const refs = await findByIdsInCollectionGroup(this.session, collections, ids);
    return (id: string) => refs.filter(ref => ref.id === id);
  }

  private async loadCounters(names: readonly string[]) {
    const sql = 'select name, value from counter where name = any($1::text[])';
    const rows = await this.session.query<{ name: string; value: number }>(sql, [names]);
    return (name: string) => rows.find(row => row.name === name)?.value ?? 0;
  }

  private async loadWriteIds(ids: readonly string[]) {
    const sql = 'select id from written where id = any($1::text[])';
    const rows = await this.session.query<{ id: string }>(sql, [ids]);
    return (id: string) => rows.some(row => row.id === id);
  }

  /** Workers claim jobs without the global lock, so these rows are locked until the commit. */
  private async loadJobAttempts(ids: readonly string[]) {
    const sql = 'select id::text, attempts from job where id = any($1::bigint[]) for update';
    const rows = await this.session.query<{ id: string; attempts: number }>(sql, [ids]);
    return (id: string) => rows.find(row => row.id === id)?.attempts;
  }
}
