import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { AnyPath } from '#domain/cloud/document-types';
import { productWith } from '#testing/product';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { exportBackup } from './backup.ts';
import { runCommand } from './command.ts';

const store = await openTestStore();
await store.transaction(async tx => {
  await tx.set('products/tea', productWith());
  await tx.set('settings/store', { storeName: 'Tea house', formerField: 1 } as object);
});

const plan = (slotLimit: unknown) => ({
  maxDays: 14,
  schedules: [{ day: 'Monday', schedule: [{ start: '10:00 AM', end: '11:00 AM', slotLimit }] }],
});

it.each<[path: string, data: object, problem: string]>([
  ['features/managers/managersList/u1', { active: true, permissions: {} }, 'permissions has'],
  ['features/managers/managersList/u1', { active: true, permissions: ['orders'] }, 'permissions[0] has'],
  ['features/managers/managersList/u1', { active: true }, 'permissions needs'],
  [
    'settings/store',
    { extraCharge: { charge: '20', type: 'flat', chargeName: '' } },
    'extraCharge.charge has',
  ],
  ['settings/store', { notificationMesage: 'Closed' }, 'notificationMesage is not a field'],
  ['settings/environment', { multiRegion: 'true' }, 'multiRegion has'],
  ['settings/environment', { timeZone: 'Europe/Berln' }, 'timeZone has'],
  ['settings/environment', { currencyCode: 'KWT' }, 'currencyCode has'],
  ['payment/info', { codPercentage: '50' }, 'codPercentage has'],
  ['payment/paypal/private/keys', { secret: 'key', test: 'true' }, 'test has'],
  ['features/delivery', { isStoreDelivery: false }, 'isStoreDelivery has'],
  ['features/delivery/custom/Express', { defaultDeliveryAmt: '15O' }, 'defaultDeliveryAmt has'],
  ['pages/homepage', { sections: [{ widgetType: 'text' }] }, 'sections[0].widgetType has'],
  ['users/u1', { role: 'administrator' }, 'role has'],
  ['products/tea', { prodPrice: '100' }, 'prodPrice has'],
  ['products/tea', { prodPrice: 0 }, 'prodPrice needs'],
  ['products/tea', { prodPrice: { $delete: true } }, 'prodPrice needs'],
  ['products/tea', { isPriceList: true }, 'priceList needs'],
  ['products/tea', { extraCharges: { charge: '5' } }, 'extraCharges.charge has'],
  [
    'products/tea',
    { priceSlabs: { active: true, singleSlabs: [{ qty: 3, price: 9, mrp: 9 }] } },
    'priceSlabs.singleSlabs[0].qty has',
  ],
  [
    'products/tea',
    { appointment: { schedules: { single: plan('1') } } },
    'appointment.schedules.single.schedules[0].schedule[0].slotLimit has',
  ],
  ['products/new', { prodName: 'Coffee' }, 'prodPrice needs'],
  ['settings/enviroment', { storeName: 'Tea House' }, 'did you mean settings/environment?'],
  ['user/asha', { role: 'admin' }, 'did you mean users/asha?'],
  [
    'orders/o1',
    { products: [{ productId: 'tea', quantity: 1, price: '9', gstObj: { value: 0, total: 0 } }] },
    'products[0].price has',
  ],
])('refuses to merge into %s: %j', async (path, data, problem) => {
  const before = await store.read(path as AnyPath);
  const written = runCommand({ action: 'merge', path, data }, store);
  await expect(written).rejects.toThrow(`Nothing was written to ${path}: ${problem}`);
  expect(await store.read(path as AnyPath)).toEqual(before);
});

it('accepts a price list without a price, fields from before, and documents that no page depends on', async () => {
  const pack = { weight: '1 kg', price: 90, discountedPrice: null, totalQuantity: '' };
  await runCommand(
    { action: 'put', path: 'products/rice', data: { isPriceList: true, priceList: [pack] } },
    store,
  );
  await runCommand({ action: 'merge', path: 'settings/store', data: { storeInfo: 'Since 1950' } }, store);
  await runCommand({ action: 'put', path: 'notes/mine', data: { anything: {} } }, store);
  expect(await store.read('settings/store')).toMatchObject({ formerField: 1, storeInfo: 'Since 1950' });
});

it('imports a document that it would refuse to write, with a warning', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'shop-file-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [source, target] = [await openTestStore(), await openTestStore()];
  await source.transaction(async tx => {
    await tx.set('products/free', { prodName: 'Free' });
    await tx.set('products/tea', Object.assign(productWith(), { formerField: 1 }));
  });
  const file = join(folder, 'shop.jsonl');
  await exportBackup(file, source);
  expect(await runCommand({ action: 'import', path: file }, target)).toEqual([
    'products/free: prodPrice needs a value',
  ]);
  expect(await target.read('products/free')).toMatchObject({ prodName: 'Free' });
});
