import type { EnvironmentConfig } from '#domain/config/environment';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import type { SelectedRegion } from '#domain/region/selected-region';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { Address } from '#domain/user/address';
import type { ManagerPermissions } from '#domain/user/manager-permissions';
import type { Role } from '#domain/user/role';

/** Everything that the phone remembers between two starts, by its key. Whoever keeps more adds it here. */
export interface StoredValues {
  envConfig: EnvironmentConfig;
  /** The chosen language. */
  appLang: string;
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
  /** With it the phone searches; the backend renews it. */
  searchKey: { key: string; createdAt: Date };

  /** The shop delivers to the pincode that was asked for. */
  checkPincode: boolean;
  deliverySettings: DeliverySettings;
  /** Null when the shop does not deliver where the phone is. */
  region: SelectedRegion | null;
}
