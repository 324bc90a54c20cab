/*
 * Holds the form shape of the membership settings, the rules that check it and the conversion back
 * to settings. Number fields may be null while someone types, so the rules treat null and 0 alike
 * as missing where an amount is needed. `toSettings` then turns what is left of null into 0.
 */
import { applyEach, max, maxLength, validate, type SchemaFn } from '@angular/forms/signals';
import {
  MAX_MEMBERSHIP_AMOUNT,
  MAX_PLAN_MONTHS,
  type MembershipPlan,
  type MembershipSettings,
} from '#domain/membership/membership-settings';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';

type PlanRow = Record<keyof MembershipPlan, number | null>;

/** An emptied number field holds null. */
export interface MembershipForm {
  active: boolean;
  name: string;
  discount: number | null;
  maxDiscount: number | null;
  isDeliveryFree: boolean;
  deliveryFreeAmount: number | null;
  plans: readonly PlanRow[];
}

export const emptyMembershipForm: MembershipForm = {
  active: false,
  name: '',
  discount: 0,
  maxDiscount: 0,
  isDeliveryFree: false,
  deliveryFreeAmount: 0,
  plans: [],
};

/**
 * Returning `undefined` tells the form that the field is valid.
 */
const missingIf = (isMissing: boolean) =>
  isMissing ? { kind: 'required', message: 'SHARED.please_fill_all_the_details' } : undefined;

/** A membership that is switched off may be incomplete, but a plan never. */
export const membershipRules: SchemaFn<MembershipForm> = form => {
  // A name of spaces only counts as missing, which matches the trimming in `toSettings`.
  validate(form.name, ({ value, valueOf }) => missingIf(valueOf(form.active) && !value().trim()));
  // A discount of 10 with a cap of 0 fails, while a discount of 0 needs no cap.
  validate(form.maxDiscount, ({ value, valueOf }) =>
    missingIf(valueOf(form.active) && !!valueOf(form.discount) && !value()),
  );
  validate(form.deliveryFreeAmount, ({ value, valueOf }) =>
    missingIf(valueOf(form.active) && valueOf(form.isDeliveryFree) && !value()),
  );
  validate(form.plans, ({ value, valueOf }) => missingIf(valueOf(form.active) && !value().length));
  maxLength(form.name, MAX_TEXT_LENGTH);
  max(form.discount, 100);
  max(form.maxDiscount, MAX_MEMBERSHIP_AMOUNT);
  max(form.deliveryFreeAmount, MAX_MEMBERSHIP_AMOUNT);

  applyEach(form.plans, plan => {
    // These checks do not look at `active`, and they reject 0 too, so a plan cannot be free.
    for (const field of [plan.months, plan.price, plan.discountedPrice])
      validate(field, ({ value }) => missingIf(!value()));
    max(plan.months, MAX_PLAN_MONTHS);
    max(plan.price, MAX_MEMBERSHIP_AMOUNT);
    // The filter also finds the row itself, hence more than 1. Two plans of 3 months give 2, and
    // both rows show the error.
    validate(plan.months, ({ value, valueOf }) =>
      valueOf(form.plans).filter(({ months }) => months === value()).length > 1
        ? { kind: 'duplicate', message: 'MEMBERSHIP_SETTINGS.duplicate_plan' }
        : undefined,
    );
    // Equal prices pass. An empty price counts as 0 here, so a discounted price of 5 then reports
    // this error besides the missing price.
    validate(plan.discountedPrice, ({ value, valueOf }) =>
      Number(value()) > Number(valueOf(plan.price))
        ? { kind: 'max', message: 'MEMBERSHIP_SETTINGS.discounted_price_greater' }
        : undefined,
    );
  });
};

export const toSettings = (form: MembershipForm): MembershipSettings & { plans: MembershipPlan[] } => ({
  ...form,
  name: form.name.trim(),
  discount: form.discount ?? 0,
  maxDiscount: form.maxDiscount ?? 0,
  deliveryFreeAmount: form.deliveryFreeAmount ?? 0,
  plans: form.plans.map(({ months, price, discountedPrice }) => ({
    months: months ?? 0,
    price: price ?? 0,
    discountedPrice: discountedPrice ?? 0,
  })),
});
