import type { Trigger } from '../triggers/trigger.ts';
import { openEmbeddedDatabase } from './database/embedded-database.ts';
import { openServerDatabase } from './database/server-database.ts';
import { Store } from './store.ts';

export interface StoreSettings {
  /** Holds the embedded database. */
  dataDir: string;
  /** A PostgreSQL server in place of the embedded database. */
  databaseUrl?: string;
}

export const openStore = async (
  { dataDir, databaseUrl }: StoreSettings,
  triggers: readonly Trigger[],
): Promise<Store> =>
  Store.open(
    databaseUrl ? await openServerDatabase(databaseUrl) : await openEmbeddedDatabase(dataDir),
    triggers,
  );
