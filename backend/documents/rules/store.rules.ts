import { isAdmin } from '../caller.ts';
import { saves } from './fields.ts';
import { everybody, type Rules } from './rules.ts';

type Settings = Record<string, unknown>;

/** settings/store: every phone keeps a copy of it. */
export const storeRules = {
  view: everybody,
  ...saves<Settings>(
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

/** settings/app: where the app can be had, and which version phones must run. */
export const appRules = {
  view: everybody,
  ...saves<Settings>(
    isAdmin,
    ['appStoreUrl', 'playstoreUrl'],
    ['appPackageName', 'appVersion', 'forceUpdate'],
  ),
} satisfies Rules<Settings>;
