/*
 * Measures what ordinary users notice while one address without an account does its worst, on the embedded database
 * and, with DATABASE_URL, on that server. `--seconds 60` is the length of each attack, and
 * `--only 'searches,lists'` chooses some of them.
 */
import { fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import { endpoints } from '#domain/cloud/protocol';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import { openShopStore } from '#backend/server';
import { TestClient } from '#backend/testing/test-client';
import { BackendProcess } from '#testing/backend-process';
import type { AttackKind } from './attack-clients.ts';
import { productName, seedProducts } from './products.ts';
import { measureTime, median, milliseconds } from './timing.ts';

const { seconds, only } = parseArgs({
  options: { seconds: { type: 'string', default: '60' }, only: { type: 'string' } },
}).values;
const PRODUCTS = 10_000;
const USERS = 20;
const ATTACKER = '198.51.100.1';
const AIM = { medianMs: 100, slowestMs: 2000 };

const kinds: readonly AttackKind[] = [
  'searches',
  'lists',
  'unindexed lists',
  'live queries',
  'sign-ins',
  'tiny messages',
  'large messages',
  'pages and files',
];

console.log(
  `\nReads of ${USERS} users while one address attacks (aim: median below ${AIM.medianMs} ms, slowest below ${AIM.slowestMs} ms)`,
);
await report('Embedded database');
const server = process.env['DATABASE_URL'];
if (server) await report('PostgreSQL server', server);

async function report(title: string, server?: string): Promise<void> {
  console.log(`  ${title}`);
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const database = server ? await createDatabase(server) : undefined;
  try {
    const store = await openShopStore({ dataDir, databaseUrl: database?.url, demoShop: false });
    await seedProducts(store.database, PRODUCTS);
    await store.close();
    for (const kind of [undefined, ...kinds])
      if (!kind || !only || only.split(',').includes(kind)) await measure(kind, dataDir, database?.url);
  } finally {
    await database?.drop();
    rmSync(dataDir, { recursive: true, force: true });
  }
}

async function measure(kind: AttackKind | undefined, dataDir: string, databaseUrl = ''): Promise<void> {
  const env = { DATA_DIR: dataDir, DATABASE_URL: databaseUrl, DEMO_SHOP: '', BEHIND_PROXY: 'yes' };
  const backend = await BackendProcess.open(env, 'backend/main.ts');
  const script = join(import.meta.dirname, 'attack-clients.ts');
  const attacker = kind && fork(script, [backend.url, ATTACKER, kind]);
  try {
    const until = Date.now() + Number(seconds) * 1000;
    const others = Array.from({ length: USERS }, (_, index) => use(backend.url, `203.0.113.${index}`, until));
    const neighbors = Array.from({ length: 5 }, () => use(backend.url, ATTACKER, until));
    print(kind ? `${kind}: everybody else` : 'no attack', (await Promise.all(others)).flat());
    attacker?.kill();
    if (kind) print('... guests at the same address', (await Promise.all(neighbors)).flat());
  } finally {
    attacker?.kill();
    await backend.close('SIGKILL');
  }
}

/** Browses like a guest, and returns how long each request took. */
async function use(url: string, address: string, until: number): Promise<number[]> {
  const headers = { 'X-Forwarded-For': address };
  const { key } = (await (await fetch(url + endpoints.searchKey, { headers })).json()) as { key: string };
  const client = await TestClient.open(url.replace('http', 'ws') + endpoints.socket, headers);
  const durations: number[] = [];
  for (let run = 0; Date.now() < until; run++) {
    const number = (run * 997) % PRODUCTS;
    const requests: Parameters<typeof client.request>[0][] = [
      { do: 'read', path: `products/p${number}` },
      {
        do: 'list',
        collection: 'products',
        query: { where: [['categories', 'has', `category${number % 40}`]], limit: 24 },
      },
      {
        do: 'call',
        name: 'search-findProducts',
        argument: { key, page: 0, text: productName(number).split(' ')[0] },
      },
    ];
    durations.push(await measureTime(() => client.request(requests[run % requests.length]!)));
    await sleep(1000 * Math.random());
  }
  client.socket.close();
  return durations;
}

function print(label: string, durations: readonly number[]): void {
  const [middle, slowest] = [median(durations), Math.max(...durations)];
  const isWithinAim = middle < AIM.medianMs && slowest < AIM.slowestMs;
  console.log(
    `    ${label.padEnd(45)} ${milliseconds(middle).padEnd(8)} slowest ${milliseconds(slowest).padEnd(9)} ${durations.length} requests${isWithinAim ? '' : ', too slow'}`,
  );
}
