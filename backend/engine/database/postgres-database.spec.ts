import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { openStore } from '../store/open-store.ts';
import type { DocumentStore } from '../store/store.ts';
import { testDatabaseUrl } from '../testing/open-test-store.ts';
import { createDatabase } from '../testing/postgres-database.ts';
import { watchRows } from '../testing/watch-rows.ts';
import { openPostgresDatabase } from './postgres-database.ts';

async function freshDatabase(collation?: string) {
  const { url, drop } = await createDatabase(testDatabaseUrl!, collation);
  onTestFinished(drop);
  return { dataDir: '', databaseUrl: url };
}

describe.runIf(testDatabaseUrl)('on a PostgreSQL server', () => {
  it('rejects a database with a language collation and explains how to create a suitable one', async () => {
    const english = `locale_provider icu icu_locale 'en' lc_collate 'C' lc_ctype 'C.UTF-8'`;
    const { databaseUrl } = await freshDatabase(english);
    await expect(openPostgresDatabase(databaseUrl)).rejects.toThrow(/create database .* lc_collate 'C'/);
  });

  it('serializes transactions across instances', async () => {
    const options = await freshDatabase();
    const stores = [await openStore(options, []), await openStore(options, [])];
    const increment = (store: DocumentStore) =>
      store.transaction(async tx => {
        const count = (await tx.read('visits/all'))?.count ?? 0;
        await tx.set('visits/all', { count: count + 1 });
      });
    await Promise.all(Array.from({ length: 60 }, (_, time) => increment(stores[time % 2]!)));
    expect(await stores[0]!.read('visits/all')).toMatchObject({ count: 60 });
    await Promise.all(stores.map(store => store.close()));
  });

  it('reconnects after losing its connections and misses no updates', async () => {
    const options = await freshDatabase();
    const [store, otherInstance] = [await openStore(options, []), await openStore(options, [])];
    const terminateOtherConnections = () =>
      otherInstance.database.query(
        `select pg_terminate_backend(pid) from pg_stat_activity
          where datname = current_database() and pid <> pg_backend_pid()`,
      );
    let seen: string[] = [];
    const stop = watchRows(store, 'people', {}, rows => (seen = rows.map(({ id }) => id)));

    let runs = 0;
    await store.transaction(async tx => {
      await tx.set('people/asha', {});
      if (runs++ === 0) await terminateOtherConnections();
    });
    expect(runs).toBe(4); // two attempts, each with its prefetch run
    await otherInstance.transaction(tx => tx.set('people/ravi', {}));
    await vi.waitFor(() => expect(seen).toEqual(['asha', 'ravi']), { timeout: 5000 });

    stop();
    await Promise.all([store.close(), otherInstance.close()]);
  });
});
