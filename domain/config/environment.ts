import { orderStatuses } from '../order/order-status.ts';
import type { PhoneLength } from '../user/phone-number.ts';

/**
 * The default configuration, bundled with the app. The document settings/environment overrides it key by key, which
 * is how features are turned on or off. Empty strings are ids and URLs of third-party accounts, which the shop's
 * operator sets in that document.
 */
export const builtInEnvironment = {
  production: true,
  /** The backend. An empty databaseURL means the origin that the app was loaded from. */
  cloudProject: {
    apiKey: '',
    authDomain: '',
    projectId: '',
    databaseURL: '',
    storageBucket: '',
    messagingSenderId: '',
    appId: '',
    measurementId: '',
  },

  storeName: 'Velmora',
  supportPhone: '',
  showFooterLogo: true,
  appSharingImg: '',
  /** The time zone of days, delivery slots and deals, regardless of where client and server are. */
  timeZone: 'Asia/Kolkata',
  currencyCode: 'INR',
  taxType: 'GST',
  defaultCountryCode: '+91',
  /** URL prefix that opens a chat with the phone number appended to it. */
  whatsappChat: 'https://api.whatsapp.com/send?phone=',
  /** Digits of a phone number without the country code: 10, or [10, 11] where the length varies. */
  phoneLength: 10 as PhoneLength,

  shopProductsLimit: 50,
  scrollLimit: 20,
  usersScrollLimit: 20,
  imagesLimit: 5,
  orderUploadedDocImgsLimit: 5,
  /** Minimum hours between two broadcast messages. */
  broadcastLimit: 24,
  /** Products show their remaining stock at or below this quantity. */
  qtyLeft: 5,

  socialSigin: false,
  /** Client ids for social sign-in: Google (web and iOS), Facebook and Apple. */
  webClientId: '',
  iosClientId: '',
  facebook: { appId: '', clientToken: '' },
  apple: { clientId: '' },
  appAccessOnApproval: false,

  defaultProductView: 'list' as 'list' | 'grid',
  productSharing: true,
  shareCatalogue: false,
  productRatings: false,
  limitedTimeDeal: false,
  priceForRetail: false,
  /** Prices are visible only to users approved by an administrator. */
  priceReqFeature: false,
  RFQFeature: false,
  ALGOLIA_APP_ID: '',
  /** Guests may search. */
  openAlgoliaSearch: false,

  multiRegion: false,
  multiVendor: false,
  membership: false,
  subscriptionFeature: false,
  appointmentFeature: false,
  referralFeature: false,
  resellingFeature: false,
  pickDrop: false,

  orderIdPrefix: 'ORD',
  allOrderStatuses: orderStatuses,
  userSignature: false,
  deliveryFeature: false,
  isDeliveryBasedKm: false,
  isDeliveryBasedOnWeight: false,
  /** Milliseconds between location updates of an agent during a delivery. */
  timeToUpdateAgentLocation: 30_000,
  deliveryBikeurl: 'assets/img/delivery-bike.png',
  destinationMarkerUrl: 'assets/img/map-marker.png',
  /** A map provider's tile URL template, with {z}, {x} and {y}. Without one, only the sandbox has maps. */
  mapTiles: '',
  /** The map attribution, which most providers require. */
  mapCredit: '',
  /** The site that hosts the shop's videos. */
  videoSite: 'https://www.youtube.com',

  /** An empty description means the shop's name. */
  razorpay: { description: '', currency: 'INR', image: '', theme: { color: '#F26B24' } },
  envPaytmActive: true,
  paytm: { CHANNEL_ID: 'WAP', WEBSITE: 'DEFAULT', INDUSTRY_TYPE_ID: 'Retail', ENVIRONMENT: 'production' },
  cashfree: { production: false },

  /** Download web updates at startup, without an app store release. */
  codepush: false,
  LOGGLY_API_KEY: '',
};
Object.freeze(builtInEnvironment); // shared by everything that has no settings of its own

export type EnvironmentConfig = typeof builtInEnvironment & {
  /** The language for users who have not chosen one. Only in settings/environment. */
  DEFAULT_APP_LANG?: string;
  /** Only in settings/environment. */
  productImageLimit?: number;
};

/** Shallow merge: each key in `settings` overrides the current value, and nested objects are replaced whole. */
export const mergeEnvironment = (
  current: EnvironmentConfig,
  settings: Partial<EnvironmentConfig>,
): EnvironmentConfig => ({ ...current, ...settings });
