import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { StoredDocument } from '#domain/cloud/protocol';
import { newUser } from '#domain/user/new-user';
import { demoUsers } from '#backend/demo/users';
import { openShopStore } from '#backend/server';
import { signIn } from '#backend/testing/sign-in';
import type { TestClient } from '#backend/testing/test-client';
import { waitForUrl } from '#testing/backend-process';
import { freePort } from '../free-port.mjs';
import { measureTime, median, milliseconds } from './timing.ts';

const USER_COUNT = 10_000;
const CART_WRITE_INTERVAL_MS = 37;
const TIMEOUT_MS = 10 * 60_000;

const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
const uidAt = (index: number) => `user-${String(index).padStart(5, '0')}`;
const print = (name: string, value: string) => console.log(`    ${name.padEnd(50)} ${value}`);

console.log(`\nA broadcast to ${USER_COUNT} users, with the server killed half-way`);
await createUsers();
let server = await startServerProcess();
try {
  const idleUntil = Date.now() + 5000;
  const idle = await measureCartWrites(async () => Date.now() > idleUntil);

  await server.admin.write('broadcast/sale', { title: 'Sale', message: 'Today only', images: [] });
  const during: number[] = [];
  const firstHalf = await measureTime(async () =>
    during.push(...(await measureCartWrites(hasReached(USER_COUNT / 2)))),
  );
  await server.stop('SIGKILL');
  server = await startServerProcess();
  const secondHalf = await measureTime(async () =>
    during.push(...(await measureCartWrites(hasReached(USER_COUNT - 1)))),
  );
  await server.stop('SIGTERM');

  print('time to deliver', `${((firstHalf + secondHalf) / 1000).toFixed(1)} s`);
  print('a cart write, idle', describe(idle));
  print('a cart write, during the broadcast', describe(during));
  print('ratio of the medians (aim: at most 3)', (median(during) / median(idle)).toFixed(1));
  print('users reached exactly once', String(await verifyDelivery()));
} finally {
  await server.stop('SIGKILL');
  rmSync(dataDir, { recursive: true });
}

async function createUsers(): Promise<void> {
  const store = await openShopStore({ dataDir, demoShop: true });
  const user = newUser({ name: 'Asha', email: '', phoneNo: '', loginMode: 'otp' }, new Date());
  for (let start = 0; start < USER_COUNT; start += 200)
    await store.transaction(async tx => {
      const uids = Array.from({ length: 200 }, (_, index) => uidAt(start + index));
      await tx.prefetch(uids.flatMap(uid => [`users/${uid}`, `chats/${uid}`]));
      for (const uid of uids) await tx.set(`users/${uid}`, user);
    });
  // In SQL, because the trigger for a new token would query the users once for each.
  await store.database.query(
    `update document set data = (data || jsonb_build_object('deviceTokens', jsonb_build_array(id)))
      where collection = 'users' and id like 'user-%'`,
  );
  await store.database.query('vacuum analyze');
  await store.close();
}

async function startServerProcess() {
  const env = { ...process.env, PORT: String(await freePort()), DATA_DIR: dataDir, DATABASE_URL: '' };
  const child = fork('backend/main.ts', { env, execArgv: [], silent: true });
  const closed = once(child, 'close');
  const url = await waitForUrl(child);
  const connect = async ({ phoneNo }: { phoneNo: string }): Promise<TestClient> => {
    const { client } = await signIn(url, phoneNo);
    client.socket.on('error', () => {}); // the server is killed on purpose
    return client;
  };
  return {
    admin: await connect(demoUsers.administrator),
    shopper: await connect(demoUsers.shopper),
    async stop(signal: NodeJS.Signals) {
      child.kill(signal);
      await closed;
    },
  };
}

function hasReached(userIndex: number): () => Promise<boolean> {
  const path = `chats/${uidAt(userIndex)}/messages/sale`;
  return async () => (await server.admin.request<StoredDocument | null>({ do: 'read', path })) !== null;
}

/** Changes a cart quantity at regular intervals until `isDone`, and returns the duration of each write. */
async function measureCartWrites(isDone: () => Promise<boolean>): Promise<number[]> {
  const durations: number[] = [];
  const deadline = Date.now() + TIMEOUT_MS;
  while (durations.length % 10 || !(await isDone())) {
    if (Date.now() > deadline) throw new Error('The broadcast did not finish');
    await sleep(CART_WRITE_INTERVAL_MS);
    const item = { quantity: 1 + (durations.length % 9) };
    durations.push(
      await measureTime(() => server.shopper.write(`users/${demoUsers.shopper.uid}/cart/bench`, item)),
    );
  }
  return durations;
}

function describe(durations: readonly number[]): string {
  const p95 = durations.toSorted((one, other) => one - other)[Math.floor(durations.length * 0.95)]!;
  return `${milliseconds(median(durations))} (95th percentile: ${milliseconds(p95)})`;
}

/** Every user must have two unread messages: the welcome message and one copy of the broadcast. */
async function verifyDelivery(): Promise<number> {
  const store = await openShopStore({ dataDir, demoShop: false });
  const [reached] = await store.database.query<{ count: number }>(
    `select count(*)::int as count from document thread
      where collection = 'chats' and id like 'user-%' and data->>'unreadAdminMsgs' = '2'
        and exists (select from document where collection = 'chats/' || thread.id || '/messages' and id = 'sale')`,
  );
  await store.close();
  if (reached!.count !== USER_COUNT)
    throw new Error(`Only ${reached!.count} users got the broadcast exactly once`);
  return reached!.count;
}
