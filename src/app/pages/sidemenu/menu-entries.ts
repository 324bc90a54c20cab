import type { Screens } from '#app/platform/navigation/screens';
import type { MenuFeatures } from './menu-features.ts';

/** What the menu hangs on: who opens it, and what the shop has at that moment. */
export interface MenuContext extends MenuFeatures {
  role: string;
  isSignedIn: boolean;
  /** The names of the screens that a manager was granted. */
  permissions: readonly string[];
}

export interface MenuEntry {
  icon: string;
  label: string;
  /** Stands behind the label: "Call Velmora". */
  name?: (menu: MenuContext) => string | undefined;
  /** The screen that it opens, and with which it appears. */
  route?: string;
  /** Leads out of the app. */
  href?: (menu: MenuContext) => string | undefined;
  /** Opens in its place, and leads to that screen by what is in it. */
  tree?: 'categories' | 'brands';
  /** Screens that its own screen lists; without any it is not needed. */
  screens?: readonly MenuEntry[];
  /** Only for people who are signed in. */
  signedIn?: true;
  /** Guests are asked to sign in first. */
  asksToSignIn?: true;
  /** Managers see it when they were granted the screen. */
  granted?: true;
  /** Only while the shop has it. */
  needs?: keyof MenuFeatures;
  when?: (menu: MenuContext) => boolean;
}

const shop: MenuEntry = { icon: 'storefront-outline', label: 'SIDEMENU.shop', route: 'tabs' };
const chat: MenuEntry = {
  icon: 'chatbubbles-outline',
  label: 'SIDEMENU.chat',
  route: 'tabs/tabs/chat-bot',
  asksToSignIn: true,
};
const profile: MenuEntry = {
  icon: 'person-outline',
  label: 'SIDEMENU.profile',
  route: 'profile',
  signedIn: true,
};
const call: MenuEntry = {
  icon: 'call-outline',
  label: 'SIDEMENU.call',
  name: ({ storeName }) => storeName,
  href: ({ storeInfo }) => `tel:${storeInfo?.storePhone ?? ''}`,
};
/** It opens no screen, but what the phone has for sharing. */
export const share: MenuEntry = {
  icon: 'share-social-outline',
  label: 'SIDEMENU.share',
  needs: 'storeLink',
};

const forShoppers: readonly MenuEntry[] = [
  { icon: 'home-outline', label: 'SIDEMENU.home', route: 'tabs' },
  chat,
  { icon: 'grid-outline', label: 'SIDEMENU.categories', route: 'shop', tree: 'categories' },
  {
    icon: 'pricetag-outline',
    label: 'SIDEMENU.brands',
    route: 'shop',
    tree: 'brands',
    when: ({ brands = [] }) => brands.length > 0,
  },
  { icon: 'pricetags-outline', label: 'SIDEMENU.offers', route: 'tabs/tabs/all-offers' },
  {
    icon: 'construct-outline',
    label: 'SIDEMENU.services',
    route: 'user-services',
    signedIn: true,
    needs: 'isServiceActive',
  },
  {
    icon: 'cube-outline',
    label: 'SIDEMENU.my_orders',
    route: 'tabs/tabs/user-order-history',
    signedIn: true,
  },
  { icon: 'cart-outline', label: 'SIDEMENU.my_cart', route: 'user-cart', signedIn: true },
  { icon: 'heart-outline', label: 'SIDEMENU.my_wishlist', route: 'user-wishlist', signedIn: true },
  {
    icon: 'wallet-outline',
    label: 'SIDEMENU.my_wallet',
    route: 'user-wallet',
    signedIn: true,
    needs: 'isWalletActive',
  },
  {
    icon: 'repeat',
    label: 'SIDEMENU.my_subscriptions',
    route: 'user-subscriptions',
    signedIn: true,
    needs: 'subscriptionFeature',
  },
  { icon: 'location-outline', label: 'SIDEMENU.my_addresses', route: 'user-addresses', signedIn: true },
  {
    icon: 'ribbon-outline',
    label: 'SIDEMENU.my_membership',
    route: 'membership',
    signedIn: true,
    needs: 'isMembership',
  },
  {
    icon: 'bicycle-outline',
    label: 'SIDEMENU.pick_and_drop',
    route: 'pick-and-drop',
    signedIn: true,
    needs: 'pickDropActive',
  },
  {
    icon: 'calendar-outline',
    label: 'SIDEMENU.my_bookings',
    route: 'appointment-bookings',
    signedIn: true,
    needs: 'appointmentFeature',
  },
  profile,
  { icon: 'language-outline', label: 'SIDEMENU.language_settings', route: 'select-language' },
  {
    icon: 'link-outline',
    label: 'SIDEMENU.connect_us_on',
    name: ({ storeInfo }) => storeInfo?.externalContact?.name,
    href: ({ storeInfo }) => storeInfo?.externalContact?.link,
    when: ({ storeInfo }) => !!storeInfo?.externalContact?.name && !!storeInfo.externalContact.link,
  },
  { ...call, when: ({ storeInfo }) => !!storeInfo?.storePhone },
  { icon: 'information-circle-outline', label: 'SIDEMENU.about_us', route: 'about-us' },
  { icon: 'mail-outline', label: 'SIDEMENU.contact', route: 'contact' },
  { icon: 'help-circle-outline', label: 'SIDEMENU.faq', route: 'faq', needs: 'hasFaq' },
  {
    ...share,
    when: ({ isSignedIn, isReferralActive }) => !isSignedIn || !isReferralActive,
  },
  {
    icon: 'gift-outline',
    label: 'SIDEMENU.share_and_earn',
    route: 'user-referral',
    signedIn: true,
    needs: 'referralFeature',
    when: ({ isReferralActive }) => isReferralActive === true,
  },
  { icon: 'chatbox-outline', label: 'SIDEMENU.feedback', route: 'user-feedback', signedIn: true },
  { icon: 'document-text-outline', label: 'SIDEMENU.terms_and_privacy', route: 'select-policy' },
];

/** What no entry of the menu leads to; the page of settings lists them. */
export const settingsScreens: readonly MenuEntry[] = [
  { icon: 'storefront-outline', label: 'SIDEMENU.shop', route: 'admin-settings' },
  { icon: 'card-outline', label: 'ADMIN_PAYMENT_SETTINGS.header_text', route: 'admin-payment-settings' },
  { icon: 'bicycle-outline', label: 'DELIVERY_SETTINGS.header_text', route: 'delivery-settings' },
  { icon: 'location-outline', label: 'ALL_REGIONS.header_text', route: 'all-regions' },
  { icon: 'people-outline', label: 'ALL_VENDORS.header_text', route: 'all-vendors' },
  { icon: 'wallet-outline', label: 'WALLET_SETTINGS.header_text', route: 'wallet-settings' },
  { icon: 'gift-outline', label: 'REFERRAL_SETTINGS.header_text', route: 'referral-settings' },
  { icon: 'ticket-outline', label: 'COUPON_CODES.header_text', route: 'coupon-codes' },
  { icon: 'trophy-outline', label: 'ADMIN_BEST_SELLERS.header_text', route: 'admin-best-sellers' },
  { icon: 'images-outline', label: 'ADMIN_BANNERS.header_text', route: 'admin-banners' },
  { icon: 'megaphone-outline', label: 'PROMO_POPUP_SETTINGS.header_text', route: 'promo-popup-settings' },
  { icon: 'videocam-outline', label: 'PROMO_VIDEO_SETTINGS.header_text', route: 'promo-video-settings' },
];

const administration: readonly MenuEntry[] = [
  { icon: 'chatbubbles-outline', label: 'SIDEMENU.messages', route: 'tabs/tabs/admin-home', granted: true },
  { icon: 'cube-outline', label: 'SIDEMENU.orders', route: 'tabs/tabs/admin-orders', granted: true },
  { icon: 'calendar-outline', label: 'SIDEMENU.appointments', route: 'admin-appointments' },
  {
    icon: 'stats-chart-outline',
    label: 'SIDEMENU.dashboard',
    route: 'dashboard',
    signedIn: true,
    granted: true,
  },
  {
    icon: 'clipboard-outline',
    label: 'SIDEMENU.service_requests',
    route: 'service-requests',
    granted: true,
  },
  shop,
  { icon: 'grid-outline', label: 'SIDEMENU.categories', route: 'admin-categories', granted: true },
  { icon: 'pricetag-outline', label: 'SIDEMENU.brands', route: 'all-brands', granted: true },
  { icon: 'basket-outline', label: 'SIDEMENU.products', route: 'admin-products', granted: true },
  { icon: 'construct-outline', label: 'SIDEMENU.services', route: 'all-services', granted: true },
  { ...profile, granted: true },
  { icon: 'people-outline', label: 'SIDEMENU.users', route: 'tabs/tabs/admin-allusers', granted: true },
  { icon: 'pricetags-outline', label: 'SIDEMENU.offers', route: 'offer-settings', granted: true },
  share,
  { icon: 'language-outline', label: 'SIDEMENU.languages', route: 'all-languages', granted: true },
  {
    icon: 'repeat',
    label: 'SIDEMENU.subscriptions',
    route: 'product-subscriptions',
    granted: true,
    needs: 'subscriptionFeature',
  },
  {
    icon: 'cash-outline',
    label: 'SIDEMENU.price_requests',
    route: 'price-requests',
    granted: true,
    needs: 'isPriceReqFeature',
  },
  { icon: 'pulse-outline', label: 'SIDEMENU.app_usage', route: 'app-usage', signedIn: true, granted: true },
  { icon: 'options-outline', label: 'SIDEMENU.filters', route: 'all-filters', signedIn: true, granted: true },
  {
    icon: 'ribbon-outline',
    label: 'SIDEMENU.membership',
    route: 'membership-settings',
    signedIn: true,
    granted: true,
    needs: 'isMembership',
  },
  { icon: 'help-circle-outline', label: 'SIDEMENU.help', route: 'help', granted: true },
  {
    icon: 'chatbox-outline',
    label: 'SIDEMENU.feedback',
    route: 'all-feedbacks',
    signedIn: true,
    granted: true,
  },
  {
    icon: 'document-text-outline',
    label: 'SIDEMENU.terms_and_privacy',
    route: 'admin-terms-settings',
    granted: true,
  },
  {
    icon: 'settings-outline',
    label: 'SIDEMENU.settings',
    route: 'all-settings',
    screens: settingsScreens,
    when: ({ role }) => role === 'admin',
  },
];

/** What the side menu offers to each role, from top to bottom. */
const entriesOf: Partial<Record<string, readonly MenuEntry[]>> = {
  user: forShoppers,
  admin: administration,
  manager: administration,
  deliveryAgent: [
    { icon: 'cube-outline', label: 'SIDEMENU.orders', route: 'tabs/tabs/delivery-orders' },
    {
      icon: 'bicycle-outline',
      label: 'SIDEMENU.pickup_orders',
      route: 'pickup-orders',
      needs: 'pickDropActive',
    },
    shop,
    profile,
    call,
  ],
  vendor: [
    { icon: 'cube-outline', label: 'SIDEMENU.orders', route: 'tabs/tabs/vendor-orders' },
    { icon: 'basket-outline', label: 'SIDEMENU.products', route: 'admin-products' },
    chat,
    { icon: 'settings-outline', label: 'SIDEMENU.settings', route: 'vendor-settings' },
    shop,
    profile,
    call,
  ],
};

type KnownScreens = Pick<Screens, 'has'>;

export function menuEntries(menu: MenuContext, screens: KnownScreens): readonly MenuEntry[] {
  const isGranted = ({ route = '' }: MenuEntry) =>
    menu.role !== 'manager' || menu.permissions.includes(route.split('/').at(-1)!);
  return withScreen(entriesOf[menu.role] ?? [], screens).filter(
    entry =>
      (menu.isSignedIn || !entry.signedIn) &&
      (!entry.granted || isGranted(entry)) &&
      (!entry.screens || withScreen(entry.screens, screens).length > 0) &&
      (!entry.needs || !!menu[entry.needs]) &&
      (entry.when?.(menu) ?? true),
  );
}

export const withScreen = (entries: readonly MenuEntry[], screens: KnownScreens) =>
  entries.filter(({ route }) => route === undefined || screens.has(route));
