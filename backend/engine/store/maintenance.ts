import { logger } from '#backend/lib/logger';
import type { Database } from '../database/database.ts';
import type { DocumentStore } from './store.ts';

const HOUR_MS = 60 * 60_000;

/** Starts the periodic database maintenance. */
export function scheduleMaintenance(store: DocumentStore): void {
  const { database } = store;
  const logFailure = (error: unknown) => logger.error('Database maintenance failed:', error);

  setInterval(() => {
    // Clients do not retry a write after this long, so its idempotency key can go.
    database.query(`delete from written where at < now() - interval '1 day'`).catch(logFailure);
    // A PostgreSQL server has autovacuum.
    if (!database.pubSub && new Date().getHours() === 3)
      runOnTables(database, 'vacuum analyze', 'true')
        .then(() => database.query('checkpoint'))
        .catch(logFailure);
  }, HOUR_MS).unref();

  if (!database.pubSub) analyzeAfterWrites(store);
}

/** Runs a command on one table after the other, so that requests wait for one table at most. */
async function runOnTables(database: Database, command: string, filter: string): Promise<void> {
  const tables = await database.query<{ name: string }>(
    `select oid::regclass::text as name from pg_class where relkind = 'r' and ${filter}`,
  );
  for (const { name } of tables) await database.query(`${command} ${name}`);
}

/**
 * Runs ANALYZE whenever as many documents have been written as there are, because the planner depends on the statistics
 * of the values. Each run blocks all requests, for up to 0.3 seconds.
 */
function analyzeAfterWrites(store: DocumentStore): void {
  const { database, events } = store;
  let writeCount = 0;
  let threshold = 500;
  const analyze = async () => {
    await runOnTables(database, 'analyze', `relnamespace = 'public'::regnamespace`);
    const sql = `select reltuples as rows from pg_class where oid = 'document'::regclass`;
    const [table] = await database.query<{ rows: number }>(sql);
    threshold = Math.max(500, table!.rows);
  };
  events.on('committed', documents => {
    writeCount += documents.length;
    if (writeCount < threshold) return;
    writeCount = 0;
    analyze().catch(error => {
      if (!store.isClosing) logger.error('Updating the database statistics failed:', error);
    });
  });
}
