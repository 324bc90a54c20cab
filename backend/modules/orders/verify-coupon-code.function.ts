import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import type { Coupon } from '#domain/coupon/coupon';
import type { CouponRejection } from '#domain/coupon/eligibility';
import type { CouponResult } from '#domain/order/order-quote';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { isTaxed } from '#domain/pricing/calculate-quote';
import { roundMoney } from '#domain/pricing/round-money';
import { isShopper } from '#backend/engine/access/caller';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { translate } from '#backend/services/translate';
import { checkCoupon } from '../coupons/check-coupon.ts';
import type { StoredQuote } from './checkout/quotes.ts';
import { loadPricingContext, loadOrderSettings } from './checkout/order-settings.ts';
import { record, text } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Secret codes are words that somebody could try out. */
const limit = new RateLimiter(30, minutes(1));

/** What the order of a quote costs with a coupon, or in words why there is none. */
export const verifyCouponCode = callable(
  'orders-verifyCouponCode',
  isShopper,
  async (argument, { caller, backend }): Promise<CouponResult> => {
    const { store } = backend;
    const { code, paymentDetails, language } = record(argument);
    if (!limit.tryConsume(caller.uid)) throw new ApiError('too-many');
    const stored = await store.read<StoredQuote>(`quotes/${text(record(paymentDetails)['quoteId'])}`);
    if (stored?.uid !== caller.uid) throw new ApiError('not-found', 'There is no such quote');

    const { quote } = stored;
    const goods = roundMoney(quote.totalMrp - quote.discountOnMrp);
    const buyer = await loadPricingContext(caller.uid, new Date(), store);
    // Names can be changed, so that two may bear the same: whichever can be used counts.
    const coupons = await store.list<Coupon>('features/coupons/codes', {
      where: [['name', '==', text(code).trim().toUpperCase()]],
      ...newestFirst('createdAt'),
    });
    let why: CouponRejection | 'coupon_unknown' = 'coupon_unknown';
    for (const coupon of coupons) {
      const obstacle = await checkCoupon(coupon, buyer, goods, store);
      if (!obstacle) {
        const { id: couponId, codAvailable } = coupon;
        const details = withCoupon(coupon, quote, isTaxed(await loadOrderSettings(store)));
        return {
          success: true,
          data: { couponId, ...(codAvailable !== undefined && { codAvailable }) },
          details,
        };
      }
      why = obstacle;
    }
    const least = money(coupons.at(-1)?.minOrderAmount ?? 0, await backend.environment());
    const words = await translate('APPLY_COUPONS', why, store, language);
    return { success: false, failureMsg: words.replace('{{amount}}', least) };
  },
);

const money = (amount: number, { currencyCode }: { currencyCode: string }) =>
  amount.toLocaleString('en', { style: 'currency', currency: currencyCode });
