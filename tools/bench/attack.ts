/*
 * Measures what ordinary users notice while somebody does their worst, on the embedded database and, with DATABASE_URL,
 * on that server. `--seconds 60` is the length of each attack, and `--only 'searches,lists'` chooses some of them.
 */
import { execFileSync, fork } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { newUser } from '#domain/user/new-user';
import { appFolder, createContext } from '#backend/context';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import type { DocumentStore } from '#backend/engine/store/store';
import { openShopStore } from '#backend/server';
import { BackendProcess } from '#testing/backend-process';
import type { Account, Attack } from './attack-clients.ts';
import { seedProducts } from './products.ts';
import { median, milliseconds } from './timing.ts';
import { browse, order, uploadPhotos } from './visitors.ts';

const { seconds, only } = parseArgs({
  options: { seconds: { type: 'string', default: '60' }, only: { type: 'string' } },
}).values;
if (!existsSync(join(appFolder, 'index.html')))
  throw new Error('Build the app first. Without its files, the attacks on them would only cause errors.');
const PRODUCTS = 10_000;
const GUESTS = 20;
const AIM = { medianMs: 100, slowestMs: 2000, uploadMs: 10_000, memoryMB: 1200 };
const MEMORY_INTERVAL_MS = 250;
/** The first products by id, which are in the attackers' live queries. */
const orderedProducts = Array.from({ length: PRODUCTS }, (_, index) => `p${index}`)
  .toSorted()
  .slice(0, 60);
let userCount = 0;

const oneAddress = ['198.51.100.1'];
const hundredAddresses = Array.from({ length: 100 }, (_, index) => `198.51.100.${index + 1}`);
const address = (index: number) => `203.0.113.${index}`;

interface AttackOptions {
  kind?: Attack['kind'];
  addresses?: readonly string[];
  /** How many accounts the attacker has. */
  accountCount?: number;
}

const attacks: Readonly<Record<string, AttackOptions>> = {
  'no attack': {},
  searches: { kind: 'searches' },
  lists: { kind: 'lists' },
  'unindexed lists': { kind: 'unindexed lists' },
  'lists from 100 addresses': { kind: 'lists', addresses: hundredAddresses },
  'live queries': { kind: 'live queries' },
  'live queries on ordered products': { kind: 'live queries on ordered products' },
  'live queries from 100 addresses': {
    kind: 'live queries on ordered products',
    addresses: hundredAddresses,
  },
  'live wishlists of one account': { kind: 'live wishlists', accountCount: 1 },
  'sign-ins': { kind: 'sign-ins' },
  'tiny messages': { kind: 'tiny messages' },
  'tiny messages from 100 addresses': { kind: 'tiny messages', addresses: hundredAddresses },
  'tiny messages of one account': { kind: 'tiny messages', accountCount: 1 },
  'large messages': { kind: 'large messages' },
  'quotes of one account': { kind: 'quotes', accountCount: 1 },
  'pages and files': { kind: 'pages and files' },
  'pages and files from 100 addresses': { kind: 'pages and files', addresses: hundredAddresses },
  'unfinished webhooks from 100 addresses': { kind: 'unfinished webhooks', addresses: hundredAddresses },
  'pictures of 10 accounts': { kind: 'pictures', accountCount: 10 },
};

console.log(
  `\n${GUESTS} guests and two customers during an attack (aim: median below ${AIM.medianMs} ms, slowest below ${AIM.slowestMs} ms, an upload ${AIM.uploadMs} ms, memory below ${AIM.memoryMB} MB and not growing)`,
);
await report('Embedded database');
const server = process.env['DATABASE_URL'];
if (server) await report('PostgreSQL server', server);

async function report(title: string, server?: string): Promise<void> {
  console.log(`  ${title}`);
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const database = server ? await createDatabase(server) : undefined;
  try {
    const config = { dataDir, databaseUrl: database?.url, demoShop: false };
    const store = await openShopStore(config);
    await seedProducts(store.database, PRODUCTS);
    await addRegions(store);
    await store.transaction(async tx => {
      await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
      for (const id of orderedProducts)
        await tx.merge(`products/${id}`, { productQty: '100000', status: true });
    });
    const context = await createContext({ ...config, port: 0, behindProxy: true, integrations: {} }, store);
    const createAccount = async (): Promise<Account> => {
      const uid = await createUser(store);
      return { uid, session: await context.auth.sessions.create(uid) };
    };
    const createAccounts = (count: number) => Promise.all(Array.from({ length: count }, createAccount));
    const chosen = Object.entries(attacks).filter(([label]) => !only || only.split(',').includes(label));
    const plans = [];
    for (const [label, options] of chosen) {
      const attackers = await createAccounts(options.accountCount ?? 0);
      plans.push({ label, options, attackers, customers: await createAccounts(2) });
    }
    await store.close();
    for (const plan of plans) await measure(plan, dataDir, database?.url);
  } finally {
    await database?.drop();
    rmSync(dataDir, { recursive: true, force: true });
  }
}

/** All products are sold in each region, half of them only through a subcategory, so that a quote needs the most queries. */
async function addRegions(store: DocumentStore): Promise<void> {
  const regionIds = Array.from({ length: 20 }, (_, index) => `region${index}`);
  const pincodes = Array.from({ length: 1000 }, (_, index) => 682_001 + index);
  await store.transaction(async tx => {
    await tx.merge('settings/environment', { multiRegion: true });
    await tx.merge('features/multiRegion', { active: true, regionType: 'pincodes' });
    for (const id of regionIds)
      await tx.set(`features/multiRegion/regions/${id}`, { name: id, active: true, pincodes });
    for (let index = 0; index < 20; index++) {
      const category = { name: `Category ${index}`, status: true };
      await tx.set(`categories/category${index}`, { ...category, regionId: regionIds });
      await tx.set(`categories/category${index}/subcategories/category${index + 20}`, category);
    }
  });
}

async function createUser(store: DocumentStore): Promise<string> {
  const uid = `visitor${++userCount}`;
  const phoneNo = `+9190000${String(userCount).padStart(5, '0')}`;
  const user = newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date());
  await store.transaction(tx => tx.set(`users/${uid}`, user));
  return uid;
}

interface Plan {
  label: string;
  options: AttackOptions;
  attackers: readonly Account[];
  customers: readonly Account[];
}

async function measure(
  { label, options, attackers, customers }: Plan,
  dataDir: string,
  databaseUrl = '',
): Promise<void> {
  const env = { DATA_DIR: dataDir, DATABASE_URL: databaseUrl, DEMO_SHOP: '', BEHIND_PROXY: 'yes' };
  const backend = await BackendProcess.open(env, 'backend/main.ts');
  const { kind, addresses = oneAddress } = options;
  const attack = kind && { url: backend.url, kind, addresses, accounts: attackers };
  const attacker = attack && fork(join(import.meta.dirname, 'attack-clients.ts'), [JSON.stringify(attack)]);
  const memory: number[] = [];
  const memoryTimer = setInterval(() => memory.push(readMemory(backend.processId)), MEMORY_INTERVAL_MS);
  try {
    const until = Date.now() + Number(seconds) * 1000;
    const visit = (address: string) => ({ url: backend.url, address, until });
    const guests = Array.from({ length: GUESTS }, (_, index) => browse(visit(address(index)), PRODUCTS));
    // The first products by id, which are in the attackers' live queries.
    const orders = order(visit(address(100)), customers[0]!, orderedProducts);
    const uploads = uploadPhotos(visit(address(101)), customers[1]!);
    // They share the limits of the attacker's address.
    let refusals = 0;
    const neighbor = { ...visit(addresses[0]!), onRefusal: () => refusals++ };
    const neighbors = kind && Array.from({ length: 5 }, () => browse(neighbor, PRODUCTS));
    print(label, (await Promise.all(guests)).flat());
    print('... orders of 60 products', await orders, { medianMs: Infinity });
    print('... uploaded photos', await uploads, { medianMs: Infinity, slowestMs: AIM.uploadMs });
    printMemory(memory);
    attacker?.kill();
    if (neighbors) {
      print('... guests at the same address', (await Promise.all(neighbors)).flat(), {
        medianMs: Infinity,
        slowestMs: Infinity,
      });
      if (refusals) console.log(`    ${'... refused requests'.padEnd(45)} ${refusals}`);
    }
  } finally {
    clearInterval(memoryTimer);
    attacker?.kill();
    await backend.close('SIGKILL');
  }
}

/** In megabytes, as the operating system counts them. */
function readMemory(processId: number): number {
  return Number(execFileSync('ps', ['-o', 'rss=', '-p', String(processId)]).toString()) / 1024;
}

function printMemory(samples: readonly number[]): void {
  const third = Math.ceil(samples.length / 3);
  const [before, after] = [samples.slice(third, 2 * third), samples.slice(2 * third)];
  const isGrowing = Math.max(...after) > 1.1 * Math.max(...before);
  const largest = Math.max(...samples);
  const verdict = isGrowing ? ', still growing' : largest < AIM.memoryMB ? '' : ', too much';
  console.log(`    ${'... memory of the server'.padEnd(45)} ${Math.round(largest)} MB${verdict}`);
}

function print(
  label: string,
  durations: readonly number[],
  { medianMs, slowestMs }: Partial<typeof AIM> = {},
): void {
  const [middle, slowest] = [median(durations), Math.max(...durations)];
  const isWithinAim = middle < (medianMs ?? AIM.medianMs) && slowest < (slowestMs ?? AIM.slowestMs);
  console.log(
    `    ${label.padEnd(45)} ${milliseconds(middle).padEnd(8)} slowest ${milliseconds(slowest).padEnd(9)} ${durations.length} requests${isWithinAim ? '' : ', too slow'}`,
  );
}
