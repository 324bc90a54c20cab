/**
 * How this shop behaves. The record is part of the app; the document settings/environment overrides it key by
 * key, so a whole feature is switched on or off there. Empty texts are ids and addresses of the shop's own
 * accounts: whoever runs the shop gives them in that document.
 */
export const builtInEnvironment = {
  production: true,
  /** The app's own backend. An empty databaseURL means: where the app itself was loaded from. */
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
  supportPhone: '+910000000000',
  showFooterLogo: true,
  appSharingImg: '',
  /** Days, delivery slots and deals begin and end by this clock, wherever phone and backend are. */
  timeZone: 'Asia/Kolkata',
  currencyCode: 'INR',
  taxType: 'GST',
  defaultCountryCode: '+91',
  /** Opens a conversation with the number that follows. */
  whatsappChat: 'https://api.whatsapp.com/send?phone=',
  /** Digits of a phone number without the country code. */
  phoneLength: 10,

  shopProductsLimit: 50,
  scrollLimit: 20,
  usersScrollLimit: 20,
  imagesLimit: 5,
  orderUploadedDocImgsLimit: 5,
  /** Hours between two messages to all shoppers. */
  broadcastLimit: 24,
  /** Products say how many are left from this stock on. */
  qtyLeft: 5,

  socialSigin: false,
  /** The shop's accounts with those who vouch for people: Google's two, Facebook's and Apple's. */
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
  /** Prices show only to those whom the administrator allowed to see them. */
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
  allOrderStatuses: ['Pending', 'Rejected', 'Confirmed', 'Cancelled', 'Dispatched', 'Delivered', 'Returned'],
  userSignature: false,
  deliveryFeature: false,
  isDeliveryBasedKm: false,
  isDeliveryBasedOnWeight: false,
  /** Milliseconds between two positions of an agent who is on the way. */
  timeToUpdateAgentLocation: 30_000,
  deliveryBikeurl: 'assets/img/delivery-bike.png',
  destinationMarkerUrl: 'assets/img/map-marker.png',
  /** A map maker's address of tiles, with {z}, {x} and {y} in it. An empty text means: the backend's own map. */
  mapTiles: '',
  /** Whose map that is. Most makers ask to be named on it. */
  mapCredit: '',
  /** Where the shop's videos are. */
  videoSite: 'https://www.youtube.com',

  razorpay: { description: 'Velmora Payment', currency: 'INR', image: '', theme: { color: '#F26B24' } },
  envPaytmActive: true,
  paytm: { CHANNEL_ID: 'WAP', WEBSITE: 'DEFAULT', INDUSTRY_TYPE_ID: 'Retail', ENVIRONMENT: 'production' },
  cashfree: { production: false },

  /** New web content is fetched at the start, without a visit to the app store. */
  codepush: false,
  LOGGLY_API_KEY: '',
};

export type EnvironmentConfig = typeof builtInEnvironment & {
  /** The language of somebody who has not chosen one. Only in settings/environment. */
  DEFAULT_APP_LANG?: string;
  /** Only in settings/environment. */
  productImageLimit?: number;
};

/** What the shop has set wins key by key, whatever its value; nested records count as one value. */
export const mergeEnvironment = (
  inUse: EnvironmentConfig,
  settings: Partial<EnvironmentConfig>,
): EnvironmentConfig => ({ ...inUse, ...settings });
