import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, expect, it, onTestFinished, vi } from 'vitest';
import type { WhereClause, Query } from '#domain/cloud/query';
import { fieldOp, type Value } from '#domain/cloud/values';
import type { AnyPath } from '#domain/cloud/document-types';
import { openStore } from '../open-store.ts';
import type { DocumentStore } from '../store.ts';
import { testDatabase, testDatabaseUrl } from '../../testing/open-test-store.ts';
import { LiveQueries } from './live-queries.ts';
import { watchRows } from '../../testing/watch-rows.ts';
import { runForClient, type Client } from '#backend/lib/current-client';

const options = await testDatabase();
const store = await openStore(options, []);
/** With a PostgreSQL server, writes also come from a second instance. */
const otherInstance = testDatabaseUrl ? await openStore(options, []) : store;
const stores = [...new Set([store, otherInstance])];
afterAll(() => Promise.all(stores.map(store => store.close())));

it('emits the initial result, even if empty, and again after every relevant write', async () => {
  const emitted: string[] = [];
  const stop = watchRows(store, 'groceries', { where: [['shown', '==', true]] }, rows =>
    emitted.push(rows.map(({ id, name }) => `${id}:${name}`).join(' ')),
  );
  const write = async (id: string, data: object, expectUpdate = true) => {
    const before = emitted.length;
    await otherInstance.transaction(tx => tx.merge(`groceries/${id}`, data));
    if (expectUpdate) await vi.waitFor(() => expect(emitted.length).toBeGreaterThan(before));
  };
  await vi.waitFor(() => expect(emitted).toEqual(['']));
  await write('b', { shown: true, name: 'bread' });
  await write('a', { shown: false, name: 'apple' }, false);
  await write('a', { shown: true });
  await write('b', { name: 'butter' });
  await write('a', { shown: false });
  stop();
  await write('b', { name: 'beans' }, false);
  expect(emitted).toEqual(['', 'b:bread', 'a:apple b:bread', 'a:apple b:butter', 'b:butter']);
});

it('lets the queries of one client take turns with those of others, so that many do not delay them', async () => {
  const updated: Client[] = [];
  const watch = (name: string, client: Client) => {
    const query: Query = { where: [['name', '!=', name]] };
    const authorized = { collection: 'shelves', query, view: '', project: (_: string, data: string) => data };
    return runForClient(client, () => store.live.watch(authorized, () => updated.push(client)));
  };
  const busy = { account: 'busy', isStaff: false };
  const other = { account: 'other', isStaff: false };
  const watches = Array.from({ length: 100 }, (_, index) => watch(`x${index}`, busy));
  watches.push(watch('y', other));
  await Promise.all(watches.map(({ opened }) => opened));
  updated.length = 0;

  await store.transaction(tx => tx.set('shelves/1', { name: 'top' }));
  await vi.waitFor(() => expect(updated).toHaveLength(101));
  expect(updated.indexOf(other)).toBeLessThan(20);
  for (const { stop } of watches) stop();
});

/** Watches a collection as this account. The query's name makes it differ from others. */
function watchAs(account: string, collection: string, name: string, onUpdate: () => void = () => {}) {
  const query: Query = { where: [['name', '!=', name]] };
  const authorized = { collection, query, view: '', project: (_: string, data: string) => data };
  return runForClient({ account, isStaff: false }, () => store.live.watch(authorized, onUpdate));
}

it('charges none of the many viewers of a popular document for the updates of all', async () => {
  let deliveries = 0;
  let busyMs = 0;
  const deliver = () => {
    const startedAt = performance.now();
    while (performance.now() - startedAt < 1);
    busyMs += performance.now() - startedAt;
    deliveries++;
  };
  const query = { collection: 'bargains', query: {}, view: '', project: (_: string, data: string) => data };
  const watches = Array.from({ length: 100 }, (_, index) =>
    runForClient({ account: `viewer ${index}`, isStaff: false }, () =>
      store.live.watch(query, () => deliver()),
    ),
  );
  await Promise.all(watches.map(({ opened }) => opened));
  [deliveries, busyMs] = [0, 0];

  const startedAt = performance.now();
  for (let count = 1; count <= 8; count++) {
    await store.transaction(tx => tx.set('bargains/1' as AnyPath, { count }));
    await vi.waitFor(() => expect(deliveries).toBe(100 * count), { timeout: 10_000, interval: 5 });
  }
  // An account that is charged for all would have to pause for nine times as long.
  expect(performance.now() - startedAt).toBeLessThan(4 * busyMs);
  for (const { stop } of watches) stop();
});

it('updates and opens the queries of others first while one account has many', async () => {
  const writeRacks = (color: string) =>
    store.transaction(async tx => {
      for (let id = 0; id < 50; id++) await tx.set(`racks/${id}` as AnyPath, { name: 'rack', color });
    });
  await writeRacks('white');
  let busyUpdates = 0;
  const names = Array.from({ length: 500 }, (_, index) => `x${index}`);
  const watches = names.map(name => watchAs('busy', 'racks', name, () => busyUpdates++));
  await Promise.all(watches.map(({ opened }) => opened));
  // One query of its own, and the last of those that the busy account had opened.
  const updates = ['own', names.at(-1)!].map(
    name =>
      new Promise<number>(resolve => {
        let isOpen = false;
        watches.push(
          watchAs('other', 'racks', name, () => (isOpen ? resolve(busyUpdates) : (isOpen = true))),
        );
      }),
  );
  await Promise.all(watches.map(({ opened }) => opened));

  busyUpdates = 0;
  await writeRacks('black');
  const late = watchAs('other', 'racks', names[400]!);
  await late.opened;
  expect(late.liveQuery.rows.every(({ data }) => data.includes('black'))).toBe(true);
  expect(busyUpdates).toBeLessThan(100);
  for (const update of updates) expect(await update).toBeLessThan(100);
  await vi.waitFor(() => expect(busyUpdates).toBeGreaterThanOrEqual(500));
  for (const { stop } of [...watches, late]) stop();
});

it('limits the different live queries of one account, except for those that others have too', async () => {
  const shared = watchAs('other', 'bins', 'shared');
  const watches = Array.from({ length: 1000 }, (_, index) => watchAs('busy', 'bins', `x${index}`));
  expect(() => watchAs('busy', 'bins', 'one more')).toThrow('Too many different live queries');
  watches.push(
    watchAs('busy', 'bins', 'x0'),
    watchAs('busy', 'bins', 'shared'),
    watchAs('other', 'bins', 'y'),
  );
  await Promise.all(watches.map(({ opened }) => opened));
  for (const { stop } of [shared, ...watches]) stop();
  watchAs('busy', 'bins', 'one more').stop();
});

it('notices that a document has left the result while that was being loaded', async () => {
  const write = (isLit: boolean) => store.transaction(tx => tx.set('lamps/1' as AnyPath, { isLit }));
  await write(true);
  const query = store.database.query.bind(store.database);
  const spy = vi.spyOn(store.database, 'query').mockImplementationOnce(async (sql, values) => {
    const rows = await query(sql, values);
    await write(false);
    await sleep(50); // until the write has been processed
    return rows;
  });
  onTestFinished(() => spy.mockRestore());
  const collection: string = 'lamps';
  let ids: string[] | undefined;
  const stop = watchRows(store, collection, { where: [['isLit', '==', true]] }, rows => {
    ids = rows.map(({ id }) => id);
  });
  await vi.waitFor(() => expect(ids).toEqual([]));
  stop();
});

it('limits what the live queries of one account take in memory, but not for others who share them', async () => {
  await store.transaction(async tx => {
    for (let id = 0; id < 12; id++) await tx.set(`posters/${id}` as AnyPath, { text: 'x'.repeat(5000) });
  });
  // Each of the queries below takes about 66 kB.
  const live = new LiveQueries(store.database, 560_000);
  const watch = async (name: string, account: string) => {
    const query: Query = { where: [['name', '!=', name]] };
    const authorized = { collection: 'posters', query, view: '', project: (_: string, data: string) => data };
    const watch = runForClient({ account, isStaff: false }, () => live.watch(authorized, () => {}));
    const isOpen = await watch.opened.then(
      () => true,
      () => false,
    );
    if (!isOpen) watch.stop();
    return { isOpen, stop: watch.stop };
  };
  const names = Array.from({ length: 12 }, (_, index) => `x${index}`);
  const watches: Awaited<ReturnType<typeof watch>>[] = [];
  for (const name of names) watches.push(await watch(name, 'busy'));
  expect(watches.filter(({ isOpen }) => isOpen)).toHaveLength(8);
  for (const name of names) watches.push(await watch(name, 'other'));
  expect(watches.slice(12).filter(({ isOpen }) => isOpen)).toHaveLength(12);
  for (const { stop } of watches) stop();
  const remaining = await watch('x0', 'busy');
  expect(remaining.isOpen).toBe(true);

  const client = { account: 'busy', isStaff: false };
  expect(live.excessBytes(client)).toBe(0);
  await store.transaction(tx => tx.set('posters/large' as AnyPath, { text: 'x'.repeat(600_000) }));
  live.refreshAll();
  await vi.waitFor(() => expect(live.excessBytes(client)).toBeGreaterThan(0));
});

it('matches a fresh query after random writes', async () => {
  const random = createRandom(Number(process.env['SEED'] ?? Date.now() % 1_000_000));
  const queries = Array.from({ length: 80 }, () => randomQuery(random));
  const lists: unknown[] = [];
  const collection: string = 'products';
  const stops = queries.map((query, index) =>
    watchRows(store, collection, query, rows => (lists[index] = rows)),
  );

  // A burst of writes causes a new query, while single writes are often patched in memory.
  for (const writes of [100, ...Array.from({ length: 40 }, () => 1 + random.below(3)), 100]) {
    await Promise.all(
      Array.from({ length: writes }, () => random.pick(stores).transaction(randomWrite(random))),
    );
    const fresh = await Promise.all(queries.map(query => store.list(collection, query)));
    await vi.waitFor(
      () =>
        queries.forEach((query, index) =>
          expect(lists[index], `${random.seed}: ${JSON.stringify(query)}`).toEqual(fresh[index]),
        ),
      { interval: 20 },
    );
  }
  for (const stop of stops) stop();
});

type Random = ReturnType<typeof createRandom>;

/** A seeded random generator. A failure prints the seed; set SEED to reproduce it. */
function createRandom(seed: number) {
  let state = seed;
  const next = () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return state / 2 ** 31;
  };
  const below = (end: number) => Math.floor(next() * end);
  return {
    seed,
    below,
    chance: (probability: number) => next() < probability,
    pick: <T>(from: readonly T[]) => from[below(from.length)]!,
  };
}

function randomQuery({ below, chance, pick }: Random): Query {
  const where: WhereClause[] = [];
  if (chance(0.5)) where.push(['kind', '==', below(4)]);
  if (chance(0.2)) where.push(['categories', 'has', `t${below(4)}`]);
  if (chance(0.2)) where.push(['mixed', 'in', [1, 2, 'k1']]);
  if (chance(0.2)) where.push(['inner.size', pick(['!=', '<', '<=', '>', '>='] as const), below(5)]);
  const query: Query = {
    where,
    ...(chance(0.7) && {
      orderBy: [pick(['sortedAt', 'mixed', 'inner.size', '$id']), pick(['ascending', 'descending'])],
    }),
    ...(chance(0.5) && { limit: 1 + below(8) }),
  };
  if (query.orderBy?.[0] !== 'sortedAt' || chance(0.6)) return query;
  return { ...query, [pick(['after', 'before'])]: [new Date(below(50)), `d${below(60)}`] };
}

function randomWrite({ below, chance, pick }: Random): Parameters<DocumentStore['transaction']>[0] {
  const path = `products/d${below(60)}`;
  const value = (): Value => pick([below(6), `k${below(5)}`, new Date(below(9)), null, true]);
  const fields = Object.entries({
    kind: below(4),
    mixed: value(),
    sortedAt: new Date(below(50)),
    categories: Array.from({ length: below(3) }, () => `t${below(4)}`),
    inner: { size: below(5) },
  }).filter(() => chance(0.85));
  const size = below(5);
  const writeKind = below(10);
  return tx => {
    if (writeKind < 4) return tx.set(path as AnyPath, Object.fromEntries(fields));
    if (writeKind < 5) return tx.delete(path);
    if (writeKind < 8) return tx.merge(path as AnyPath, { inner: { size } });
    return tx.merge(path as AnyPath, { count: fieldOp.increment(1) });
  };
}
