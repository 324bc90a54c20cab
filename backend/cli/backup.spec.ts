import { searchAudience } from '#backend/modules/catalog/search-audience';
import { appendFileSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { fieldOp } from '#domain/cloud/values';
import { guest } from '#backend/engine/access/caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { Search } from '#backend/services/search/search';
import { onWrite } from '#backend/engine/store/trigger';
import { exportBackup, importBackup } from './backup.ts';

const folder = mkdtempSync(join(tmpdir(), 'shop-file-'));
afterAll(() => rmSync(folder, { recursive: true }));
const file = join(folder, 'shop.jsonl');

const numberOrders = onWrite('orders/{id}', async ({ before, path }, tx) => {
  if (!before) await tx.update(path, { orderId: await tx.nextCounter('orders') });
});

it('restores documents, counters, idempotency keys and jobs without running triggers again', async () => {
  const [source, target] = [await openTestStore([numberOrders]), await openTestStore([numberOrders])];
  const tea = {
    prodName: 'Assam',
    status: true,
    categories: ['drinks'],
    sortedAt: new Date(1),
    prodDesc: 'two\u2028lines\n',
    none: null,
  };
  await source.transaction(async tx => {
    await tx.isDuplicateWrite('client-write-1');
    await tx.set('products/tea', tea);
    await tx.set('orders/1', {});
    await tx.enqueue('receipt', null);
  });
  await exportBackup(file, source);
  await importBackup(file, target.database);

  const drinks = { where: [['categories', 'has', 'drinks']], orderBy: ['sortedAt', 'ascending'] } as const;
  expect(await target.list('products', drinks)).toEqual([{ id: 'tea', ...tea }]);
  const { products } = await new Search(target).find({ page: 0, text: 'assam' }, searchAudience(guest));
  expect(products).toHaveLength(1);
  expect(await target.read('orders/1')).toEqual({ id: '1', orderId: 1 });
  expect(await target.database.query('select name, argument from job')).toEqual([
    { name: 'receipt', argument: 'null' },
  ]);
  expect(await target.transaction(tx => tx.isDuplicateWrite('client-write-1'))).toBe(true);
  await target.transaction(tx => tx.set('orders/2', {}));
  expect(await target.read('orders/2')).toMatchObject({ orderId: 2 });

  await expect(importBackup(file, target.database)).rejects.toMatchObject({ code: 'conflict' });
});

it('rejects a truncated backup file', async () => {
  const store = await openTestStore();
  const lines = readFileSync(file, 'utf8').trim().split('\n');
  writeFileSync(file, lines.slice(0, -1).join('\n') + '\n');
  await expect(importBackup(file, store.database)).rejects.toMatchObject({ code: 'invalid' });
  expect(await store.list('products')).toEqual([]);
  appendFileSync(file, lines.at(-1)! + '\n');
  await importBackup(file, store.database);
  expect(await store.list('products')).toHaveLength(1);
});

it('leaves no partial file behind when an export fails', async () => {
  const store = await openTestStore();
  await store.transaction(tx => tx.set('orders/1', {}));
  const folderInTheWay = mkdtempSync(join(folder, 'backup-'));
  await expect(exportBackup(folderInTheWay, store)).rejects.toThrow('EISDIR');
  expect(existsSync(`${folderInTheWay}.unfinished`)).toBe(false);
});

it('exports a consistent state while others read and write', async () => {
  const [source, target] = [await openTestStore([numberOrders]), await openTestStore([numberOrders])];
  const accounts = ['people/a', 'people/z'] as const;
  await source.transaction(async tx => {
    for (const path of accounts) await tx.set(path, { balance: 100 });
    await tx.set('orders/-1', {});
    await tx.query(`insert into document select 'bulk', n::text, '{}', 1 from generate_series(1, 20000) n`);
  });

  let isExporting = true;
  const exported = exportBackup(file, source).finally(() => (isExporting = false));
  let transfers = 0;
  for (; isExporting; transfers++) {
    const [from, to] = transfers % 3 ? accounts : accounts.toReversed();
    await source.transaction(async tx => {
      await tx.update(from!, { balance: fieldOp.increment(-1) });
      await tx.update(to!, { balance: fieldOp.increment(1) });
      await tx.delete(`orders/${transfers - 1}`);
      await tx.set(`orders/${transfers}`, {});
    });
    await source.read(from!);
  }
  await exported;
  expect(transfers).toBeGreaterThan(5);

  await importBackup(file, target.database);
  const [first, second] = await target.list('people');
  expect(first!.balance + second!.balance).toBe(200);
  const orders = await target.list('orders');
  const [counter] = await target.database.query('select value from counter');
  expect(orders).toMatchObject([{ orderId: counter!['value'] }]);
});
