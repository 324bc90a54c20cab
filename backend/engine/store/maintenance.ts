import { logger } from '#backend/lib/logger';
import type { Database } from '../database/database.ts';
import type { DocumentStore } from './store.ts';

const HOUR_MS = 60 * 60_000;

/** In a small shop, the statistics matter little. */
const MIN_WRITES = 500;
/** A smaller share of written documents hardly changes the statistics. */
const MIN_CHANGED_SHARE = 0.1;

/** Starts the periodic database maintenance. */
export function scheduleMaintenance(store: DocumentStore): void {
  const { database } = store;
  const statistics = database.pubSub ? undefined : new Statistics(store);
  const logFailure = (error: unknown) => logger.error('Database maintenance failed:', error);

  setInterval(() => {
    // Clients do not retry a write after this long, so its idempotency key can go.
    database.query(`delete from written where at < now() - interval '1 day'`).catch(logFailure);
  }, HOUR_MS).unref();

  // A PostgreSQL server has autovacuum.
  if (statistics)
    store.events.on('night', ({ isFirstOfMonth }) => {
      // Removing old entries from all indexes of the documents takes four times as long as everything else.
      const vacuumDocuments = `vacuum (index_cleanup ${isFirstOfMonth ? 'auto' : 'off'}) document`;
      runOnTables(database, 'vacuum', `oid <> 'document'::regclass`)
        .then(() => database.query(vacuumDocuments))
        .then(() => database.query('checkpoint'))
        .then(() => statistics.updateAfter(MIN_CHANGED_SHARE))
        .catch(logFailure);
    });
}

/** Runs a command on one table after the other, so that requests wait for one table at most. */
async function runOnTables(database: Database, command: string, filter: string): Promise<void> {
  const tables = await database.query<{ name: string }>(
    `select oid::regclass::text as name from pg_class where relkind = 'r' and ${filter}`,
  );
  for (const { name } of tables) await database.query(`${command} ${name}`);
}

/**
 * Keeps the statistics of the documents' fields, on which the planner depends. PostgreSQL collects those of all fields at
 * once, from one sample of the table, which blocks all requests for up to 0.4 seconds. So it happens at night, and only
 * after many writes, or when as many documents have been written as there are.
 */
class Statistics {
  private readonly store: DocumentStore;
  private writeCount = 0;
  private documentCount = MIN_WRITES;

  constructor(store: DocumentStore) {
    this.store = store;
    store.events.on('committed', documents => {
      this.writeCount += documents.length;
      this.updateAfter(1).catch(error => {
        if (!store.isClosing) logger.error('Updating the database statistics failed:', error);
      });
    });
  }

  /** Updates them if this share of the documents has been written since the last time. */
  async updateAfter(changedShare: number): Promise<void> {
    const { writeCount } = this;
    if (writeCount < this.documentCount * changedShare) return;
    this.writeCount = 0;
    await this.countDocuments();
    if (writeCount < this.documentCount * changedShare) {
      this.writeCount += writeCount;
      return;
    }
    await runOnTables(this.store.database, 'analyze', `relnamespace = 'public'::regnamespace`);
    await this.countDocuments();
  }

  /** The database has kept the number since it last updated the statistics, which may have been before a restart. */
  private async countDocuments(): Promise<void> {
    const sql = `select reltuples as rows from pg_class where oid = 'document'::regclass`;
    const [table] = await this.store.database.query<{ rows: number }>(sql);
    this.documentCount = Math.max(MIN_WRITES, table!.rows);
  }
}
