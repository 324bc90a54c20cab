import { logger } from '#backend/lib/logger';
import { DatabaseUnavailableError, type Database, type SqlSession } from '../../database/database.ts';
import { Batch } from './batch.ts';
import { TransactionContext } from './transaction-context.ts';

/** Larger batches save little, and hold the lock longer against other processes. */
const MAX_BATCH_TRANSACTIONS = 64;

interface QueuedTransaction {
  body(context: TransactionContext): Promise<unknown>;
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

interface CommitHooks {
  /** Runs inside the database transaction. */
  beforeCommit(session: SqlSession, writtenPaths: ReadonlySet<string>): Promise<void>;
  afterCommit(batch: Batch): void;
}

/**
 * Group commit: queued transactions share one lock acquisition, one read cache, one write statement and one commit.
 * They still run serially and each sees the writes before it. No result or error is returned before the commit.
 */
export class GroupCommitter {
  /** A lone transaction gains nothing from the prefetch pass. Tests lower this to 1. */
  static minPrefetchBatchSize = 2;

  private readonly database: Database;
  private readonly hooks: CommitHooks;
  private readonly queue: QueuedTransaction[] = [];
  private draining?: Promise<void>;

  constructor(database: Database, hooks: CommitHooks) {
    this.database = database;
    this.hooks = hooks;
  }

  run<Result>(body: (context: TransactionContext) => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      this.queue.push({ body, resolve, reject });
      this.draining ??= this.drain();
    });
  }

  /** Resolves when the queue is empty. */
  async drained(): Promise<void> {
    await this.draining;
  }

  private async drain(): Promise<void> {
    while (this.queue.length) await this.commitBatch();
    this.draining = undefined;
  }

  /** Without `transactions`, takes those that are queued once the lock is held. */
  private async commitBatch(transactions?: readonly QueuedTransaction[]): Promise<void> {
    const takeTransactions = () => (transactions ??= this.queue.splice(0, MAX_BATCH_TRANSACTIONS));
    let isCommitSent = false;
    try {
      const { batch, replies } = await this.database.transaction(async session => {
        const batch = new Batch(session);
        const replies = await this.execute(takeTransactions(), batch).finally(() => batch.close());
        isCommitSent = true;
        return { batch, replies };
      });
      for (const reply of replies) reply();
      this.notifyCommitted(batch);
    } catch (error) {
      // Retrying one by one isolates the transaction at fault. An unacknowledged commit may have succeeded, so it
      // is never retried. While the database is unavailable, each retry would take as long as this one.
      const isUnavailable = error instanceof DatabaseUnavailableError;
      const canRetry = transactions && transactions.length > 1 && !isCommitSent && !isUnavailable;
      for (const transaction of takeTransactions())
        if (canRetry) await this.commitBatch([transaction]);
        else transaction.reject(error);
    }
  }

  /** The callers already have their results, so an error here can only be logged. */
  private notifyCommitted(batch: Batch): void {
    try {
      this.hooks.afterCommit(batch);
    } catch (error) {
      logger.error('A listener failed after a commit:', error);
    }
  }

  /** Runs the bodies and flushes their writes. Returns the callbacks that settle each caller's promise. */
  private async execute(transactions: readonly QueuedTransaction[], batch: Batch): Promise<(() => void)[]> {
    if (transactions.length >= GroupCommitter.minPrefetchBatchSize) await prefetch(transactions, batch);

    const replies: (() => void)[] = [];
    for (const transaction of transactions) {
      const context = new TransactionContext(batch);
      try {
        const result = await transaction.body(context);
        context.applyToBatch();
        replies.push(() => transaction.resolve(result));
      } catch (error) {
        if (context.hasFlushed || transactions.length === 1) throw error;
        replies.push(() => transaction.reject(error));
      }
    }
    await Promise.all([batch.flush(), this.hooks.beforeCommit(batch.session, batch.writtenPaths)]);
    if (batch.sqlError) throw batch.sqlError;
    return replies;
  }
}

/** Prefetch pass: runs all bodies concurrently and discards the outcome, so that their reads load in bulk. */
const prefetch = (transactions: readonly QueuedTransaction[], batch: Batch) =>
  Promise.allSettled(
    transactions.map(({ body }) => body(new TransactionContext(batch, { isPrefetch: true }))),
  );
