import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { newUser } from '#domain/user/new-user';
import { createDatabase } from '#backend/engine/testing/postgres-database';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { startServer, type RunningServer } from '#backend/server';
import { signIn } from '#backend/testing/sign-in';
import { measureMedian, milliseconds, measureTime } from './timing.ts';

const shoppers = 50;
const ordersPerShopper = 10;

console.log(`\n${shoppers} shoppers order at once, each ${ordersPerShopper} times`);
await measure('Embedded database');
const server = process.env['DATABASE_URL'];
if (server) {
  const { url, drop } = await createDatabase(server);
  try {
    await measure('PostgreSQL server', url);
  } finally {
    await drop();
  }
}

async function measure(title: string, databaseUrl?: string): Promise<void> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const { log } = console;
  console.log = () => {}; // hides the one-time codes
  const running = await startServer({
    port: 0,
    behindProxy: false,
    demoShop: false,
    integrations: {},
    dataDir,
    databaseUrl,
  });
  const { store } = running.backend;
  const product = {
    prodName: 'Tea',
    prodDesc: '',
    prodPrice: 100,
    gst: 5,
    productQty: '100000',
    status: true,
  };
  await store.transaction(async tx => {
    await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
    for (let id = 0; id < 20; id++) await tx.set(`products/p${id}`, product);
  });
  const checkouts: TestShopper[] = [];
  for (let index = 0; index < shoppers; index++) checkouts.push(await createShopper(running, index));

  const goods = (index: number) => [0, 1, 2].map(line => [`p${(index + line * 7) % 20}`, 2] as const);
  const pricing = await measureMedian(50, index =>
    checkouts[index % shoppers]!.order({ items: goods(index) }),
  );
  const orders = await Promise.all(
    checkouts.map((checkout, index) => checkout.order({ items: goods(index) })),
  );
  const placed: WithId<Order>[] = [];
  const time = await measureTime(() =>
    Promise.all(
      checkouts.map(async (checkout, index) => {
        for (let count = 0; count < ordersPerShopper; count++) {
          const order = { ...orders[index]!, msgId: `m${index}x${count}` };
          placed.push(await checkout.place(order));
        }
      }),
    ),
  );
  console.log = log;
  const numbers = new Set(placed.map(({ orderId }) => orderId));
  if (numbers.size !== shoppers * ordersPerShopper)
    throw new Error('Some orders have no number of their own');
  console.log(`  ${title}`);
  console.log(`    ${'the price of an order with three lines'.padEnd(50)} ${milliseconds(pricing)}`);
  console.log(`    ${'orders a second'.padEnd(50)} ${Math.round((numbers.size / time) * 1000)}`);
  for (const { client: phone } of checkouts) phone.socket.close();
  await running.close();
  rmSync(dataDir, { recursive: true });
}

/** Signs in a shopper who already has a user record. */
async function createShopper(running: RunningServer, index: number): Promise<TestShopper> {
  const phoneNo = `+9190000${String(index).padStart(5, '0')}`;
  const { client: phone, user: person } = await signIn(`http://localhost:${running.port}`, phoneNo);
  const user = newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date());
  await running.backend.store.transaction(tx => tx.set(`users/${person.uid}`, user));
  return new TestShopper(phone, person.uid);
}
