/** Invoice images, settings/invoice. Each is a data URL or empty. */
export interface InvoiceSettings {
  signature: string;
  shopLogo: string;
}

/** App store settings, settings/app. Only the two URLs are editable in the app. */
export interface AppSettings {
  appStoreUrl: string;
  playstoreUrl: string;
  appPackageName?: string;
  appVersion?: string;
  forceUpdate?: boolean;
}

/** Policies as rich text, settings/policies. Only `terms` and `privacy` are editable in the app. */
export interface StorePolicies {
  terms: string;
  privacy: string;
  cancel?: string;
  refund?: string;
  shipping?: string;
}

/** The about page, pages/about. Not editable in the app. */
export interface AboutContent {
  pageTitle?: string;
  /** Rich text. */
  pageContent?: string;
  bannerImageURL?: { org?: string };
}
