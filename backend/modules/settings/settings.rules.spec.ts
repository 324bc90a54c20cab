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
])('everybody reads %s, guests too', async path =>
  expect(await asCaller(store, guest).read(path)).toEqual(await store.read(path)),
);

it.each<[who: string, Caller, path: string, fields: object, allowed: boolean]>([
  ['an administrator names the store', admin, 'settings/store', { storeName: 'Market' }, true],
  ['a shopper names the store', shopper, 'settings/store', { storeName: 'Mine' }, false],
  ['a vendor switches other vendors off', vendor, 'features/multiVendor', { active: false }, false],
  ['an administrator switches the environment', admin, 'settings/environment', { multiRegion: false }, false],
  ['an administrator creates the policies', admin, 'settings/policies', { terms: '<p>' }, true],
  [
    'a manager with the page writes the terms',
    managerOf('admin-terms-settings'),
    'settings/policies',
    { terms: '' },
    true,
  ],
  ['a manager without it does', managerOf('all-languages'), 'settings/policies', { privacy: '' }, false],
  [
    'a manager with the page offers a language',
    managerOf('all-languages'),
    'languages/en',
    { isAdded: false },
    true,
  ],
  ['and renames it', managerOf('all-languages'), 'languages/en', { code: 'xx' }, false],
  ['and invents one', managerOf('all-languages'), 'languages/xx', { isAdded: true }, false],
  [
    'a manager with the page makes a filter',
    managerOf('all-filters'),
    'features/filters/list/size',
    { name: 'size', active: true, values: ['s'], categories: [], brands: [] },
    true,
  ],
  ['a vendor makes one', vendor, 'features/filters/list/mine', { name: 'size' }, false],
  [
    'an administrator turns delivery by weight on',
    admin,
    'features/delivery',
    { deliveryByWeight: {} },
    true,
  ],
  ['an administrator adds a field that nobody knows', admin, 'features/delivery', { fee: 1 }, false],
])('%s', async (_, who, path, fields, allowed) => {
  const answer = asCaller(store, who).merge(path, fields);
  if (allowed) await answer;
  else await expect(answer).rejects.toMatchObject({ code: 'denied' });
});

it('keeps what the screen does not own, even if it sends an old copy back', async () => {
  await asCaller(store, admin).merge('settings/app', {
    playstoreUrl: 'https://shop.example',
    appVersion: '0.9.0',
  });
  expect(await store.read('settings/app')).toMatchObject({
    playstoreUrl: 'https://shop.example',
    appVersion: '1.0.0',
  });
});
