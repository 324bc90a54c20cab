import type { Trigger } from './transaction.ts';
import { StartupError } from '#backend/lib/startup-error';
import { hasEmbeddedDatabase, openEmbeddedDatabase } from '../database/embedded-database.ts';
import { openPostgresDatabase } from '../database/postgres-database.ts';
import { hasSchema } from '../database/schema.ts';
import { scheduleMaintenance } from './maintenance.ts';
import { DocumentStore } from './store.ts';

export interface StoreOptions {
  /** The folder of the embedded database. */
  dataDir: string;
  /** URL of a PostgreSQL server to use instead of the embedded database. */
  databaseUrl?: string;
}

export async function openStore(
  { dataDir, databaseUrl }: StoreOptions,
  triggers: readonly Trigger[],
): Promise<DocumentStore> {
  const database = databaseUrl
    ? await openPostgresDatabase(databaseUrl)
    : await openEmbeddedDatabase(dataDir);
  const store = await DocumentStore.open(database, triggers);
  scheduleMaintenance(store);
  return store;
}

/** Throws if there is no database yet. Creating one would make a command with a mistyped address look successful. */
export async function assertDatabaseExists({ dataDir, databaseUrl }: StoreOptions): Promise<void> {
  if (!databaseUrl) {
    if (hasEmbeddedDatabase(dataDir)) return;
    throw new StartupError(`There is no database in ${dataDir}. Check DATA_DIR.`);
  }
  const database = await openPostgresDatabase(databaseUrl);
  try {
    if (!(await hasSchema(database)))
      throw new StartupError('No shop has used this PostgreSQL database yet. Check DATABASE_URL.');
  } finally {
    await database.close();
  }
}
