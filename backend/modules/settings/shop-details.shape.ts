import type { CouponSettings } from '#domain/coupon/coupon';
import type { HelpTopic } from '#domain/help/help-topic';
import type { FreeProductLimit } from '#domain/order/free-product-offer';
import type { StateCode } from '#domain/region/state-code';
import type { ContactSettings } from '#domain/settings/contact-settings';
import type { AllFieldValidators } from '#backend/engine/access/field-rules';
import type { RecordShape } from '#backend/engine/access/record-shape';
import {
  isAmount,
  isBoolean,
  isFilledText,
  isNumber,
  isRichText,
  isText,
  listOf,
  objectOf,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';
import { isCoordinate } from './store.rules.ts';

/* Settings that only the command line writes. */

/** settings/contactUs */
export const contactFields: AllFieldValidators<ContactSettings> = {
  location: objectWith({ active: isBoolean, lat: isCoordinate(90), lng: isCoordinate(180) }),
  address: listOf(objectWith({ heading: isText, address: isText, phoneNo: isText, email: isText })),
  faq: listOf(objectWith({ quest: isText, ans: isRichText })),
};

/** settings/states */
export const stateFields: AllFieldValidators<{ codes?: StateCode[] }> = {
  codes: listOf(objectOf<StateCode>({ state: isText, code: isText }), 1000),
};

/** features/coupons */
export const couponSettingsFields: AllFieldValidators<CouponSettings> = { showAllCoupons: isBoolean };

/** settings/freeProductsLimit/limits/{id} */
export const freeProductShape: RecordShape<FreeProductLimit> = {
  fields: {
    active: isBoolean,
    orderAmount: isAmount,
    perUser: isAmount,
    product: objectWith({ id: isFilledText(1000), type: oneOf('single', 'variant'), variant: isText }),
  },
  mandatory: ['active', 'orderAmount', 'perUser', 'product'],
};

/** help/{id} */
export const helpShape: RecordShape<HelpTopic> = {
  fields: {
    title: isText,
    video: objectWith({ english: optional(isText), hindi: optional(isText) }),
    order: isNumber,
  },
  mandatory: ['title', 'order'],
};
