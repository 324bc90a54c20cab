/** What the shop tells of itself, settings/store. Everybody may read it, so it holds no secret. */
export interface StoreSettings {
  storeName: string;
  storePhone: string;
  /** The first message in everybody's conversation with the shop. */
  welcomeMsg: string;
  /** Stands above everything on the home tab, while it is not empty. */
  notificationMessage?: string;
  /** The shop in a few words, as rich text. */
  storeInfo?: string;
  allowStoreInfo?: boolean;
  /** Which questions a new shopper is asked. Replaces the app's own choice whole; a missing switch is off. */
  loginPopup?: LoginPopupSettings;
}

export interface LoginPopupSettings {
  name?: boolean;
  email?: boolean;
  dob?: boolean;
  gst?: boolean;
  /** One question of the shop's own. */
  custom?: { active: boolean; name: string };
}
