/*
 * Opens every list of every role to its fifth page, in a shop with a year of trade, and measures how long the database
 * takes for each page. Then measures how long visitors wait while orders are delivered beside open lists. On the
 * embedded database and, with DATABASE_URL, on that server.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { endpoints, type StoredDocument } from '#domain/cloud/protocol';
import { newestFirst, oldestFirst, type Cursor, type Query, type WhereClause } from '#domain/cloud/query';
import type { Value } from '#domain/cloud/values';
import { closedStatuses, openStatuses, undispatchedStatuses } from '#domain/order/order-status';
import { usersByPrefix, usersByRole } from '#domain/user/user-queries';
import { demoUsers } from '#backend/demo/users';
import type { Database, SqlSession } from '#backend/engine/database/database';
import { MAX_QUERY_ROWS } from '#backend/engine/store/query-sql';
import type { StoreOptions } from '#backend/engine/store/open-store';
import { valueAt, type Fields } from '#backend/engine/store/serialization';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import { openShopStore, startServer } from '#backend/server';
import { signIn } from '#backend/testing/sign-in';
import { TestClient } from '#backend/testing/test-client';
import { BackendProcess } from '#testing/backend-process';
import { seedProducts } from './products.ts';
import { measureMedian, measureTime, median, milliseconds } from './timing.ts';
import { dispatchedOrders, seedYearOfTrade } from './year-of-trade.ts';

const AIM = { databaseMs: 50, waitMs: 200 };
const PRODUCTS = 5000;
const PAGES = 5;

type List = readonly [name: string, collection: string, query: Query, paging: Paging];

interface Paging {
  pageSize: number;
  /** So many pages are read together with all earlier ones. Those after them are read on their own. */
  growingPages: number;
}

const paged = (pageSize: number): Paging => ({ pageSize, growingPages: 1 });
const growing = (pageSize: number): Paging => ({ pageSize, growingPages: PAGES });
const live: Paging = { pageSize: 20, growingPages: 3 };
const unpaged = paged(MAX_QUERY_ROWS);

const newest = (field: string, ...where: WhereClause[]): Query => ({ where, ...newestFirst(field) });
const withStatus = (statuses: readonly string[]): WhereClause => ['status', 'in', statuses];

const { administrator, deliveryAgent, shopper, vendor } = demoUsers;
const someCustomers = Array.from({ length: 20 }, (_, number) => `customer-${number * 7}`);
const parcels = 'features/pickDrop/orders';

const lists: readonly [{ role: string; phoneNo: string }, readonly List[]][] = [
  [
    administrator,
    [
      ['open orders', 'orders', newest('createdAt', withStatus(openStatuses)), live],
      ['closed orders', 'orders', newest('createdAt', withStatus(closedStatuses)), live],
      ['products to deliver', 'orders', newest('createdAt', withStatus(undispatchedStatuses)), unpaged],
      [
        'closed orders of the customers found',
        'orders',
        newest('createdAt', ['userId', 'in', someCustomers], withStatus(closedStatuses)),
        paged(50),
      ],
      ["a customer's orders", 'orders', newest('createdAt', ['userId', '==', shopper.uid]), live],
      ['customers', 'users', usersByRole('user'), live],
      ['delivery agents', 'users', usersByRole('deliveryAgent'), live],
      ['administrators', 'users', usersByRole('admin'), live],
      ['customers with a name', 'users', usersByPrefix('user', 'customer 11', '91'), growing(20)],
      ['customers with a number', 'users', usersByPrefix('user', '90000011', '91'), growing(20)],
      ['chats', 'chats', newest('lastMessageAt'), growing(20)],
      ['products', 'products', newest('sortedAt'), paged(50)],
      ['sold out products', 'products', newest('sortedAt', ['productQty', '==', '0']), growing(50)],
      [
        "a category's products",
        'products',
        newest('sortedAt', ['categories', 'has', 'category7']),
        growing(50),
      ],
      ['feedback', 'feedbacks', newest('createdAt'), growing(50)],
      ['contact requests', 'contactUs', newest('createdAt'), growing(50)],
      ['price requests', 'priceRequests', newest('createdOn'), growing(50)],
      [
        'service requests',
        'serviceRequests',
        newest('responseAt', ['status', '==', 'Completed']),
        growing(50),
      ],
      ['subscriptions', 'subscriptions', newest('createdAt'), growing(50)],
      ['appointments', 'appointments', newest('createdAt'), paged(50)],
      ['categories', 'categories', newest('sortedAt'), unpaged],
      ['brands', 'brands', newest('sortedAt'), unpaged],
      ['coupons', 'features/coupons/codes', newest('createdAt'), unpaged],
      ['vendors', 'features/multiVendor/vendors', newest('createdAt'), unpaged],
    ],
  ],
  [
    deliveryAgent,
    [
      ['open orders', 'orders', newest('createdAt', withStatus(openStatuses)), unpaged],
      ['closed orders', 'orders', newest('createdAt', withStatus(closedStatuses)), live],
      ['orders with a label', 'orders', newest('createdAt', ['label', '==', 'label-3']), growing(20)],
      [
        'parcels',
        parcels,
        newest(
          'createdAt',
          ['delivery.agentId', '==', deliveryAgent.uid],
          withStatus(['delivered', 'cancelled']),
        ),
        growing(20),
      ],
    ],
  ],
  [
    vendor,
    [
      ['orders', `features/multiVendor/vendors/${vendor.uid}/orders`, newest('order.createdAt'), growing(20)],
      ['orders to prepare', 'orders', newest('createdAt', withStatus(undispatchedStatuses)), unpaged],
      ['products', 'products', newest('sortedAt', ['vendorId', '==', vendor.uid]), paged(50)],
    ],
  ],
  [
    shopper,
    [
      ['orders', 'orders', newest('createdAt', ['userId', '==', shopper.uid]), live],
      ['messages', `chats/${shopper.uid}/messages`, newest('createdAt'), paged(30)],
      ['wallet', `users/${shopper.uid}/walletTransactions`, newest('createdAt'), paged(20)],
      ['addresses', `users/${shopper.uid}/addresses`, newest('createdAt'), unpaged],
      ['subscriptions', 'subscriptions', newest('createdAt', ['userId', '==', shopper.uid]), unpaged],
      ['service requests', 'serviceRequests', newest('responseAt', ['userId', '==', shopper.uid]), unpaged],
      ['appointments', 'appointments', newest('createdAt', ['user.id', '==', shopper.uid]), paged(50)],
      ['parcels', parcels, newest('createdAt', ['user.id', '==', shopper.uid]), growing(20)],
      [
        "a category's products",
        'products',
        newest('sortedAt', ['categories', 'has', 'category7']),
        paged(50),
      ],
      [
        "a brand's products by price",
        'products',
        { where: [['brands', 'has', 'brand7']], ...oldestFirst('discountedPrice') },
        paged(50),
      ],
      [
        "a product's ratings",
        'products/p0/ratings',
        newest('createdAt', ['status', '==', 'approved']),
        paged(20),
      ],
    ],
  ],
];

console.log(`\nEvery list after a year of trade (aim: ${AIM.databaseMs} ms of the database's time a page)`);
await report('Embedded database');
const postgres = process.env['DATABASE_URL'];
if (postgres) await report('PostgreSQL server', postgres);

async function report(title: string, postgres?: string): Promise<void> {
  console.log(`  ${title}`);
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const database = postgres ? await createDatabase(postgres) : undefined;
  try {
    const options = { dataDir, databaseUrl: database?.url };
    const store = await openShopStore({ ...options, demoShop: true });
    await seedProducts(store.database, PRODUCTS);
    await seedYearOfTrade(store.database);
    await store.close();
    await measureLists(options);
    await measureWaits(options);
  } finally {
    await database?.drop();
    rmSync(dataDir, { recursive: true });
  }
}

async function measureLists(options: StoreOptions): Promise<void> {
  const server = await startServer({
    port: 0,
    behindProxy: false,
    demoShop: true,
    integrations: {},
    ...options,
  });
  try {
    for (const [{ role, phoneNo }, ownLists] of lists) {
      const { client } = await signIn(`http://localhost:${server.port}`, phoneNo);
      for (const list of ownLists) {
        const slowest = Math.max(...(await measurePages(list, client, server.backend.store.database)));
        print(`${role}: ${list[0]}`, milliseconds(slowest), slowest <= AIM.databaseMs);
      }
      client.socket.close();
    }
  } finally {
    await server.close();
  }
}

/** Returns how long the database takes for each page, including what the access rules read. */
async function measurePages(
  [name, collection, query, { pageSize, growingPages }]: List,
  client: TestClient,
  database: Database,
): Promise<number[]> {
  const durations: number[] = [];
  let after: Cursor | undefined;
  for (let page = 1; page <= PAGES; page++) {
    const limit = page <= growingPages ? page * pageSize : pageSize;
    const request = { do: 'list', collection, query: { ...query, limit, ...(after && { after }) } } as const;
    let rows: StoredDocument[] = [];
    const statements = await recordStatements(database, async () => {
      rows = await client.request(request);
    });
    if (page === 1 && !rows.length) throw new Error(`The list is empty: ${name}`);
    const runAgain = async (session: SqlSession) => {
      for (const statement of statements) await session.query(...statement);
    };
    durations.push(await database.transaction(session => measureMedian(5, () => runAgain(session))));
    const last = rows.at(-1);
    if (!last || rows.length < limit) break;
    if (page >= growingPages) after = [valueAt(last.data as Fields, query.orderBy![0]) as Value, last.id];
  }
  return durations;
}

/** Returns the statements that the database runs meanwhile. */
async function recordStatements(database: Database, task: () => Promise<void>) {
  const statements: Parameters<SqlSession['query']>[] = [];
  const { query } = database;
  const recording: typeof query = (...statement) => {
    statements.push(statement);
    return query(...statement);
  };
  Object.assign(database, { query: recording });
  await task().finally(() => Object.assign(database, { query }));
  return statements;
}

/** Staff have their lists open, and the administrator delivers orders, while a visitor browses. */
async function measureWaits({ dataDir, databaseUrl = '' }: StoreOptions): Promise<void> {
  const env = { DATA_DIR: dataDir, DATABASE_URL: databaseUrl, DEMO_SHOP: '' };
  const backend = await BackendProcess.open(env, 'backend/main.ts');
  try {
    const staff = [];
    for (const { phoneNo } of [administrator, deliveryAgent]) {
      const { client } = await signIn(backend.url, phoneNo);
      for (const statuses of [openStatuses, closedStatuses])
        await client.watch(
          'orders',
          { ...newest('createdAt', withStatus(statuses)), limit: live.growingPages * live.pageSize },
          () => {},
        );
      staff.push(client);
    }
    const visitor = await TestClient.open(backend.url.replace('http', 'ws') + endpoints.socket);
    let isDelivering = true;
    const waits = browse(visitor, () => isDelivering);
    for (const orderId of dispatchedOrders) {
      const argument = { orderId, status: 'Delivered' };
      await staff[0]!.request({ do: 'call', name: 'orders-changeStatus', argument });
      await sleep(200);
    }
    isDelivering = false;
    const durations = await waits;
    const slowest = Math.max(...durations);
    print(
      `a visitor's requests while orders are delivered`,
      `${milliseconds(median(durations))}, slowest ${milliseconds(slowest)}`,
      slowest <= AIM.waitMs,
    );
    for (const { socket } of [...staff, visitor]) socket.close();
  } finally {
    await backend.close();
  }
}

async function browse(client: TestClient, isOpen: () => boolean): Promise<number[]> {
  const durations: number[] = [];
  for (let run = 0; isOpen(); run++) {
    const path = `products/p${(run * 997) % PRODUCTS}`;
    durations.push(await measureTime(() => client.request({ do: 'read', path })));
    await sleep(5);
  }
  return durations;
}

function print(label: string, result: string, isWithinAim: boolean): void {
  console.log(`    ${label.padEnd(52)} ${result}${isWithinAim ? '' : ', too slow'}`);
}
