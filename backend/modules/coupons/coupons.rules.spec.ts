import { expect, it } from 'vitest';
import type { Query } from '#domain/cloud/query';
import { initCouponVisibility, syncCouponVisibility } from './coupons.triggers.ts';
import type { Caller } from '#backend/engine/access/caller';
import { asCaller, callers } from '#backend/testing/as-caller';
import { openTestStore } from '#backend/engine/testing/open-test-store';

const store = await openTestStore([syncCouponVisibility, initCouponVisibility]);
const { admin, otherShopper, shopper } = callers;
const coupon = { name: 'HALF', amount: 50, createdAt: new Date(), codAvailable: false };
await store.transaction(async tx => {
  await tx.set('features/coupons/codes/half', coupon);
  await tx.set('features/coupons/codes/ravis', {
    ...coupon,
    specificUsers: { isAllowed: true, users: [{ id: otherShopper.uid }] },
  });
});
const showAll = (showAllCoupons: boolean) =>
  store.transaction(tx => tx.set('features/coupons', { showAllCoupons }));
const names = async (caller: Caller = shopper, query: Query = {}) =>
  (await asCaller(store, caller).list('features/coupons/codes', query)).map(({ name }) => name);

it('shows each shopper the coupons that they can use', async () => {
  await showAll(true);
  expect(await names()).toEqual(['HALF', undefined]);
  expect(await names(otherShopper)).toEqual(['HALF', 'HALF']);
  await expect(names(shopper, { where: [['name', '==', 'HALF']] })).rejects.toMatchObject({ code: 'denied' });
});

it('hides unlisted coupon codes and their ids from shoppers', async () => {
  await showAll(false);
  expect(await names(shopper, { where: [['$id', '>', '']] })).toEqual([]);
  expect(await names(admin)).toHaveLength(2);
  // A shopper who has applied the code can read whether it allows cash on delivery.
  expect(await asCaller(store, shopper).read('features/coupons/codes/half')).toEqual({
    id: 'half',
    codAvailable: false,
  });
});

it('rejects renaming a coupon to the code of another', async () => {
  await store.transaction(tx => tx.set('features/coupons/codes/tenth', { ...coupon, name: 'TENTH' }));
  const rename = (name: string) => asCaller(store, admin).update('features/coupons/codes/tenth', { name });
  await expect(rename('HALF')).rejects.toMatchObject({ code: 'denied' });
  await rename('TEN');
  await asCaller(store, admin).delete('features/coupons/codes/tenth');
});
