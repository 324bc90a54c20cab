import { Refused } from '#domain/cloud/refused';
import { newestFirst } from '#domain/cloud/query';
import type { Coupon } from '#domain/coupon/coupon';
import type { CouponObstacle } from '#domain/coupon/may-use';
import type { CouponAnswer } from '#domain/order/order-quote';
import { withCoupon } from '#domain/pricing/coupon-discount';
import { isTaxed } from '#domain/pricing/quote-for';
import { twoDecimals } from '#domain/pricing/two-decimals';
import { isShopper } from '../../documents/caller.ts';
import { Limit, minutes } from '../../identity/limit.ts';
import { shopLabel } from '../../labels/shop-label.ts';
import { obstacleTo } from '../../orders/coupons.ts';
import type { StoredQuote } from '../../orders/quotes.ts';
import { readBuyer, readTerms } from '../../orders/shop-terms.ts';
import { record, text } from '../arguments.ts';
import { callable } from '../callable.ts';

/** Secret codes are words that somebody could try out. */
const limit = new Limit(30, minutes(1));

/** What the order of a quote costs with a coupon, or in words why there is none. */
export const verifyCouponCode = callable(
  'orders-verifyCouponCode',
  isShopper,
  async (argument, { caller, backend }): Promise<CouponAnswer> => {
    const { store } = backend;
    const { code, paymentDetails, language } = record(argument);
    if (!limit.take(caller.uid)) throw new Refused('too-many');
    const stored = await store.read<StoredQuote>(`quotes/${text(record(paymentDetails)['quoteId'])}`);
    if (stored?.uid !== caller.uid) throw new Refused('not-found', 'There is no such quote');

    const { quote } = stored;
    const goods = twoDecimals(quote.totalMrp - quote.discountOnMrp);
    const buyer = await readBuyer(caller.uid, new Date(), store);
    // Names can be changed, so that two may bear the same: whichever can be used counts.
    const coupons = await store.list<Coupon>('features/coupons/codes', {
      where: [['name', '==', text(code).trim().toUpperCase()]],
      ...newestFirst('createdAt'),
    });
    let why: CouponObstacle | 'coupon_unknown' = 'coupon_unknown';
    for (const coupon of coupons) {
      const obstacle = await obstacleTo(coupon, buyer, goods, store);
      if (!obstacle) {
        const { id: couponId, codAvailable } = coupon;
        const details = withCoupon(coupon, quote, isTaxed(await readTerms(store)));
        return {
          success: true,
          data: { couponId, ...(codAvailable !== undefined && { codAvailable }) },
          details,
        };
      }
      why = obstacle;
    }
    const least = money(coupons.at(-1)?.minOrderAmount ?? 0, await backend.environment());
    const words = await shopLabel('APPLY_COUPONS', why, store, language);
    return { success: false, failureMsg: words.replace('{{amount}}', least) };
  },
);

const money = (amount: number, { currencyCode }: { currencyCode: string }) =>
  amount.toLocaleString('en', { style: 'currency', currency: currencyCode });
