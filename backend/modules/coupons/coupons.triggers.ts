import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

const couponsPath = 'features/coupons/codes';

/** Copies the `showAllCoupons` setting to each coupon's `isShown`, the field that customer queries filter on. */
export const syncCouponVisibility = onWrite('features/coupons', async (_, tx) => {
  const isShown = await shouldShowCoupons(tx);
  for (const { id } of await tx.list(couponsPath)) await tx.update(`${couponsPath}/${id}`, { isShown });
});

export const initCouponVisibility = onWrite(`${couponsPath}/{id}`, async ({ before, path }, tx) => {
  if (!before) await tx.update(path, { isShown: await shouldShowCoupons(tx) });
});

async function shouldShowCoupons(tx: Transaction): Promise<boolean> {
  const { id: _, ...settings } = (await tx.read('features/coupons')) ?? { id: '' };
  return Object.keys(settings).length === 0 || settings.showAllCoupons === true;
}
