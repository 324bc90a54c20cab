import type { EnvironmentConfig } from '#domain/config/environment';
import type { CartItem } from '#domain/cart/cart-item';
import type { WithId } from '#domain/cloud/values';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { ResolvedSection } from '#domain/page/resolved-section';
import type { SelectedRegion } from '#domain/region/selected-region';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';
import type { UserPlace } from '#domain/vendor/vendor';

/** Everything that the phone remembers between two starts, by its key. Whoever keeps more adds it here. */
export interface StoredValues {
  envConfig: EnvironmentConfig;
  /** The chosen language. */
  appLang: string;
  /** How the person likes lists of products. */
  defaultProductView: EnvironmentConfig['defaultProductView'];
  /** The tab that was open last. */
  tabsRoute: string;

  uid: string;
  userName: string;
  userPic: string;
  userRole: Role;
  userSubRole: string;
  /** Where checkout delivers to: the person's default, or the one picked last. */
  userDefaultAddress: Address | null;
  userBillingAddress: Address;
  showPrices: boolean;
  accessByAdmin: boolean;
  manager: ManagerPermissions;

  /** Names the phone to the push service. It outlives a sign-out until the backend has taken it from the person. */
  pushToken: string;

  storeInfo: StoreSettings;
  /** The front page as it was last, which the next start shows at once. */
  homePage: readonly ResolvedSection[];
  /** The shop asks for a newer app, which the app stores have under this name. */
  newUpdateAvailable: boolean;
  appPackageName: string;
  /** With it the phone searches; the backend renews it. */
  searchKey: { key: string; createdAt: Date };

  /** The shop delivers to the pincode that was asked for. */
  checkPincode: boolean;
  deliverySettings: Partial<DeliverySettings>;
  /** Null when the shop does not deliver where the phone is. */
  region: SelectedRegion | null;
  userPlace: UserPlace;

  wishlistProducts: readonly string[];
  /** What is being ordered: from the cart, or one product that somebody buys at once. */
  productsInCart: readonly WithId<CartItem>[];
  /** The cart stays as it is. */
  buyNowOrder: boolean;
  /** The id of an order that was sent, and not answered yet. */
  unsettledOrder: string;
}
