import type { Trigger } from './transaction.ts';
import { openEmbeddedDatabase } from '../database/embedded-database.ts';
import { openPostgresDatabase } from '../database/postgres-database.ts';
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
