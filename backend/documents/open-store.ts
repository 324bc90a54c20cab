/*
 * Chooses the database, has the store opened on it with the triggers, and starts the upkeep last,
 * since that needs the store's events.
 */
import type { Trigger } from '../triggers/trigger.ts';
import { openEmbeddedDatabase } from './database/embedded-database.ts';
import { openServerDatabase } from './database/server-database.ts';
import { keepUp } from './database/upkeep.ts';
import { Store } from './store.ts';

export interface StoreSettings {
  /** Holds the embedded database. */
  dataDir: string;
  /** A PostgreSQL server in place of the embedded database. */
  databaseUrl?: string;
}

export async function openStore(
  { dataDir, databaseUrl }: StoreSettings,
  triggers: readonly Trigger[],
): Promise<Store> {
  // With a `databaseUrl`, the data folder is neither created nor locked.
  const database = databaseUrl ? await openServerDatabase(databaseUrl) : await openEmbeddedDatabase(dataDir);
  const store = await Store.open(database, triggers);
  keepUp(store);
  return store;
}
