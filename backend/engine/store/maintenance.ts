import { logger } from '#backend/lib/logger';
import type { DocumentStore } from './store.ts';

const HOUR_MS = 60 * 60_000;

/** Starts the periodic database maintenance. */
export function scheduleMaintenance(store: DocumentStore): void {
  const { database } = store;
  const run = async (...statements: string[]) => {
    for (const statement of statements) await database.query(statement);
  };
  const logFailure = (error: unknown) => logger.error('Database maintenance failed:', error);

  setInterval(() => {
    // Clients do not retry a write after this long, so its idempotency key can go.
    run(`delete from written where at < now() - interval '1 day'`).catch(logFailure);
    // A PostgreSQL server has autovacuum. Here it blocks all requests for a second or two on a large database.
    if (!database.pubSub && new Date().getHours() === 3)
      run('vacuum analyze', 'checkpoint').catch(logFailure);
  }, HOUR_MS).unref();

  if (!database.pubSub) analyzeAfterWrites(store);
}

/** Runs ANALYZE after enough writes, because the planner depends on current row counts and value statistics. */
function analyzeAfterWrites({ database, events }: DocumentStore): void {
  let writeCount = 0;
  let threshold = 500;
  const analyze = () =>
    database.transaction(async session => {
      await session.query('analyze');
      const sql = `select reltuples as rows from pg_class where relname = 'document'`;
      const [table] = await session.query<{ rows: number }>(sql);
      threshold = Math.max(500, table!.rows / 10);
    });
  events.on('committed', documents => {
    writeCount += documents.length;
    if (writeCount < threshold) return;
    writeCount = 0;
    analyze().catch(error => logger.error('Updating the database statistics failed:', error));
  });
}
