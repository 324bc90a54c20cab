import { randomUUID } from 'node:crypto';
import sharp from 'sharp';
import { afterAll, describe, expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import { createPlan } from '#domain/subscription/subscription-plan';
import { toShopTime } from '#domain/time/shop-clock';
import { newUser } from '#domain/user/new-user';
import { BackendProcess } from '#testing/backend-process';
import { openStore } from '#backend/engine/store/open-store';
import { testDatabase, testDatabaseUrl } from '#backend/engine/testing/open-test-store';
import { homeAddress, TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { signIn } from '#backend/testing/sign-in';
import { startS3Server } from '#backend/testing/start-s3-server';
import { TestClient } from '#backend/testing/test-client';

/** Starts two backends that share a database and a bucket. Each has its own data folder. */
async function startCluster() {
  const database = await testDatabase();
  const store = await openStore(database, []);
  afterAll(() => store.close());
  const { config } = await startS3Server();
  const env = {
    DEMO_SHOP: '',
    DATABASE_URL: database.databaseUrl,
    S3_BUCKET_URL: config.bucketUrl,
    S3_ACCESS_KEY_ID: config.accessKeyId,
    S3_SECRET_ACCESS_KEY: config.secretAccessKey,
  };
  const [first, second] = await Promise.all([BackendProcess.open(env), BackendProcess.open(env)]);
  afterAll(() => Promise.all([first.close(), second.close()]));
  return { store, first, second };
}

const cluster = testDatabaseUrl ? await startCluster() : undefined;

describe.runIf(cluster)('two processes on PostgreSQL and S3', () => {
  it('serves an image through one process that was uploaded through the other', async () => {
    const { first, second } = cluster!;
    const { client, user } = await signIn(first.url, '+919000000001');
    const image = await sharp({ create: { width: 40, height: 40, channels: 3, background: 'teal' } })
      .png()
      .toBuffer();
    const uploaded = await fetch(`${second.url}/files/profile/${user.uid}/images/1.png`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${await client.request<string>({ do: 'identityToken' })}` },
      body: `data:image/png;base64,${image.toString('base64')}`,
    });
    const { url } = (await uploaded.json()) as { url: string };
    expect(Buffer.from(await (await fetch(first.url + url)).arrayBuffer())).toEqual(image);
  });

  it('orders a day of a subscription once, even if its job is queued twice', async () => {
    const { store, first } = cluster!;
    const range = { min: 1, max: 10 };
    const phoneNo = '+919000000002';
    const { client, user } = await signIn(first.url, phoneNo);
    await store.transaction(async tx => {
      await tx.set(
        `users/${user.uid}`,
        newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date()),
      );
      await tx.set('features/delivery', { isAllowAllPincodes: true });
      await tx.merge('settings/environment', { subscriptionFeature: true });
      await tx.set('settings/subscription', { isActive: true, isCashAllowed: true, dailyDeliveries: range });
      const milk = { prodName: 'Milk', prodDesc: '', prodPrice: 30, productQty: '100' };
      await tx.set('products/milk', { ...milk, subscription: { isAllowed: true } } as object);
    });
    const ordersAt = [toShopTime(new Date(), 'Asia/Kolkata').day];
    // At any hour at which the test runs, the time of this delivery is not over.
    const deliverySlot = { start: '12:00 AM', end: '12:00 AM' };
    const plan = {
      ...createPlan({ type: 'daily', length: 4, qtyPerDay: 1 }),
      ...{
        product: { productId: 'milk' },
        address: homeAddress,
        billingAddress: homeAddress,
        amountPayable: 120,
      },
    };
    const shopper = new TestShopper(client, user.uid);
    const ids: string[] = [];
    for (let count = 0; count < 10; count++) {
      const request = { plan, requestId: randomUUID() };
      ids.push(
        (await shopper.call<{ subscriptionId: string }>('subscriptions-payWithCash', request)).subscriptionId,
      );
    }

    await store.transaction(async tx => {
      await tx.query(`delete from job where name = 'createDeliveryOrder'`);
      for (const subscriptionId of [...ids, ...ids]) {
        await tx.update(`subscriptions/${subscriptionId}`, { ordersAt, deliverySlot });
        await tx.enqueue('createDeliveryOrder', { subscriptionId, day: ordersAt[0] });
      }
    });
    const openJobs = () => store.database.query(`select failure from job where name = 'createDeliveryOrder'`);
    await expect.poll(openJobs, { timeout: 60_000 }).toEqual([]);
    const orders = await store.list('orders', { where: [['userId', '==', user.uid]] });
    const ordered = orders.map(
      ({ subscription, scheduledDate }) =>
        `${subscription!.id} ${new Date(scheduledDate).toISOString().slice(0, 10)}`,
    );
    expect(ordered.toSorted()).toEqual(ids.flatMap(id => ordersAt.map(day => `${id} ${day}`)).toSorted());
    expect(await store.read('products/milk')).toMatchObject({ productQty: '90' });
  }, 90_000);

  it.each([
    { id: 'tea', killAfterOrders: Infinity },
    { id: 'coffee', killAfterOrders: 50 },
  ])(
    'sells 101 units to 200 orders with gapless numbers (one process killed after $killAfterOrders)',
    async ({ id, killAfterOrders }) => {
      const { store, first, second } = cluster!;
      await store.transaction(async tx => {
        await tx.query('delete from counter');
        await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
        const product = { prodName: id, prodDesc: '', prodPrice: 100, gst: 5, status: true };
        await tx.set(`products/${id}`, { ...product, productQty: '101', stopWhenNoQty: true });
      });
      const shoppers = await Promise.all(
        Array.from({ length: 50 }, async (_, index) => {
          const phoneNo = `+9191${id.length}00000${10 + index}`;
          const { client, user } = await signIn((index % 2 ? first : second).url, phoneNo);
          const record = newUser({ name: 'Asha', email: '', phoneNo, loginMode: 'otp' }, new Date());
          await store.transaction(tx => tx.set(`users/${user.uid}`, record));
          const order = await new TestShopper(client, user.uid).order({ items: [[id, 1]] });
          return { client, session: user.session, order };
        }),
      );

      const accepted: string[] = [];
      const rejections: string[] = [];
      let resentCount = 0;
      const placeOrders = async ({ client, session, order }: (typeof shoppers)[number]) => {
        for (let count = 0; count < 4; count++) {
          const orderId = `${id}-${randomUUID()}`;
          const writes = [
            { kind: 'set', path: `orders/${orderId}`, data: { ...order, msgId: orderId } },
          ] as const;
          const send = () => client.request({ do: 'write', writeId: orderId, writes });
          try {
            // Like the app, reconnect and send an unanswered write again with the same idempotency key.
            if ((await Promise.race([send(), client.closed.then(() => 'closed')])) === 'closed') {
              resentCount++;
              client = await TestClient.open(`${first.url.replace('http', 'ws')}/cloud`);
              await client.request({ do: 'resume', session });
              await send();
            }
            if (accepted.push(orderId) === killAfterOrders) await second.close('SIGKILL');
          } catch (error) {
            rejections.push((error as ApiError).message);
          }
        }
      };
      await Promise.all(shoppers.map(placeOrders));

      const orders = (await store.list('orders')).filter(order => order.id.startsWith(id));
      expect(orders.map(({ orderId }) => orderId!).toSorted((one, other) => one - other)).toEqual(
        Array.from({ length: 101 }, (_, index) => index + 1),
      );
      expect(orders.map(order => order.id).toSorted()).toEqual(accepted.toSorted());
      expect(rejections).toEqual(Array(99).fill('not-enough-left'));
      expect(await store.read(`products/${id}`)).toMatchObject({ productQty: '0' });
      expect(resentCount > 0).toBe(Number.isFinite(killAfterOrders));
    },
    90_000,
  );
});
