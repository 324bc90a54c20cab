import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { openStore } from '../store/open-store.ts';
import type { DocumentStore } from '../store/store.ts';
import { testServer } from '../testing/open-test-store.ts';
import { createDatabase } from '../testing/postgres-database.ts';
import { openPostgresDatabase } from './postgres-database.ts';

async function freshDatabase(order?: string) {
  const { url, drop } = await createDatabase(testServer!, order);
  onTestFinished(drop);
  return { dataDir: '', databaseUrl: url };
}

describe.runIf(testServer)('on a PostgreSQL server', () => {
  it('refuses a database that sorts by a language, and says how to make a better one', async () => {
    const english = `locale_provider icu icu_locale 'en' lc_collate 'C' lc_ctype 'C.UTF-8'`;
    const { databaseUrl } = await freshDatabase(english);
    await expect(openPostgresDatabase(databaseUrl)).rejects.toThrow(/create database .* lc_collate 'C'/);
  });

  it('lets nothing that a transaction has read change under it, whoever writes', async () => {
    const settings = await freshDatabase();
    const stores = [await openStore(settings, []), await openStore(settings, [])];
    const countUp = (store: DocumentStore) =>
      store.transaction(async tx => {
        const count = (await tx.read<{ count: number }>('visits/all'))?.count ?? 0;
        await tx.set('visits/all', { count: count + 1 });
      });
    await Promise.all(Array.from({ length: 60 }, (_, time) => countUp(stores[time % 2]!)));
    expect(await stores[0]!.read('visits/all')).toMatchObject({ count: 60 });
    await Promise.all(stores.map(store => store.close()));
  });

  it('goes on after its lines were cut, and misses nothing that happened meanwhile', async () => {
    const settings = await freshDatabase();
    const [store, neighbour] = [await openStore(settings, []), await openStore(settings, [])];
    const cutAllOthers = () =>
      neighbour.database.query(
        `select pg_terminate_backend(pid) from pg_stat_activity
          where datname = current_database() and pid <> pg_backend_pid()`,
      );
    let seen: string[] = [];
    const stop = store.watch('people', {}, rows => (seen = rows.map(({ id }) => id)));

    let runs = 0;
    await store.transaction(async tx => {
      await tx.set('people/asha', {});
      if (runs++ === 0) await cutAllOthers();
    });
    expect(runs).toBe(4); // two attempts, each with its prefetch run
    await neighbour.transaction(tx => tx.set('people/ravi', {}));
    await vi.waitFor(() => expect(seen).toEqual(['asha', 'ravi']), { timeout: 5000 });

    stop();
    await Promise.all([store.close(), neighbour.close()]);
  });
});
