import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { StoredDocument } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import { toWire } from '#domain/cloud/values';
import { newUser } from '#domain/user/new-user';
import { usersByPrefix, usersByRole } from '#domain/user/user-queries';
import { demoUsers } from '#backend/demo/users';
import type { Database } from '#backend/engine/database/database';
import { startServer } from '#backend/server';
import { signIn } from '#backend/testing/sign-in';
import { measureMedian, milliseconds } from './timing.ts';
import { generateWords } from './words.ts';

const USER_COUNT = 100_000;
const BATCH_SIZE = 2000;
const PAGE_SIZE = 20;

const userName = (index: number) => generateWords(index, 2).join(' ');
const nationalNumber = (index: number) => String(9_000_000_000 + index * 7919);
const search = (text: string): Query => ({ ...usersByPrefix('user', text, '+91'), limit: PAGE_SIZE });

// The app's list is one query whose limit grows by a page at a time.
const cases: [label: string, query: (run: number) => Query][] = [
  ['the first page of customers', () => ({ ...usersByRole('user'), limit: PAGE_SIZE })],
  ['... the first five pages', () => ({ ...usersByRole('user'), limit: 5 * PAGE_SIZE })],
  ['the first page of delivery agents', () => ({ ...usersByRole('deliveryAgent'), limit: PAGE_SIZE })],
  ['a search: one letter', run => search(userName(run * 997).slice(0, 1))],
  ['a search: a full name', run => search(userName(run * 997))],
  ['a search: the start of a phone number', run => search(nationalNumber(run * 997).slice(0, 5))],
];

console.log(`\nThe user list with ${USER_COUNT.toLocaleString('en')} users (aim: 20 ms a page)`);
const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
const server = await startServer({ port: 0, behindProxy: false, demoShop: true, integrations: {}, dataDir });
try {
  await seedUsers(server.backend.store.database);
  const { client } = await signIn(`http://localhost:${server.port}`, demoUsers.administrator.phoneNo);
  for (const [label, query] of cases) {
    const time = await measureMedian(50, async run => {
      const request = { do: 'list', collection: 'users', query: query(run) } as const;
      if (!(await client.request<StoredDocument[]>(request)).length) throw new Error(`No result: ${label}`);
    });
    console.log(`    ${label.padEnd(50)} ${milliseconds(time)}`);
  }
} finally {
  await server.close();
  rmSync(dataDir, { recursive: true });
}

/** Inserts in SQL, because the sign-up triggers would take minutes. */
async function seedUsers(database: Database): Promise<void> {
  for (let first = 0; first < USER_COUNT; first += BATCH_SIZE) {
    const users = Array.from({ length: BATCH_SIZE }, (_, offset) => buildUser(first + offset));
    await database.query(
      `insert into document
         select 'users', pair->>0, pair->1, nextval('version') from jsonb_array_elements($1::jsonb) pair`,
      [JSON.stringify(toWire(users))],
    );
  }
  await database.query('vacuum analyze');
}

function buildUser(index: number) {
  const lastAccessAt = new Date(1_700_000_000_000 + ((index * 7919) % USER_COUNT) * 60_000);
  const phoneNo = `+91${nationalNumber(index)}`;
  const user = newUser({ name: userName(index), email: '', phoneNo, loginMode: 'otp' }, lastAccessAt);
  return [`user-${index}`, { ...user, role: index % 1000 === 999 ? 'deliveryAgent' : 'user' }];
}
