import { isAdmin } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Settings = Record<string, unknown>;

/** settings/store: public; every client caches it. */
export const storeRules = {
  view: publicView,
  ...settingsWriteRules<Settings>(
    isAdmin,
    [
      'storeName',
      'storePhone',
      'welcomeMsg',
      'allowComment',
      'commentMsg',
      'allowStoreInfo',
      'storeInfo',
      'storeAddress',
      'facebookUrl',
      'twitterUrl',
      'instagramUrl',
      'youtubeUrl',
      'shopInactive',
      'inactiveMsg',
      'offerMsg',
      'externalContact',
    ],
    [
      'loginPopup',
      'extraCharge',
      'allowImageUpload',
      'notificationMessage',
      'whatsappNumber',
      'cancelTimeForUser',
    ],
  ),
} satisfies Rules<Settings>;

/** settings/app: the app store links and the required app version. */
export const appRules = {
  view: publicView,
  ...settingsWriteRules<Settings>(
    isAdmin,
    ['appStoreUrl', 'playstoreUrl'],
    ['appPackageName', 'appVersion', 'forceUpdate'],
  ),
} satisfies Rules<Settings>;
