import type { AppSettings } from '#domain/settings/shop-documents';
import type { LoginPopupSettings, StoreSettings } from '#domain/settings/store-settings';
import { isAdmin } from '#backend/engine/access/caller';
import { preserved, settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import {
  isBoolean,
  isRichText,
  isText,
  nullable,
  objectOf,
  objectWith,
  optional,
} from '#backend/engine/access/validators';
import { isExtraCharge } from '../payments/payment.rules.ts';

export const isCoordinate = (maxDegrees: number) =>
  nullable(value => typeof value === 'number' && Math.abs(value) <= maxDegrees);

/** settings/store: public; every client caches it. */
export const storeRules = {
  view: publicView,
  ...settingsWriteRules<StoreSettings>(isAdmin, {
    storeName: isText,
    storePhone: isText,
    welcomeMsg: isText,
    allowComment: isBoolean,
    commentMsg: isText,
    allowStoreInfo: isBoolean,
    storeInfo: isRichText,
    storeAddress: objectWith({
      address: optional(isText),
      city: optional(isText),
      state: optional(isText),
      stateCode: optional(isText),
      lat: optional(isCoordinate(90)),
      lng: optional(isCoordinate(180)),
    }),
    facebookUrl: isText,
    twitterUrl: isText,
    instagramUrl: isText,
    youtubeUrl: isText,
    shopInactive: isBoolean,
    inactiveMsg: isText,
    offerMsg: isRichText,
    externalContact: objectWith({ name: optional(isText), link: optional(isText) }),
    loginPopup: preserved(
      objectOf<LoginPopupSettings>({
        name: optional(isBoolean),
        email: optional(isBoolean),
        dob: optional(isBoolean),
        gst: optional(isBoolean),
        custom: optional(objectWith({ active: isBoolean, name: isText })),
      }),
    ),
    extraCharge: preserved(isExtraCharge),
    allowImageUpload: preserved(
      objectWith({ isActive: isBoolean, name: isText, isMandatory: optional(isBoolean) }),
    ),
    notificationMessage: preserved(isText),
    whatsappNumber: preserved(isText),
    cancelTimeForUser: preserved(value => value === '' || (isText(value) && /^\d+:\d+$/.test(String(value)))),
  }),
} satisfies Rules<StoreSettings>;

/** settings/app: the app store links and the required app version. */
export const appRules = {
  view: publicView,
  ...settingsWriteRules<AppSettings>(isAdmin, {
    appStoreUrl: isText,
    playstoreUrl: isText,
    appPackageName: preserved(isText),
    appVersion: preserved(isText),
    forceUpdate: preserved(isBoolean),
  }),
} satisfies Rules<AppSettings>;
