import type { PaymentExtraCharge } from './payment-settings.ts';

/** General store settings, settings/store. Publicly readable, so it must not contain secrets. */
export interface StoreSettings {
  storeName: string;
  storePhone: string;
  /** The first message in every user's chat. */
  welcomeMsg: string;
  /** Shown at the top of the home tab unless empty. */
  notificationMessage?: string;
  /** A short description of the shop, as rich text. */
  storeInfo?: string;
  allowStoreInfo?: boolean;
  /** Lets customers add a note to each product of an order. `commentMsg` is the placeholder. */
  allowComment?: boolean;
  commentMsg?: string;
  storeAddress?: Partial<StoreAddress>;
  facebookUrl?: string;
  twitterUrl?: string;
  instagramUrl?: string;
  youtubeUrl?: string;
  /** Ordering is disabled, and customers see `inactiveMsg` instead. */
  shopInactive?: boolean;
  inactiveMsg?: string;
  /** Rich text shown above the coupon list at checkout. */
  offerMsg?: string;
  externalContact?: { name?: string; link?: string };
  /** Without the country code. */
  whatsappNumber?: string;
  /** The customer's cancellation window, as minutes:seconds, e.g. "30:00". Missing: no limit. */
  cancelTimeForUser?: string;
  /** Added to every order. */
  extraCharge?: PaymentExtraCharge;
  /** A document to upload with each order, such as a prescription. */
  allowImageUpload?: { isActive: boolean; name: string; isMandatory: boolean };
  /** The fields that a new customer is asked for. Replaces the defaults entirely; a missing flag is off. */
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
  /** One custom field defined by the shop. */
  custom?: { active: boolean; name: string };
}

/** Whether every order must come with an uploaded document, such as a prescription. */
export const isDocumentMandatory = ({ allowImageUpload }: Partial<StoreSettings>): boolean =>
  !!allowImageUpload?.isActive && allowImageUpload.isMandatory;
