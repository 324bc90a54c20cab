import type { PaymentExtraCharge } from './payment-settings.ts';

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
  /** A box for a note at each product of an order, with this text in it. */
  allowComment?: boolean;
  commentMsg?: string;
  storeAddress?: StoreAddress;
  facebookUrl?: string;
  twitterUrl?: string;
  instagramUrl?: string;
  youtubeUrl?: string;
  /** Nobody can order for now, and reads this instead. */
  shopInactive?: boolean;
  inactiveMsg?: string;
  /** Rich text above the coupons of an order. */
  offerMsg?: string;
  externalContact?: { name: string; link: string };
  /** Without the country code. */
  whatsappNumber?: string;
  /** Minutes and seconds in which shoppers may cancel: "30:00". Missing: no limit. */
  cancelTimeForUser?: string;
  /** On every order. */
  extraCharge?: PaymentExtraCharge;
  /** A document that orders need, such as a prescription. */
  allowImageUpload?: { isActive: boolean; name: string; isMandatory: boolean };
  /** Which questions a new shopper is asked. Replaces the app's own choice whole; a missing switch is off. */
  loginPopup?: LoginPopupSettings;
}

export interface StoreAddress {
  address: string;
  city: string;
  state: string;
  stateCode: string;
  lat: number | null;
  lng: number | null;
}

export interface LoginPopupSettings {
  name?: boolean;
  email?: boolean;
  dob?: boolean;
  gst?: boolean;
  /** One question of the shop's own. */
  custom?: { active: boolean; name: string };
}
