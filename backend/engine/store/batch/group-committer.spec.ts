import { expect, it, onTestFinished, vi } from 'vitest';
import type { WhereClause } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import { openTestStore } from '../../testing/open-test-store.ts';
import { DatabaseUnavailableError } from '../../database/database.ts';
import type { Transaction } from '../transaction.ts';

const store = await openTestStore();

type Body = (tx: Transaction) => Promise<unknown>;

/** Transactions queued in the same tick form one batch. Returns each result, or 'rejected'. */
const runBatch = (...bodies: Body[]) =>
  Promise.all(bodies.map(body => store.transaction(body).catch(() => 'rejected')));

/** Calls the listener for every statement inside a transaction, until the test ends. Returns the spy on transactions. */
function spyOnStatements(listener: () => void) {
  const { database } = store;
  const transaction = database.transaction.bind(database);
  const spy = vi
    .spyOn(database, 'transaction')
    .mockImplementation(work =>
      transaction(session => work({ query: (sql, values) => (listener(), session.query(sql, values)) })),
    );
  onTestFinished(() => spy.mockRestore());
  return spy;
}

it('commits concurrent transactions together, with as many statements for twenty as for two', async () => {
  const query = vi.fn();
  const spy = spyOnStatements(query);
  const countStatements = async (size: number) => {
    query.mockClear();
    const ids = [...Array(size).keys()];
    await Promise.all(ids.map(id => store.transaction(tx => tx.set(`bulk/${id}`, { size }))));
    return query.mock.calls.length;
  };

  expect(await countStatements(20)).toBe(await countStatements(2));
  expect(spy).toHaveBeenCalledTimes(2);
});

it('reads the documents of a list once, and none that a transaction before it has changed', async () => {
  const query = vi.fn();
  spyOnStatements(query);
  const countStatements = async (size: number) => {
    const path = `lists/${size}/entries`;
    const ids = [...Array(size).keys()];
    await store.transaction(tx => Promise.all(ids.map(id => tx.set(`${path}/${id}`, { count: 1 }))));
    query.mockClear();
    let limit = 100;
    const increment: Body = async tx => {
      // Like one with `tx.now`, the query differs from that of the prefetch pass.
      await tx.list(path, { where: [['count', '==', 1]], limit: limit++ });
      for (const id of ids) await tx.update(`${path}/${id}`, { count: fieldOp.increment(1) });
    };
    await runBatch(tx => tx.update(`${path}/0`, { count: 5 }), increment);
    const statements = query.mock.calls.length;
    expect(await store.read(`${path}/0`)).toMatchObject({ count: 6 });
    return statements;
  };
  expect(await countStatements(20)).toBe(await countStatements(2));
});

it('shows each transaction the writes before it, in cached queries too', async () => {
  const at = new Date(5);
  const takeSeat: Body = async tx => {
    const taken = await tx.list('seats', { where: [['at', '==', at]] });
    if (taken.length < 2) await tx.add('seats', { at });
    return taken.length;
  };
  expect(await runBatch(takeSeat, takeSeat, takeSeat, takeSeat)).toEqual([0, 1, 2, 2]);

  const find: Body = tx => tx.findInCollectionGroup('lists/{id}/items', '$id', 'tea');
  const path = 'lists/a/items/tea';
  const [before, , added, , deleted] = await runBatch(
    find,
    tx => tx.set(path, {}),
    find,
    tx => tx.delete(path),
    find,
  );
  expect([before, added, deleted]).toEqual([[], [path], []]);

  const useKey: Body = tx => tx.isDuplicateWrite('key');
  expect(await runBatch(useKey, useKey)).toEqual([false, true]);
});

it.each<[string, Body]>([
  ['throws', () => Promise.reject(new Error('failed'))],
  ['throws after a flush', tx => tx.query('select 1').then(() => Promise.reject(new Error('failed')))],
  ['swallows an SQL error', tx => tx.query('select 1 / 0').catch(() => {})],
])('discards only the transaction that %s', async (name, fail) => {
  const insert =
    (id: string, then?: Body): Body =>
    async tx => {
      const number = await tx.nextCounter(name);
      await tx.set(`${name}/${id}`, { number });
      await tx.enqueue('receipt', name);
      await then?.(tx);
      return number;
    };

  expect(await runBatch(insert('a'), insert('b', fail), insert('c'))).toEqual([1, 'rejected', 2]);
  expect(await store.list(name)).toEqual([
    { id: 'a', number: 1 },
    { id: 'c', number: 2 },
  ]);
  expect(
    await store.database.query('select id from job where argument::text = $1', [`"${name}"`]),
  ).toHaveLength(2);
});

it('does not repeat a counter value or an idempotency key when a flush overlaps the call', async () => {
  const results = await store.transaction(async tx => {
    await Promise.all([tx.nextCounter('overlap'), tx.isDuplicateWrite('overlap')]);
    return Promise.all([tx.nextCounter('overlap'), tx.isDuplicateWrite('overlap'), tx.query('select 1')]);
  });
  expect(results.slice(0, 2)).toEqual([2, true]);
});

it.each<[string, WhereClause, object]>([
  ['part of an object in an array', ['items', 'has', { sku: 'tea' }], { items: [{ sku: 'tea', count: 1 }] }],
  ['negative zero', ['balance', '==', -0], { balance: 0 }],
])('invalidates a cached query that filters by %s', async (_, filter, fields) => {
  const count: Body = async tx => (await tx.list('filtered', { where: [filter] })).length;
  const [before, , after] = await runBatch(count, tx => tx.add('filtered', fields), count);
  expect([before, after]).toEqual([0, 1]);
});

it('completes a job once, and only for the worker that claimed it last', async () => {
  const [job] = await store.database.query<{ id: number }>(
    `insert into job (name, argument, due, attempts) values ('claimed', 'null', now(), 2) returning id`,
  );
  const byPrevious: Body = tx => tx.completeJob({ id: job!.id, attempts: 1 });
  const byLast: Body = tx => tx.completeJob({ id: job!.id, attempts: 2 });
  expect(await runBatch(byPrevious, byLast, byLast)).toEqual([false, true, false]);
  expect(await runBatch(byLast)).toEqual([false]);
});

it('does not run a batch again after an unacknowledged commit', async () => {
  const { database } = store;
  const transaction = database.transaction.bind(database);
  const spy = vi.spyOn(database, 'transaction').mockImplementationOnce(async work => {
    await transaction(work);
    throw new Error('connection lost');
  });
  onTestFinished(() => spy.mockRestore());

  const pay: Body = tx => tx.add('payments', {});
  expect(await runBatch(pay, pay)).toEqual(['rejected', 'rejected']);
  expect(await store.list('payments')).toHaveLength(2);
});

it('rejects a batch at once when the database becomes unavailable', async () => {
  const spy = vi.spyOn(store.database, 'transaction').mockImplementation(async work => {
    const lost = new DatabaseUnavailableError('The database is not responding', undefined);
    await work({ query: () => Promise.reject(lost) }).catch(() => {});
    throw lost;
  });
  onTestFinished(() => spy.mockRestore());
  const write: Body = tx => tx.add('payments', {});
  expect(await runBatch(write, write, write)).toEqual(['rejected', 'rejected', 'rejected']);
  expect(spy).toHaveBeenCalledTimes(2); // The first write is a batch of its own.
});

it('aborts idle transactions, and keeps the connection busy so that the rest of the batch commits', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const statementTimes = [performance.now()];
  spyOnStatements(() => statementTimes.push(performance.now()));
  const idle: Body = () => {
    vi.advanceTimersByTime(10_000);
    return new Promise(() => {});
  };
  const results = await runBatch(idle, idle, tx => tx.nextCounter('afterIdle'));
  expect(results).toEqual(['rejected', 'rejected', 1]);
  const gaps = statementTimes.slice(1).map((time, index) => time - statementTimes[index]!);
  expect(Math.max(...gaps)).toBeLessThan(15_000);
});

it('keeps timestamps close to the clock during a burst', async () => {
  await runBatch(...Array.from({ length: 1000 }, (): Body => async () => {}));
  const now = await store.transaction(async tx => tx.now);
  expect(now.getTime() - Date.now()).toBeLessThan(200);
});
