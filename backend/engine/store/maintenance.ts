import type { DocumentStore } from './store.ts';

const hour = 60 * 60_000;

/** What is to be done from time to time. */
export function scheduleMaintenance(store: DocumentStore): void {
  const { database } = store;
  const run = async (...statements: string[]) => {
    for (const statement of statements) await database.query(statement);
  };
  const failed = (error: unknown) => console.error('The upkeep of the database failed:', error);

  setInterval(() => {
    // A phone that has not had its answer for so long does not ask again.
    run(`delete from written where at < now() - interval '1 day'`).catch(failed);
    // A server does this by itself. It takes a second or two in a large shop, in which everybody waits.
    if (!database.pubSub && new Date().getHours() === 3) run('vacuum analyze', 'checkpoint').catch(failed);
  }, hour).unref();

  if (!database.pubSub) countWrites(store);
}

/** Queries find their way by how many rows there are, and of which values: the planner must be told when that changes. */
function countWrites({ database, events }: DocumentStore): void {
  let written = 0;
  let enough = 500;
  const look = () =>
    database.transaction(async session => {
      await session.query('analyze');
      const sql = `select reltuples as rows from pg_class where relname = 'document'`;
      const [table] = await session.query<{ rows: number }>(sql);
      enough = Math.max(500, table!.rows / 10);
    });
  events.on('written', documents => {
    written += documents.length;
    if (written < enough) return;
    written = 0;
    look().catch(error => console.error('The database could not look at its rows:', error));
  });
}
