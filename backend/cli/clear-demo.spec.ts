import { expect, it } from 'vitest';
import { readSettings } from '#domain/settings/read-settings';
import { orderLabels } from '#backend/demo/deliveries';
import { hasDemoData, seedDemoShop } from '#backend/demo/seed';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { clearDemo } from './clear-demo.ts';

it("empties the demo shop, and keeps its settings and the owner's own details", async () => {
  const store = await openTestStore();
  await seedDemoShop(store, { publicUrl: 'https://shop.example', hasOrders: false });
  await store.transaction(async tx => {
    await tx.merge('settings/store', { storeName: 'Eisen Huber' });
    await tx.merge('payment/stripe', { publishableKey: 'pk_live_1' });
    await tx.set('orders/1', {});
    await tx.set('ordersMetaData/customLabel', orderLabels);
  });

  expect(await hasDemoData(store)).toBe(true);
  const missing = await clearDemo(store.database);
  expect(await hasDemoData(store)).toBe(false);
  expect(missing.app['settings/store']).toEqual([
    'storePhone',
    'storeAddress',
    'welcomeMsg',
    'inactiveMsg',
    'commentMsg',
  ]);
  expect(missing.commandLine['payment/info']).toEqual(['custom', 'defaultGst']);
  expect((await store.read('features/delivery'))?.estimatedTime).toBeUndefined();
  expect(await readSettings(store, 'settings/wallet')).toMatchObject({ active: true, newUserWalletAmnt: 0 });
  expect(await readSettings(store, 'features/membership')).toMatchObject({ active: false, plans: [] });
  expect(await readSettings(store, 'settings/referral')).toMatchObject({ active: false, friendCashback: 0 });

  const collections = await store.database.query<{ collection: string }>(
    'select distinct collection from document order by 1',
  );
  expect(collections.map(({ collection }) => collection)).toEqual([
    'features',
    'languages',
    'payment',
    'settings',
  ]);
  expect(await store.read('payment/info')).toMatchObject({ isCod: true, autoConfirmOrder: true });
  expect(await store.read('payment/stripe')).toMatchObject({ publishableKey: 'pk_live_1' });
  expect(await store.read('payment/razorpay')).toBeUndefined();
  const [left] = await store.database.query<{ text: string }>(
    'select string_agg(data::text, chr(10)) as text from document',
  );
  expect(left!.text).toContain('Eisen Huber');
  expect(left!.text).not.toMatch(
    /Velmora|Kochi|0000 1234|\b682\d{3}\b|demo-pictures|sandbox|Packing|Add a note/,
  );

  await expect(clearDemo(store.database)).rejects.toMatchObject({ code: 'conflict' });
});
