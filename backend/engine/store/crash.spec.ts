import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { openOrders } from '../testing/order-writer.ts';
import { testDatabase, testServer } from '../testing/open-test-store.ts';

const settings = await testDatabase();
const writer = join(import.meta.dirname, '../testing/order-writer.ts');

it('loses nothing that was confirmed when it is killed while it writes, ten times', async () => {
  const confirmed: string[] = [];
  const start = () => {
    const child = spawn(process.execPath, [writer, JSON.stringify(settings)], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const ended = new Promise(resolve => child.on('close', resolve));
    const begun = new Promise<void>(resolve => {
      let rest = '';
      child.stdout.setEncoding('utf8').on('data', (text: string) => {
        const lines = (rest + text).split('\n');
        rest = lines.pop()!;
        confirmed.push(...lines);
        resolve();
      });
    });
    return { child, begun, ended };
  };

  // On a server, a neighbour goes on writing.
  const neighbour = testServer ? start() : undefined;
  for (let time = 0; time < 10; time++) {
    const { child, begun, ended } = start();
    await begun;
    await pause(Math.random() * 200);
    child.kill('SIGKILL');
    await ended;
  }
  neighbour?.child.kill('SIGKILL');
  await neighbour?.ended;

  const { store, jobs } = await openOrders(settings);
  const orders = await store.list<{ orderId: number }>('orders');
  const stored = new Set(orders.map(({ id }) => id));
  expect(confirmed.length).toBeGreaterThan(10);
  expect(confirmed.filter(id => !stored.has(id))).toEqual([]);
  expect(orders.map(({ orderId }) => orderId).toSorted((one, other) => one - other)).toEqual(
    orders.map((_, index) => index + 1),
  );
  // Neighbours leave a killed process a minute before they take over what it had begun.
  await store.transaction(tx => tx.query('update job set due = now()'));
  await vi.waitFor(async () => expect(await store.list('receipts')).toHaveLength(orders.length), {
    timeout: 15_000,
  });
  expect(await store.list('receipts', { where: [['count', '==', 1]] })).toHaveLength(orders.length);
  await jobs.stop();
  await store.close();
}, 120_000);
