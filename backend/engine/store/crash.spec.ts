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
    return { child, begun: started, ended };
  };

  // With a PostgreSQL server, a second instance keeps writing throughout.
  const otherInstance = testDatabaseUrl ? start() : undefined;
  for (let round = 0; round < 10; round++) {
    const { child, begun: started, ended } = start();
    await started;
    await sleep(Math.random() * 200);
    child.kill('SIGKILL');
    await ended;
  }
  otherInstance?.child.kill('SIGKILL');
  await otherInstance?.ended;

  const { store, jobs } = await openOrders(options);
  const orders = await store.list<{ orderId: number }>('orders');
  const stored = new Set(orders.map(({ id }) => id));
  expect(committed.length).toBeGreaterThan(10);
  expect(committed.filter(id => !stored.has(id))).toEqual([]);
  expect(orders.map(({ orderId }) => orderId).toSorted((one, other) => one - other)).toEqual(
    orders.map((_, index) => index + 1),
  );
  // Expire the leases: other instances would wait a minute before taking over a killed process's jobs.
  await store.transaction(tx => tx.query('update job set due = now()'));
  await vi.waitFor(async () => expect(await store.list('receipts')).toHaveLength(orders.length), {
    timeout: 15_000,
  });
  expect(await store.list('receipts', { where: [['count', '==', 1]] })).toHaveLength(orders.length);
  await jobs.stop();
  await store.close();
}, 120_000);
