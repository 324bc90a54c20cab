import type { Brand } from '#domain/brand/brand';
import type { EnvironmentConfig } from '#domain/config/environment';
import type { CartItem } from '#domain/cart/cart-item';
import type { ProductPath } from '#domain/cart/product-path';
import type { messagesPath, TextMessage } from '#domain/chat/chat-message';
import type { OrderMessage, orderMessagesPath } from '#domain/chat/order-message';
import type { WithId } from '#domain/cloud/values';
import type { DeliveryMethod } from '#domain/delivery/delivery-methods';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { ResolvedSection } from '#domain/page/resolved-section';
import type { SelectedRegion } from '#domain/region/selected-region';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { SubscriptionDraft } from '#domain/subscription/subscription-request';
import type { TimeSlot } from '#domain/time/time-slot';
import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';
import type { UserPlace } from '#domain/vendor/vendor';

/** A chat text with its thread, as the chat shows it, and the fields that are written to the thread. */
export interface OutgoingText {
  thread: ReturnType<typeof messagesPath | typeof orderMessagesPath>;
  text: Pick<TextMessage, 'type' | 'author' | 'message'>;
  fields: OutgoingText['text'] | Omit<OrderMessage, 'createdAt'>;
}

/** What identifies a line of a checkout. A "buy now" line is not in the cart, and has no id. */
export interface CheckedOutLine {
  productId: string;
  id?: string;
  orderType?: string;
}

/** What the customer has chosen at the checkout. Whatever is missing has its default. */
export interface StoredChoices {
  /** The delivery address, such as that of a gift, in place of the default one. */
  address?: Address;
  /** The id of the delivery option. */
  deliveryOption?: string;
  method?: DeliveryMethod;
  time?: { day?: Date; slot?: TimeSlot };
  couponCode?: string;
  accountType?: 'personal' | 'business';
  customerGstNo?: string;
  /** The notes by line. */
  notes?: Readonly<Record<string, string>>;
}

interface KeptChoices {
  choices: StoredChoices;
  changedAt: Date;
}

/** The settings and features that affect the side menu. A value that could not be read is missing, and counts as disabled. */
export interface MenuFeatures {
  storeName?: string;
  storeInfo?: StoreSettings;
  /** The app store URL for this device's platform. */
  storeLink?: string;
  /** The brands visible to the customer. */
  brands?: readonly WithId<Brand>[];
  hasFaq?: boolean;
  isPriceReqFeature?: boolean;
  isMembership?: boolean;
  appointmentFeature?: boolean;
  isServiceActive?: boolean;
  isWalletActive?: boolean;
  subscriptionFeature?: boolean;
  /** The shop's own switch. Staff get their entry without it, because their page is where it is turned on. */
  isSubscriptionActive?: boolean;
  pickDropActive?: boolean;
  isReferralActive?: boolean;
  referralFeature?: boolean;
}

/** Every value that the device persists across launches, by key. Add new keys here. */
export interface StoredValues {
  envConfig: EnvironmentConfig;
  /** The chosen language. */
  appLang: string;
  /** The user's preferred product list layout. */
  defaultProductView: EnvironmentConfig['defaultProductView'];
  /** The tab that was open last. */
  tabsRoute: string;

  uid: string;
  userName: string;
  userPic: string;
  userRole: Role;
  userSubRole: string;
  userDefaultAddress: Address | null;
  userBillingAddress: Address | null;
  exclusiveObj: { exclusivity: boolean; category: boolean; categoryId: string; categoryType: string };
  showPrices: boolean;
  accessByAdmin: boolean;
  manager: ManagerPermissions;

  /** The user whose referral link opened the app last. It counts only if the next sign-in registers a new user. */
  referrer: { userId: string };

  /** The device's push token. Kept after sign-out until the server has unregistered it. */
  pushToken: string;
  /** The images of chat messages that are still being uploaded, as data URLs by message id. */
  unsavedImages: Readonly<Record<string, readonly string[]>>;
  /** The chat texts that the server has not stored yet, by message id. */
  outgoingTexts: Readonly<Record<string, OutgoingText>>;

  storeInfo: StoreSettings;
  /** What decides about the entries of the side menu, shown immediately at the next launch. */
  menuFeatures: MenuFeatures;
  /** The cached home page, shown immediately at the next launch. */
  homePage: readonly ResolvedSection[];
  /** Whether the shop requires an app update, and the app's package name in the stores. */
  newUpdateAvailable: boolean;
  appPackageName: string;
  appUrls: { appStoreUrl: string; playstoreUrl: string };
  /** The cached search API key. The server issues new ones. */
  searchKey: { key: string; createdAt: Date };

  /** The shop delivers to the pincode that the user entered. */
  checkPincode: boolean;
  deliverySettings: Partial<DeliverySettings>;
  /** Null if the shop does not deliver to the device's location. */
  region: SelectedRegion | null;
  userPlace: UserPlace;

  /** The order numbers in a delivery agent's working list, the latest first. */
  deliveryAgentOrdersList: readonly number[];

  wishlistProducts: readonly string[];
  /**
   * The items being checked out: the cart, or a single "buy now" product. Missing once the cart has been ordered, which other
   * tabs then do not order again. Empty after a "buy now" order.
   */
  productsInCart: readonly WithId<CartItem>[];
  /** By what they are for: "cart", "quotation", or the id of a product that is bought without them. */
  [choices: `choices/${string}`]: KeptChoices;
  /** The paths of ordered items that may still be in their user's cart. Kept after sign-out until they are deleted. */
  orderedCartItems: readonly string[];
  /** The paths of the products in the cart. The next start reads them together with the cart, so that its price is known sooner. */
  cartProducts: readonly ProductPath[];
  /** The plan of the direct subscription checkout, which starts one subscription for each `requestId`. */
  subData: SubscriptionDraft & { requestId: string };
  /**
   * The submitted order of each user, by uid, whose response has not arrived yet. Kept after sign-out, because its items are
   * still in the cart.
   */
  unsettledOrders: Readonly<Record<string, { id: string; products: readonly CheckedOutLine[] }>>;
}
