import { join } from 'node:path';
import type { Order } from '#domain/order/order';
import { newUser } from '#domain/user/new-user';
import { BackendProcess } from '#testing/backend-process';
import { openStore, type StoreOptions } from '#backend/engine/store/open-store';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { signIn } from '#backend/testing/sign-in';
import { seedProducts } from './products.ts';
import { measureMedian, measureTime } from './timing.ts';

export const SHOPPERS = 50;
export const ORDERS_PER_SHOPPER = 10;
const PRODUCTS = 20;
/** As long as fewer documents are written, the embedded database does not update its statistics, which blocks the orders. */
const OTHER_PRODUCTS = 6000;

export interface OrderResult {
  quoteMs: number;
  singleOrderMs: number;
  ordersPerSecond: number;
}

/** Runs the backend of a checkout on a new database, and places orders through its API. */
export async function measureOrders(checkout: string, database: StoreOptions): Promise<OrderResult> {
  await seed(database);
  const env = { DATA_DIR: database.dataDir, DATABASE_URL: database.databaseUrl ?? '', DEMO_SHOP: '' };
  const backend = await BackendProcess.open(env, join(checkout, 'backend/main.ts'));
  try {
    const shoppers: TestShopper[] = [];
    for (let index = 0; index < SHOPPERS; index++) shoppers.push(await signUp(backend.url, index));

    const orders: Order[] = [];
    const quoteMs = await measureMedian(SHOPPERS, async index => {
      const items = [0, 1, 2].map(line => [`p${(index + line * 7) % PRODUCTS}`, 2] as const);
      orders.push(await shoppers[index]!.order({ items }));
    });
    const numbers = new Set<number | null>();
    const place = async (index: number, msgId: string) =>
      numbers.add((await shoppers[index]!.place({ ...orders[index]!, msgId })).orderId);

    const singleOrderMs = await measureMedian(SHOPPERS, index => place(index, 'single'));
    const placeAll = async (_: unknown, index: number) => {
      for (let count = 0; count < ORDERS_PER_SHOPPER; count++) await place(index, `load${count}`);
    };
    const loadMs = await measureTime(() => Promise.all(shoppers.map(placeAll)));
    if (numbers.size !== SHOPPERS * (ORDERS_PER_SHOPPER + 1)) throw new Error('Some orders share a number');
    return { quoteMs, singleOrderMs, ordersPerSecond: ((SHOPPERS * ORDERS_PER_SHOPPER) / loadMs) * 1000 };
  } finally {
    await backend.close();
  }
}

async function seed(database: StoreOptions): Promise<void> {
  const store = await openStore(database, []);
  await seedProducts(store.database, OTHER_PRODUCTS);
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
    for (let id = 0; id < PRODUCTS; id++) await tx.set(`products/p${id}`, product);
  });
  await store.close();
}

async function signUp(url: string, index: number): Promise<TestShopper> {
  const phoneNo = `+9190000${String(index).padStart(5, '0')}`;
  const { client, user } = await signIn(url, phoneNo);
  await client.write(
    `users/${user.uid}`,
    newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date()),
  );
  return new TestShopper(client, user.uid);
}
