import type { Store } from '../store.ts';

const hour = 60 * 60_000;

/** What a PostgreSQL server does by itself in the background, and the embedded one never would. */
export function keepUp(store: Store): void {
  const { database, events } = store;
  const run = async (...statements: string[]) => {
    for (const statement of statements) await database.query(statement);
  };
  const failed = (error: unknown) => console.error('The upkeep of the database failed:', error);

  // Queries find their way by how many rows there are, and of which values.
  let written = 0;
  let enough = 500;
  events.on('written', documents => {
    written += documents.length;
    if (written < enough) return;
    written = 0;
    enough = Infinity;
    run('analyze document')
      .then(() =>
        database.query<{ rows: number }>(`select reltuples as rows from pg_class where relname = 'document'`),
      )
      .then(([table]) => (enough = Math.max(500, table!.rows / 10)))
      .catch(failed);
  });

  // These take a second or two in a large shop, in which everybody waits.
  const nightly = () => new Date().getHours() === 3 && run('vacuum analyze', 'checkpoint').catch(failed);
  setInterval(nightly, hour).unref();
}
