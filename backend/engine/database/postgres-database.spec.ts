import { mkdtempSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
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
    await vi.waitFor(() => expect(seen).toEqual(['asha', 'ravi']));

    stop();
    await Promise.all([store.close(), otherInstance.close()]);
  });

  it.each([
    ['for a moment', 500],
    ['until its connections were given up', 14_000],
  ])('writes and listens again within 15 seconds after the server vanished %s', async (_, outageMs) => {
    const options = await freshDatabase();
    const proxy = await FlakyProxy.to(options.databaseUrl);
    const url = new URL(options.databaseUrl);
    url.port = new URL(proxy.url).port;
    const store = await openStore({ dataDir: '', databaseUrl: url.href }, []);
    const otherInstance = await openStore(options, []);
    let seen: string[] | undefined;
    const stop = watchRows(store, 'people', {}, rows => (seen = rows.map(({ id }) => id)));
    await vi.waitFor(() => expect(seen).toEqual([]));

    proxy.vanish();
    const written = store.transaction(tx => tx.set('people/asha', {})).catch((error: Error) => error);
    await sleep(outageMs);
    proxy.restore();
    const restoredAt = performance.now();
    await written;
    await store.transaction(tx => tx.set('people/bela', {}));
    await otherInstance.transaction(tx => tx.set('people/ravi', {}));
    await vi.waitFor(() => expect(seen).toEqual(expect.arrayContaining(['bela', 'ravi'])));
    expect(performance.now() - restoredAt).toBeLessThan(15_000);

    stop();
    await Promise.all([store.close(), otherInstance.close()]);
    proxy.close();
  });

  it('does not mistake a slow statement for a lost connection', async () => {
    const database = await openPostgresDatabase((await freshDatabase()).databaseUrl);
    expect(await database.query('select pg_sleep(10)')).toHaveLength(1);
    await database.close();
  });

  it('waits for a server that is not yet listening on its Unix socket', async () => {
    const { databaseUrl } = await freshDatabase();
    const { port, pathname } = new URL(databaseUrl);
    const folder = mkdtempSync(join(tmpdir(), 'shop-socket-'));
    const socket = createServer(client => {
      const server = connect(Number(port), '127.0.0.1');
      client.pipe(server).pipe(client);
    });
    onTestFinished(() => {
      socket.close();
      rmSync(folder, { recursive: true });
    });

    const opened = openPostgresDatabase(`postgres://postgres@localhost${pathname}?host=${folder}`);
    setTimeout(() => socket.listen(join(folder, '.s.PGSQL.5432')), 500);
    await (await opened).close();
  });
});
