/*
 * Measures orders on the embedded database and, with DATABASE_URL, on that server directly and 1 ms away.
 * `--baseline FOLDER` compares with another checkout. The two take turns, so that both see the same machine load.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import pg from 'pg';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import { startDelayingProxy } from './delaying-proxy.ts';
import { measureOrders, ORDERS_PER_SHOPPER, SHOPPERS, type OrderResult } from './order-load.ts';
import { measureMedian, median, milliseconds } from './timing.ts';

const { baseline, rounds } = parseArgs({
  options: { baseline: { type: 'string' }, rounds: { type: 'string', default: '1' } },
}).values;
const current = join(import.meta.dirname, '../..');

const metrics: [keyof OrderResult, string, (value: number) => string][] = [
  ['quoteMs', 'cart and quote with three lines', milliseconds],
  ['singleOrderMs', 'a single order', milliseconds],
  ['ordersPerSecond', 'orders a second', value => value.toFixed(0)],
];

console.log(`\n${SHOPPERS} shoppers order at once, each ${ORDERS_PER_SHOPPER} times (rounds: ${rounds})`);
await report('Embedded database');
const server = process.env['DATABASE_URL'];
if (server) {
  await report(`PostgreSQL server, round trip ${await measureRoundTrip(server)}`, server);
  const proxy = await startDelayingProxy(server, 1);
  await report(`PostgreSQL server 1 ms away, round trip ${await measureRoundTrip(proxy.url)}`, proxy.url);
  await proxy.close();
}

async function report(title: string, server?: string): Promise<void> {
  const before: OrderResult[] = [];
  const after: OrderResult[] = [];
  for (let round = 0; round < Number(rounds); round++) {
    const runs = [async () => after.push(await measure(current, server))];
    if (baseline) runs.push(async () => before.push(await measure(baseline, server)));
    for (const run of round % 2 ? runs : runs.toReversed()) await run();
  }
  console.log(`  ${title}`);
  for (const [metric, name, format] of metrics) {
    const medianOf = (results: OrderResult[]) => format(median(results.map(result => result[metric])));
    const ratios = before.map((result, round) => after[round]![metric] / result[metric]);
    const comparison = baseline
      ? `baseline ${medianOf(before).padEnd(8)} ${median(ratios).toFixed(2)}x (${ratios.map(ratio => ratio.toFixed(2)).join(', ')})`
      : '';
    console.log(`    ${name.padEnd(35)} ${medianOf(after).padEnd(8)} ${comparison}`);
  }
}

async function measure(checkout: string, server?: string): Promise<OrderResult> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const database = server ? await createDatabase(server) : undefined;
  try {
    return await measureOrders(checkout, { dataDir, databaseUrl: database?.url });
  } finally {
    await database?.drop();
    rmSync(dataDir, { recursive: true });
  }
}

async function measureRoundTrip(connectionString: string): Promise<string> {
  const client = new pg.Client({ connectionString });
  await client.connect();
  return milliseconds(await measureMedian(200, () => client.query('select 1')).finally(() => client.end()));
}
