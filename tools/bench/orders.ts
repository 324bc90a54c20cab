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
import { medianOf, milliseconds, timeOf } from './timing.ts';

const shoppers = 50;
const ordersOfEach = 10;

console.log(`\n${shoppers} shoppers order at once, each ${ordersOfEach} times`);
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

async function measure(where: string, databaseUrl?: string): Promise<void> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-bench-'));
  const { log } = console;
  console.log = () => {}; // the codes of all those who sign in
  const shop = await startServer({
    port: 0,
    behindProxy: true,
    demoShop: false,
    accounts: {},
    dataDir,
    databaseUrl,
  });
  const { store } = shop.backend;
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
  for (let place = 0; place < shoppers; place++) checkouts.push(await regular(shop, place));

  const goods = (place: number) => [0, 1, 2].map(line => [`p${(place + line * 7) % 20}`, 2] as const);
  const pricing = await medianOf(50, place => checkouts[place % shoppers]!.order({ goods: goods(place) }));
  const orders = await Promise.all(
    checkouts.map((checkout, place) => checkout.order({ goods: goods(place) })),
  );
  const placed: WithId<Order>[] = [];
  const time = await timeOf(() =>
    Promise.all(
      checkouts.map(async (checkout, place) => {
        for (let count = 0; count < ordersOfEach; count++) {
          const order = { ...orders[place]!, msgId: `m${place}x${count}` };
          placed.push(await checkout.place(order));
        }
      }),
    ),
  );
  console.log = log;
  const numbers = new Set(placed.map(({ orderId }) => orderId));
  if (numbers.size !== shoppers * ordersOfEach) throw new Error('Some orders have no number of their own');
  console.log(`  ${where}`);
  console.log(`    ${'the price of an order with three lines'.padEnd(50)} ${milliseconds(pricing)}`);
  console.log(`    ${'orders a second'.padEnd(50)} ${Math.round((numbers.size / time) * 1000)}`);
  for (const { phone } of checkouts) phone.socket.close();
  await shop.close();
  rmSync(dataDir, { recursive: true });
}

/** Somebody who has ordered here before. */
async function regular(shop: RunningServer, place: number): Promise<TestShopper> {
  const phoneNo = `+9190000${String(place).padStart(5, '0')}`;
  const { phone, person } = await signIn(`http://localhost:${shop.port}`, phoneNo);
  const user = newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date());
  await shop.backend.store.transaction(tx => tx.set(`users/${person.uid}`, user));
  return new TestShopper(phone, person.uid);
}
