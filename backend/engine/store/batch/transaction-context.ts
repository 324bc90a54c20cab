import type { Batch } from './batch.ts';
import type { CacheableQuery } from './cacheable-query.ts';
import { WriteBuffer, type BufferedJob, type BufferedWrite } from './write-buffer.ts';

/** A transaction blocks all other writes, so one that stays idle (waiting for an external service, say) is aborted. */
const IDLE_TIMEOUT_MS = 10_000;
const PREFETCH_IDLE_TIMEOUT_MS = 1000;

/** Ends a prefetch run that cannot continue without writing to the database. */
const prefetchStopped = new Error('The prefetch pass cannot write to the database');

/** One run of a transaction body. Reads through the batch's cache and keeps writes private until `applyToBatch`. */
export class TransactionContext {
  /** Whether this run only warms the read cache. Its writes and result are discarded. */
  readonly isPrefetch: boolean;
  /** Rejects when the body has been idle for too long. */
  readonly timedOut: Promise<never>;
  isOpen = true;
  /** Whether some writes have reached the database. Undoing them then means rolling back the whole batch. */
  hasFlushed = false;
  private readonly batch: Batch;
  private buffer = new WriteBuffer();
  /**
   * The counter values, idempotency keys and job ids that this run has used. Unlike `buffer` it survives a flush, which
   * can happen while a method is awaiting the stored value.
   */
  private readonly used = {
    counters: new Map<string, number>(),
    writeIds: new Set<string>(),
    jobIds: new Set<string>(),
  };
  private idleTimer!: NodeJS.Timeout;

  constructor(batch: Batch, { isPrefetch = false } = {}) {
    this.batch = batch;
    this.isPrefetch = isPrefetch;
    this.timedOut = new Promise((_, reject) => {
      const error = new Error('The transaction was idle for too long: move slow work into a job');
      this.idleTimer = setTimeout(
        () => reject(error),
        isPrefetch ? PREFETCH_IDLE_TIMEOUT_MS : IDLE_TIMEOUT_MS,
      );
    });
  }

  /** Returns the document's JSON text, or undefined if it is missing. */
  async read(path: string): Promise<string | undefined> {
    const buffered = this.useBuffer().documents.get(path);
    return buffered ? buffered.data : this.batch.documents.get(path);
  }

  write(path: string, write: BufferedWrite): void {
    this.useBuffer().documents.set(path, write);
  }

  /** Caches a document that a list has returned, or without `data` one that cannot exist yet, so that `read` needs no query. */
  cache(path: string, data?: string): void {
    this.batch.documents.add(path, data);
  }

  /** Flushes first if the transaction's own writes may change the result. */
  async runQuery<Row>(query: CacheableQuery<Row>): Promise<Row[]> {
    const ownWrites = [...this.useBuffer().documents.values()];
    const rows = await this.batch.runQuery(query);
    if (!ownWrites.some(write => query.isInvalidatedBy(write, rows))) return rows;
    await this.flush();
    return this.batch.runQuery(query);
  }

  async nextCounter(name: string): Promise<number> {
    const stored = await this.batch.counters.get(name);
    const { counters } = this.useBuffer();
    const value = Math.max(this.used.counters.get(name) ?? 0, stored) + 1;
    this.used.counters.set(name, value);
    counters.set(name, value);
    return value;
  }

  async isDuplicateWrite(writeId: string): Promise<boolean> {
    const isStored = await this.batch.writeIds.get(writeId);
    const { writeIds } = this.useBuffer();
    if (isStored || this.used.writeIds.has(writeId)) return true;
    this.used.writeIds.add(writeId);
    writeIds.add(writeId);
    return false;
  }

  enqueue(job: BufferedJob): void {
    this.useBuffer().jobs.push(job);
  }

  async completeJob(id: string, attempts: number): Promise<boolean> {
    const storedAttempts = await this.batch.jobAttempts.get(id);
    const { completedJobIds } = this.useBuffer();
    if (storedAttempts !== attempts || this.used.jobIds.has(id)) return false;
    this.used.jobIds.add(id);
    completedJobIds.add(id);
    return true;
  }

  async runRawQuery<Row>(sql: string, values?: readonly unknown[]): Promise<Row[]> {
    await this.flush();
    return this.batch.session.query<Row>(sql, values);
  }

  /** Sends all writes so far to the database. */
  private async flush(): Promise<void> {
    const buffer = this.useBuffer();
    if (this.isPrefetch) throw prefetchStopped;
    this.hasFlushed = true;
    this.buffer = new WriteBuffer();
    this.batch.apply(buffer);
    await this.batch.flush();
  }

  applyToBatch(): void {
    this.batch.apply(this.buffer);
  }

  close(): void {
    this.isOpen = false;
    clearTimeout(this.idleTimer);
  }

  /** Returns the write buffer and restarts the idle timer. Throws once the transaction has ended. */
  private useBuffer(): WriteBuffer {
    if (!this.isOpen) throw new Error('The transaction has ended: an operation in it was not awaited');
    this.idleTimer.refresh();
    return this.buffer;
  }
}
