import { readSettings } from '#domain/settings/read-settings';
import { onWrite } from '#backend/engine/store/trigger';

const couponsPath = 'features/coupons/codes';

/** Copies the `showAllCoupons` setting to each coupon's `isShown`, the field that customer queries filter on. */
export const syncCouponVisibility = onWrite('features/coupons', async (_, tx) => {
  const isShown = (await readSettings(tx, 'features/coupons')).showAllCoupons;
  for (const { id } of await tx.list(couponsPath)) await tx.update(`${couponsPath}/${id}`, { isShown });
});

export const initCouponVisibility = onWrite(`${couponsPath}/{id}`, async ({ before, path }, tx) => {
  if (before) return;
  const { showAllCoupons } = await readSettings(tx, 'features/coupons');
  await tx.update(path, { isShown: showAllCoupons });
});
