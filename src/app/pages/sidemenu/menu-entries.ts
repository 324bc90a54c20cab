import { managerPermissions, type ManagerPermission } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';
import type { LabelKey } from '#app/platform/labels/label-keys';
import type { StatelessPath } from '#app/platform/navigation/page-navigation';
import type { MenuFeatures } from '#app/platform/storage/stored-values';

/** Everything the menu depends on: the current user and the enabled features. */
export interface MenuContext extends MenuFeatures {
  role: Role;
  isSignedIn: boolean;
  /** Empty unless the user is a manager. */
  permissions: readonly ManagerPermission[];
}

interface EntryOptions {
  icon: string;
  /** The route to open. */
  route?: StatelessPath;
  /** An external link. */
  href?: (menu: MenuContext) => string | undefined;
  /** Hidden from guests. */
  requiresSignIn?: true;
  /** Shown to guests, but opens the sign-in for them. */
  promptsSignIn?: true;
  /** Shown only while this feature is enabled. */
  requiresFeature?: keyof MenuFeatures;
  when?: (menu: MenuContext) => boolean;
  /** Shares the link to the app instead of opening a page. */
  opensShareSheet?: true;
}

export interface PlainEntry extends EntryOptions {
  label: LabelKey;
  name?: undefined;
  /** Expands in place to a list whose items open the route. */
  tree?: 'categories' | 'brands';
}

/** An entry whose label contains a name: "Call Velmora". */
interface NamedEntry extends EntryOptions {
  label: 'SIDEMENU.call' | 'SIDEMENU.connect_us_on';
  name: (menu: MenuContext) => string | undefined;
  tree?: undefined;
}

export type MenuEntry = PlainEntry | NamedEntry;

const shop: MenuEntry = { icon: 'storefront-outline', label: 'SIDEMENU.shop', route: 'tabs' };
const chat: MenuEntry = {
  icon: 'chatbubbles-outline',
  label: 'SIDEMENU.chat',
  route: 'tabs/tabs/chat-bot',
  promptsSignIn: true,
};
const profile: MenuEntry = {
  icon: 'person-outline',
  label: 'SIDEMENU.profile',
  route: 'profile',
  requiresSignIn: true,
};
const call: MenuEntry = {
  icon: 'call-outline',
  label: 'SIDEMENU.call',
  name: ({ storeName }) => storeName,
  href: ({ storeInfo }) => `tel:${storeInfo?.storePhone ?? ''}`,
};
const share: MenuEntry = {
  icon: 'share-social-outline',
  label: 'SIDEMENU.share',
  opensShareSheet: true,
  requiresFeature: 'storeLink',
};

const customerEntries: readonly MenuEntry[] = [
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
    requiresSignIn: true,
    requiresFeature: 'isServiceActive',
  },
  {
    icon: 'cube-outline',
    label: 'SIDEMENU.my_orders',
    route: 'tabs/tabs/user-order-history',
    requiresSignIn: true,
  },
  { icon: 'cart-outline', label: 'SIDEMENU.my_cart', route: 'user-cart', requiresSignIn: true },
  { icon: 'heart-outline', label: 'SIDEMENU.my_wishlist', route: 'user-wishlist', requiresSignIn: true },
  {
    icon: 'wallet-outline',
    label: 'SIDEMENU.my_wallet',
    route: 'user-wallet',
    requiresSignIn: true,
    requiresFeature: 'isWalletActive',
  },
  {
    icon: 'repeat',
    label: 'SIDEMENU.my_subscriptions',
    route: 'user-subscriptions',
    requiresSignIn: true,
    requiresFeature: 'isSubscriptionActive',
  },
  { icon: 'location-outline', label: 'SIDEMENU.my_addresses', route: 'user-addresses', requiresSignIn: true },
  {
    icon: 'ribbon-outline',
    label: 'SIDEMENU.my_membership',
    route: 'membership',
    requiresSignIn: true,
    requiresFeature: 'isMembership',
  },
  {
    icon: 'bicycle-outline',
    label: 'SIDEMENU.pick_and_drop',
    route: 'pick-and-drop',
    requiresSignIn: true,
    requiresFeature: 'pickDropActive',
  },
  {
    icon: 'calendar-outline',
    label: 'SIDEMENU.my_bookings',
    route: 'appointment-bookings',
    requiresSignIn: true,
    requiresFeature: 'appointmentFeature',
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
  { icon: 'help-circle-outline', label: 'SIDEMENU.faq', route: 'faq', requiresFeature: 'hasFaq' },
  {
    ...share,
    when: ({ isSignedIn, isReferralActive }) => !isSignedIn || !isReferralActive,
  },
  {
    icon: 'gift-outline',
    label: 'SIDEMENU.share_and_earn',
    route: 'user-referral',
    requiresSignIn: true,
    requiresFeature: 'referralFeature',
    when: ({ isReferralActive }) => isReferralActive === true,
  },
  { icon: 'chatbox-outline', label: 'SIDEMENU.feedback', route: 'user-feedback', requiresSignIn: true },
  { icon: 'document-text-outline', label: 'SIDEMENU.terms_and_privacy', route: 'select-policy' },
];

/** Pages that have no side menu entry and are listed on the settings page instead. */
export const settingsScreens: readonly PlainEntry[] = [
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
  { icon: 'help-circle-outline', label: 'SUPPORT.header_text', route: 'support' },
];

/**
 * The entries of administrators and managers, in display order. A manager needs the permission that an entry is named
 * after.
 */
const staffEntries: Record<
  ManagerPermission | 'admin-appointments' | 'shop' | 'share' | 'all-settings',
  MenuEntry
> = {
  'admin-home': {
    icon: 'chatbubbles-outline',
    label: 'SIDEMENU.messages',
    route: 'tabs/tabs/admin-home',
  },
  'admin-orders': {
    icon: 'cube-outline',
    label: 'SIDEMENU.orders',
    route: 'tabs/tabs/admin-orders',
  },
  'admin-appointments': {
    icon: 'calendar-outline',
    label: 'SIDEMENU.appointments',
    route: 'admin-appointments',
  },
  dashboard: {
    icon: 'stats-chart-outline',
    label: 'SIDEMENU.dashboard',
    route: 'dashboard',
    requiresSignIn: true,
  },
  'service-requests': {
    icon: 'clipboard-outline',
    label: 'SIDEMENU.service_requests',
    route: 'service-requests',
  },
  shop,
  'admin-categories': { icon: 'grid-outline', label: 'SIDEMENU.categories', route: 'admin-categories' },
  'all-brands': { icon: 'pricetag-outline', label: 'SIDEMENU.brands', route: 'all-brands' },
  'admin-products': { icon: 'basket-outline', label: 'SIDEMENU.products', route: 'admin-products' },
  'all-services': { icon: 'construct-outline', label: 'SIDEMENU.services', route: 'all-services' },
  profile,
  'admin-allusers': {
    icon: 'people-outline',
    label: 'SIDEMENU.users',
    route: 'tabs/tabs/admin-allusers',
  },
  'offer-settings': { icon: 'pricetags-outline', label: 'SIDEMENU.offers', route: 'offer-settings' },
  share,
  'all-languages': { icon: 'language-outline', label: 'SIDEMENU.languages', route: 'all-languages' },
  'product-subscriptions': {
    icon: 'repeat',
    label: 'SIDEMENU.subscriptions',
    route: 'product-subscriptions',
    requiresFeature: 'subscriptionFeature',
  },
  'price-requests': {
    icon: 'cash-outline',
    label: 'SIDEMENU.price_requests',
    route: 'price-requests',
    requiresFeature: 'isPriceReqFeature',
  },
  'app-usage': {
    icon: 'pulse-outline',
    label: 'SIDEMENU.app_usage',
    route: 'app-usage',
    requiresSignIn: true,
  },
  'all-filters': {
    icon: 'options-outline',
    label: 'SIDEMENU.filters',
    route: 'all-filters',
    requiresSignIn: true,
  },
  'membership-settings': {
    icon: 'ribbon-outline',
    label: 'SIDEMENU.membership',
    route: 'membership-settings',
    requiresSignIn: true,
    requiresFeature: 'isMembership',
  },
  help: { icon: 'help-circle-outline', label: 'SIDEMENU.help', route: 'help' },
  'all-feedbacks': {
    icon: 'chatbox-outline',
    label: 'SIDEMENU.feedback',
    route: 'all-feedbacks',
    requiresSignIn: true,
  },
  'admin-terms-settings': {
    icon: 'document-text-outline',
    label: 'SIDEMENU.terms_and_privacy',
    route: 'admin-terms-settings',
  },
  'all-settings': {
    icon: 'settings-outline',
    label: 'SIDEMENU.settings',
    route: 'all-settings',
    when: ({ role }) => role === 'admin',
  },
};

/** The side menu of each role, in display order. */
export const entriesByRole: Readonly<Record<Role, readonly MenuEntry[]>> = {
  user: customerEntries,
  admin: Object.values(staffEntries),
  manager: Object.values(staffEntries),
  deliveryAgent: [
    { icon: 'cube-outline', label: 'SIDEMENU.orders', route: 'tabs/tabs/delivery-orders' },
    {
      icon: 'bicycle-outline',
      label: 'SIDEMENU.pickup_orders',
      route: 'pickup-orders',
      requiresFeature: 'pickDropActive',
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

export function menuEntries(menu: MenuContext): readonly MenuEntry[] {
  const lacksPermission = (entry: MenuEntry) =>
    menu.role === 'manager' &&
    managerPermissions.some(name => staffEntries[name] === entry && !menu.permissions.includes(name));
  // An operator can store a role that does not exist.
  return (entriesByRole[menu.role] ?? []).filter(
    entry =>
      (menu.isSignedIn || !entry.requiresSignIn) &&
      !lacksPermission(entry) &&
      (!entry.requiresFeature || !!menu[entry.requiresFeature]) &&
      (entry.when?.(menu) ?? true),
  );
}
