import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { formatMoney } from '#domain/pricing/format-money';
import type { CouponIssue } from '#domain/coupon/eligibility';
import type { CouponResult } from '#domain/order/order-quote';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { isTaxed } from '#domain/pricing/calculate-quote';
import { roundMoney } from '#domain/pricing/round-money';
import { isShopper } from '#backend/engine/access/caller';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { fillLabel, translate } from '#backend/services/translate';
import { checkCoupon } from '../coupons/check-coupon.ts';
import { loadPricingContext, loadOrderSettings } from './checkout/order-settings.ts';
import { textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Prevents brute-force guessing of unlisted coupon codes. */
const rateLimiter = new RateLimiter(30, minutes(1));

/** Applies a coupon code to a quote. Returns the new amounts, or a translated reason why the code was rejected. */
export const verifyCouponCode = callable({
  name: 'orders-verifyCouponCode',
  allow: isShopper,
  input: z.object({
    code: textSchema,
    paymentDetails: z.object({ quoteId: textSchema }),
    language: z
      .string()
      .regex(/^[a-z]{2}$/)
      .nullish(),
  }),
  run: async ({ code, paymentDetails, language }, { caller, backend }): Promise<CouponResult> => {
    const { store } = backend;
    if (!rateLimiter.tryConsume(caller.uid)) throw new ApiError('too-many');
    const stored = await store.read(`quotes/${paymentDetails.quoteId}`);
    if (stored?.uid !== caller.uid) throw new ApiError('not-found', 'Quote not found');

    const { quote } = stored;
    const subtotal = roundMoney(quote.totalMrp - quote.discountOnMrp);
    const pricing = await loadPricingContext(caller.uid, new Date(), store);
    // Coupons can be renamed, so several may share a code. The newest usable one applies.
    const coupons = await store.list('features/coupons/codes', {
      where: [['name', '==', code.trim().toUpperCase()]],
      ...newestFirst('createdAt'),
    });
    let reason: CouponIssue | 'coupon_unknown' = 'coupon_unknown';
    for (const coupon of coupons) {
      const issue = await checkCoupon(coupon, pricing, subtotal, store);
      if (!issue) {
        const { id: couponId, codAvailable } = coupon;
        const details = withCoupon(coupon, quote, isTaxed(await loadOrderSettings(store)));
        return {
          success: true,
          data: { couponId, ...(codAvailable !== undefined && { codAvailable }) },
          details,
        };
      }
      reason = issue;
    }
    const { currencyCode } = await backend.environment();
    const minimum = formatMoney(coupons.at(-1)?.minOrderAmount ?? 0, currencyCode, language ?? undefined);
    const message = await translate('APPLY_COUPONS', reason, store, language);
    return { success: false, failureMsg: fillLabel(message, { amount: minimum }) };
  },
});
