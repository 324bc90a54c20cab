import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { openOrders } from '../testing/order-writer.ts';
import { testDatabase, testDatabaseUrl } from '../testing/open-test-store.ts';

const options = await testDatabase();
const writer = join(import.meta.dirname, '../testing/order-writer.ts');

it('loses no committed write when the process is killed ten times while writing', async () => {
  const committed: string[] = [];
  const start = () => {
    const child = spawn(process.execPath, [writer, JSON.stringify(options)], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const ended = new Promise(resolve => child.on('close', resolve));
    const started = new Promise<void>(resolve => {
      let partialLine = '';
      child.stdout.setEncoding('utf8').on('data', (text: string) => {
        const lines = (partialLine + text).split('\n');
        partialLine = lines.pop()!;
        committed.push(...lines);
        resolve();
      });
    });
    return { child, started, ended };
  };

  // With a PostgreSQL server, a second instance keeps writing throughout.
  const otherInstance = testDatabaseUrl ? start() : undefined;
  for (let round = 0; round < 10; round++) {
    const { child, started, ended } = start();
    await started;
    await sleep(Math.random() * 200);
    child.kill('SIGKILL');
    await ended;
  }
  otherInstance?.child.kill('SIGKILL');
  await otherInstance?.ended;

  const { store, jobs } = await openOrders(options);
  // Read with SQL, because the writers can exceed the row limit of a document query.
  const readField = (collection: string, field: string) =>
    store.database.query<{ id: string; value: number }>(
      'select id, (data->>$2::text)::int as value from document where collection = $1',
      [collection, field],
    );
  const orders = await readField('orders', 'orderId');
  const stored = new Set(orders.map(({ id }) => id));
  expect(committed.length).toBeGreaterThan(10);
  expect(committed.filter(id => !stored.has(id))).toEqual([]);
  expect(orders.map(({ value }) => value).toSorted((one, other) => one - other)).toEqual(
    orders.map((_, index) => index + 1),
  );
  // Expire the leases: other instances would wait a minute before taking over a killed process's jobs.
  await store.transaction(tx => tx.query('update job set due = now()'));
  await vi.waitFor(async () => expect(await readField('receipts', 'count')).toHaveLength(orders.length), {
    timeout: 60_000,
    interval: 250,
  });
  expect((await readField('receipts', 'count')).filter(({ value }) => value !== 1)).toEqual([]);
  await jobs.stop();
  await store.close();
}, 300_000);
