/*
 * Turns what an admin types for a coupon into the fields to store, and sets what the form accepts.
 * A blank form starts with today's date, `couponRules` checks it, and `toCouponFields` converts
 * it. The discount type steers both the checks and the conversion, because a flat coupon has no
 * maximum discount.
 */
import { hidden, max, maxLength, required, validate, type SchemaFn } from '@angular/forms/signals';
import type { Coupon } from '#domain/coupon/coupon';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { fromShopTime } from '#domain/time/shop-clock';

/** An empty number field holds null. `validUpto` is a day: "2026-12-31". */
export interface CouponForm {
  name: string;
  qty: number | null;
  perUser: number | null;
  minOrderAmount: number | null;
  type: string;
  amount: number | null;
  maxDiscount: number | null;
  validUpto: string;
}

export const newCouponForm = (today: string): CouponForm => ({
  name: '',
  qty: null,
  perUser: 1,
  minOrderAmount: null,
  type: 'percentage',
  amount: null,
  maxDiscount: null,
  validUpto: today,
});

/**
 * Removes inner spaces too: " summer 10" becomes "SUMMER10".
 */
export const toCouponCode = (text: string): string => text.toUpperCase().replaceAll(/\s/g, '');

export const couponRules: SchemaFn<CouponForm> = form => {
  const message = 'ADD_COUPON_CODES.please_fill_all_the_details';
  for (const field of [form.name, form.type, form.validUpto]) required(field, { message });
  // Tests for truthiness, so 0 is refused just as null is.
  for (const field of [form.qty, form.perUser, form.minOrderAmount, form.amount, form.maxDiscount])
    validate(field, ({ value }) => (value() ? undefined : { kind: 'required', message }));
  maxLength(form.name, MAX_TEXT_LENGTH);
  // Returning undefined lifts the limit: 150 is refused as a percentage but accepted as a flat
  // amount.
  max(form.amount, ({ valueOf }) => (valueOf(form.type) === 'percentage' ? 100 : undefined));
  // A hidden field does not count towards the form's validity, so an empty maximum cannot block a
  // flat coupon.
  hidden(form.maxDiscount, { when: ({ valueOf }) => valueOf(form.type) === 'flat' });
};

/**
 * The day is stored as the instant of noon in the shop's time zone.
 */
export const toCouponFields = (form: CouponForm, timeZone: string): Pick<Coupon, keyof CouponForm> => ({
  name: toCouponCode(form.name),
  qty: form.qty ?? 0,
  perUser: form.perUser ?? 0,
  minOrderAmount: form.minOrderAmount ?? 0,
  type: form.type === 'flat' ? 'flat' : 'percentage',
  amount: form.amount ?? 0,
  maxDiscount: form.type === 'flat' ? 0 : (form.maxDiscount ?? 0),
  validUpto: fromShopTime(form.validUpto, '12:00', timeZone).toISOString(),
});
