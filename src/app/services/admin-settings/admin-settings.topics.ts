import type { StateCode } from '#domain/region/state-code';
import type { StoreSettings } from '#domain/settings/store-settings';

export interface AdminSettingsTopics {
  'admin-settings:getSettingsData': [];
  /** Undefined as long as the shop has saved no settings. */
  'admin-settings:publishSettingsData': [store: StoreSettings | undefined];
  /** Renews the phone's copy, "storeInfo". Nothing is published. */
  'admin-settings:getStoreInfo': [];
  'admin-settings:getStatesData': [];
  'admin-settings:publishStatesData': [states: readonly StateCode[]];
}
