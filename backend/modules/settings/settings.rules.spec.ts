import { expect, it } from 'vitest';
import type { Caller } from '#backend/engine/access/caller';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const { guest, shopper, vendor, admin } = callers;
const store = await openTestStore();
await store.transaction(async tx => {
  await tx.set('settings/environment', { multiRegion: true });
  await tx.set('settings/app', { appVersion: '1.0.0', forceUpdate: false });
  await tx.set('settings/store', { storeName: 'Corner shop', whatsappNumber: '98450' });
  await tx.set('settings/invoice', { signature: 'data:' });
  await tx.set('languages/en', { code: 'en', isAdded: true });
  await tx.set('features/multiVendor', { active: true, showVendorInfo: true });
});

it.each([
  'settings/environment',
  'settings/app',
  'settings/store',
  'languages/en',
  'features/multiVendor',
  'features/pickDrop',
])('lets guests read %s', async path =>
  expect(await asCaller(store, guest).read(path)).toEqual(await store.read(path)),
);

it.each<[who: string, Caller, path: string, fields: object, allowed: boolean]>([
  ['an administrator renames the store', admin, 'settings/store', { storeName: 'Market' }, true],
  ['a shopper renames the store', shopper, 'settings/store', { storeName: 'Mine' }, false],
  ['a vendor turns multi-vendor mode off', vendor, 'features/multiVendor', { active: false }, false],
  [
    'an administrator edits the environment settings',
    admin,
    'settings/environment',
    { multiRegion: false },
    false,
  ],
  ['an administrator creates the policies', admin, 'settings/policies', { terms: '<p>' }, true],
  [
    'a manager with permission edits the terms',
    managerOf('admin-terms-settings'),
    'settings/policies',
    { terms: '' },
    true,
  ],
  [
    'a manager without permission edits the privacy policy',
    managerOf('all-languages'),
    'settings/policies',
    { privacy: '' },
    false,
  ],
  [
    'a manager with permission disables a language',
    managerOf('all-languages'),
    'languages/en',
    { isAdded: false },
    true,
  ],
  ['a manager changes a language code', managerOf('all-languages'), 'languages/en', { code: 'xx' }, false],
  ['a manager creates a language', managerOf('all-languages'), 'languages/xx', { isAdded: true }, false],
  [
    'a manager with permission creates a filter',
    managerOf('all-filters'),
    'features/filters/list/size',
    { name: 'size', active: true, values: ['s'], categories: [], brands: [] },
    true,
  ],
  ['a vendor creates a filter', vendor, 'features/filters/list/mine', { name: 'size' }, false],
  [
    'an administrator turns delivery by weight on',
    admin,
    'features/delivery',
    { deliveryByWeight: {} },
    true,
  ],
  ['an administrator saves only a UPI ID', admin, 'payment/info', { upiManual: { upiId: 'shop@upi' } }, true],
  [
    'an administrator explains manual payments at length',
    admin,
    'payment/info',
    { upiManual: { upiId: 'x'.repeat(5000) } },
    true,
  ],
  ['an administrator adds an unknown field', admin, 'features/delivery', { fee: 1 }, false],
])('%s', async (_, caller, path, fields, allowed) => {
  const write = asCaller(store, caller).merge(path, fields);
  if (allowed) await write;
  else await expect(write).rejects.toMatchObject({ code: 'denied' });
});

it.each<[path: string, fields: object]>([
  ['settings/store', { storeName: 'x'.repeat(1001) }],
  ['settings/store', { shopInactive: 'no' }],
  ['settings/store', { storeAddress: { address: '', city: '', state: '', stateCode: '', lat: 91, lng: 0 } }],
  ['settings/app', { playstoreUrl: {} }],
  ['settings/policies', { terms: 'x'.repeat(100_001) }],
  ['settings/states', { codes: [] }],
  ['languages/en', { sortedAt: 'first' }],
  ['payment/info', { minOrderAmount: {} }],
  ['payment/razorpay', { active: 'yes' }],
  ['features/delivery', { maxDaysOfDelivery: 1e9 }],
  ['features/delivery', { timeSchedules: [null] }],
  ['features/delivery/manageSlots/day', { slots: [{ start: '', end: '', active: true, orderLimit: -1 }] }],
  ['help/first', { title: 'Mine' }],
])('rejects an invalid write to %s, even from an administrator (%#)', (path, fields) =>
  expect(asCaller(store, admin).merge(path, fields)).rejects.toMatchObject({ code: 'denied' }),
);

it('shows help topics only to administrators and managers with permission', async () => {
  await store.transaction(tx => tx.set('help/orders', { title: 'Orders' }));
  for (const caller of [admin, managerOf('help')])
    expect(await asCaller(store, caller).read('help/orders')).toMatchObject({ title: 'Orders' });
  for (const caller of [guest, shopper, vendor, managerOf('all-languages')])
    await expect(asCaller(store, caller).read('help/orders')).rejects.toMatchObject({ code: 'denied' });
});

it('ignores stale values of fields that the screen does not edit', async () => {
  await asCaller(store, admin).merge('settings/app', {
    playstoreUrl: 'https://shop.example',
    appVersion: '0.9.0',
  });
  expect(await store.read('settings/app')).toMatchObject({
    playstoreUrl: 'https://shop.example',
    appVersion: '1.0.0',
  });
});
