import type { Coupon, CouponSettings } from '#domain/coupon/coupon';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

const codes = 'features/coupons/codes';

/** The list that shoppers get is chosen by a field of each coupon. */
export const syncCouponVisibility = onWrite<CouponSettings>('features/coupons', async (_, tx) => {
  const isShown = await areShown(tx);
  for (const { id } of await tx.list(codes)) await tx.update(`${codes}/${id}`, { isShown });
});

export const initCouponVisibility = onWrite<Coupon>(`${codes}/{id}`, async ({ before, path }, tx) => {
  if (!before) await tx.update(path, { isShown: await areShown(tx) });
});

async function areShown(tx: Transaction): Promise<boolean> {
  const { id: _, ...settings } = (await tx.read<CouponSettings>('features/coupons')) ?? { id: '' };
  return Object.keys(settings).length === 0 || settings.showAllCoupons === true;
}
