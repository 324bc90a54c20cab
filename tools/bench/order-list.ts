import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { newestFirst } from '#domain/cloud/query';
import { toWire } from '#domain/cloud/values';
import type { OrderStatus } from '#domain/order/order';
import { closedStatuses, openStatuses } from '#domain/order/order-status';
import { demoUsers } from '#backend/demo/users';
import type { Database } from '#backend/engine/database/database';
import { withoutListTables } from '#backend/engine/database/schema';
import { startServer } from '#backend/server';
import { signIn } from '#backend/testing/sign-in';
import { measureMedian, milliseconds } from './timing.ts';

const ORDER_COUNT = 100_000;
const PAGE_SIZE = 20;

console.log(
  `\nThe administrator's order list with ${ORDER_COUNT.toLocaleString('en')} orders (aim: 20 ms a page)`,
);
const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
const server = await startServer({ port: 0, behindProxy: false, demoShop: true, integrations: {}, dataDir });
try {
  await copyDemoOrder(server.backend.store.database);
  const { client } = await signIn(`http://localhost:${server.port}`, demoUsers.administrator.phoneNo);
  // The list is one live query whose limit grows, so a later page includes the earlier ones.
  const lists: [name: string, statuses: readonly OrderStatus[], limit: number][] = [
    ['open orders, first page', openStatuses, PAGE_SIZE],
    ['closed orders, first page', closedStatuses, PAGE_SIZE],
    ['closed orders, five pages', closedStatuses, 5 * PAGE_SIZE],
  ];
  for (const [name, statuses, limit] of lists) {
    const query = { where: [['status', 'in', statuses]], ...newestFirst('createdAt'), limit } as const;
    const time = await measureMedian(30, async () => {
      const orders = await client.request<unknown[]>({ do: 'list', collection: 'orders', query });
      if (orders.length !== limit) throw new Error(`Expected ${limit} orders, got ${orders.length}`);
    });
    console.log(`  ${name.padEnd(52)} ${milliseconds(time)}`);
  }
  client.socket.close();
} finally {
  await server.close();
  rmSync(dataDir, { recursive: true });
}

/** Adds copies of a demo order with four lines, one per minute. Three in a hundred are open, spread over all time. */
async function copyDemoOrder(database: Database): Promise<void> {
  const statuses = [...openStatuses, 'Rejected', 'Cancelled', 'Cancelled', 'Returned'];
  const { createdAt } = (await server.backend.store.read('orders/demo-order-1'))!;
  await database.transaction(session =>
    withoutListTables(session, async () => {
      for (let first = 0; first < ORDER_COUNT; first += 5000) {
        const fields = Array.from({ length: 5000 }, (_, index) => first + index).map(number => ({
          orderId: 1000 + number,
          status: statuses[number % 100] ?? 'Delivered',
          createdAt: new Date(createdAt.getTime() - number * 60_000),
        }));
        await session.query(
          `insert into document
             select 'orders', 'copy-' || (fields->>'orderId'), data || fields, nextval('version')
             from document, jsonb_array_elements($1::jsonb) fields
             where collection = 'orders' and id = 'demo-order-1'`,
          [JSON.stringify(toWire(fields))],
        );
      }
    }),
  );
  await database.query('vacuum analyze');
}
