import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Query } from '#domain/cloud/query';
import type { ProductSearchResult, ProductSearchRequest } from '#domain/search/product-search';
import type { BackendContext } from '#backend/context';
import { AccessControl } from '#backend/engine/access/access-control';
import { CallerResolver } from '#backend/services/auth/caller-resolver';
import { startWebSocketServer } from '#backend/api/websocket-server';
import type { StoreOptions } from '#backend/engine/store/open-store';
import { publicView } from '#backend/engine/access/rules';
import type { DocumentStore } from '#backend/engine/store/store';
import { openOrders } from '#backend/engine/testing/order-writer';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import { TestClient } from '#backend/testing/test-client';
import { callFunction } from '#backend/registry/functions';
import type { SearchKeyClaims } from '#backend/modules/catalog/search-key.route';
import { Sessions } from '#backend/services/auth/sessions';
import { loadTokenSigner } from '#backend/services/auth/tokens';
import { Search } from '#backend/services/search/search';
import type { RpcHandler } from '#backend/services/auth/client-session';
import { seedProducts, productName } from './products.ts';
import { median, measureMedian, milliseconds, measureTime } from './timing.ts';

const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
try {
  await measure('Embedded database', { dataDir });
} finally {
  rmSync(dataDir, { recursive: true });
}
const server = process.env['DATABASE_URL'];
if (server) {
  // Use a temporary database, never the shop's own.
  const { url, drop } = await createDatabase(server);
  try {
    await measure('PostgreSQL server', { dataDir, databaseUrl: url });
  } finally {
    await drop();
  }
} else console.log('\nWith DATABASE_URL set, the same is measured on that PostgreSQL server.');

async function measure(title: string, options: StoreOptions): Promise<void> {
  console.log(`\n${title}`);
  const { store, jobs } = await openOrders(options);
  const { address, searchKey, close } = await serve(store);
  await seedProducts(store.database, 100_000);
  const client = await TestClient.open(address);

  report(
    'a document by its path',
    await measureMedian(500, time => client.request({ do: 'read', path: `products/p${time * 97}` })),
  );

  const newest = { orderBy: ['sortedAt', 'descending'], limit: 50 } as const;
  const lists: [string, Query][] = [
    ['50 of 100,000 products, newest first', { where: [['status', '==', true]], ...newest }],
    [
      '... in a category of 2,500',
      {
        where: [
          ['categories', 'has', 'category7'],
          ['status', '==', true],
        ],
        ...newest,
      },
    ],
    [
      '... in a subcategory of 250',
      {
        where: [
          ['categories', 'has', 'subcategory7'],
          ['status', '==', true],
        ],
        ...newest,
      },
    ],
    [
      '... in that category, the cheapest first',
      {
        where: [
          ['categories', 'has', 'category7'],
          ['status', '==', true],
        ],
        orderBy: ['discountedPrice', 'ascending'],
        limit: 50,
      },
    ],
  ];
  for (const [name, query] of lists)
    report(
      name,
      await measureMedian(50, () => client.request({ do: 'list', collection: 'products', query })),
    );

  const find = (search: Omit<ProductSearchRequest, 'key' | 'page'>) =>
    client.request<ProductSearchResult>({
      do: 'call',
      name: 'search-findProducts',
      argument: { ...search, key: searchKey, page: 0 } satisfies ProductSearchRequest,
    });
  const searches: [string, (time: number) => Omit<ProductSearchRequest, 'key' | 'page'>][] = [
    ['two words of a name', time => ({ text: firstTwoWords(time * 97).join(' ') })],
    ['... one with a typing mistake', time => ({ text: withTypo(firstTwoWords(time * 97)) })],
    [
      'a brand, narrowed to a price',
      time => ({ filter: `status:true AND brands:"brand${time}" AND discountedPrice:100 TO 500` }),
    ],
  ];
  for (const [name, search] of searches) {
    const { pages } = await find(search(1));
    if (!pages) throw new Error(`Nothing is found: ${name}`);
    report(`a search: ${name}`, await measureMedian(100, time => find(search(time))));
  }

  const orders = 2000;
  const time = await measureTime(() =>
    Promise.all(
      Array.from({ length: orders }, () => store.transaction(tx => tx.add('orders', { status: 'Pending' }))),
    ),
  );
  console.log(
    `  ${'orders a second, each with its number and a job'.padEnd(52)} ${Math.round((orders / time) * 1000)}`,
  );
  await jobs.stop();

  for (const listeners of [1, 1000, 5000]) {
    const { middle, last } = await measureFanOut(client, address, listeners);
    report(
      `from a write to ${listeners.toLocaleString('en')} listeners`,
      middle,
      `, the last ${milliseconds(last)}`,
    );
  }
  client.socket.close();
  close();
  await store.close();
}

function report(label: string, time: number, suffix = ''): void {
  console.log(`  ${label.padEnd(52)} ${milliseconds(time)}${suffix}`);
}

async function serve(store: DocumentStore) {
  const http = createServer();
  const access = new AccessControl({
    'products/{id}': { view: publicView, create: () => true, update: () => true },
  });
  const [callers, tokens, search] = [
    new CallerResolver(store),
    await loadTokenSigner(store),
    new Search(store),
  ];
  const backend = { callers, tokens, search } as BackendContext;
  const handleRpc: RpcHandler = (request, { caller, address }) => {
    if (request.do !== 'call') throw new Error('Only documents and searches are measured');
    return callFunction(request.name, request.argument, {
      caller,
      clientIp: address,
      connectionSignal: new AbortController().signal,
      backend,
    });
  };
  const sessions = new Sessions(store, tokens);
  const end = startWebSocketServer(
    http,
    { store, access, callers, sessions, tokens, handleRpc },
    { behindProxy: true },
  );
  await new Promise<void>(open => http.listen(0, '127.0.0.1', 4096, open));
  const { port } = http.address() as AddressInfo;
  return {
    address: `ws://127.0.0.1:${port}/cloud`,
    searchKey: tokens.sign('search', { uid: '' } satisfies SearchKeyClaims, 60 * 60_000),
    close: () => (end(), http.close()),
  };
}

function firstTwoWords(product: number): string[] {
  return productName(product).split(' ').slice(0, 2);
}

/** Adds a typo: drops the third letter of the second word. */
function withTypo([first, second]: string[]): string {
  return `${first} ${second!.slice(0, 2)}${second!.slice(3)}`;
}

/** Measures the median and the maximum delay between a write and its live update at the listeners. */
async function measureFanOut(writer: TestClient, address: string, listeners: number) {
  await writer.write('products/watched', { sentAt: 0 });
  const listenerProcess = fork(join(import.meta.dirname, 'load-clients.ts'), [address, String(listeners)]);
  await once(listenerProcess, 'message');
  const middles: number[] = [];
  const lasts: number[] = [];
  for (let time = 0; time < 15; time++) {
    const received = once(listenerProcess, 'message') as Promise<[number[]]>;
    await writer.write('products/watched', { sentAt: performance.timeOrigin + performance.now() });
    const [delays] = await received;
    middles.push(median(delays));
    lasts.push(Math.max(...delays));
  }
  listenerProcess.kill();
  return { middle: median(middles), last: median(lasts) };
}
