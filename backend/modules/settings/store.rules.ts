import type { AppSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { isAdmin } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import {
  isBoolean,
  isRichText,
  isText,
  nullable,
  objectWith,
  optional,
} from '#backend/engine/access/validators';

const isCoordinate = (maxDegrees: number) =>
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
    loginPopup: 'preserved',
    extraCharge: 'preserved',
    allowImageUpload: 'preserved',
    notificationMessage: 'preserved',
    whatsappNumber: 'preserved',
    cancelTimeForUser: 'preserved',
  }),
} satisfies Rules<StoreSettings>;

/** settings/app: the app store links and the required app version. */
export const appRules = {
  view: publicView,
  ...settingsWriteRules<AppSettings>(isAdmin, {
    appStoreUrl: isText,
    playstoreUrl: isText,
    appPackageName: 'preserved',
    appVersion: 'preserved',
    forceUpdate: 'preserved',
  }),
} satisfies Rules<AppSettings>;
