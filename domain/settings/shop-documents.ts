/** Pictures for invoices, settings/invoice: data URLs, or empty. */
export interface InvoiceSettings {
  signature: string;
  shopLogo: string;
}

/** Where the app can be had, settings/app. No screen writes the other fields. */
export interface AppSettings {
  appStoreUrl: string;
  playstoreUrl: string;
  appPackageName?: string;
  appVersion?: string;
  forceUpdate?: boolean;
}

/** Rich texts, settings/policies. No screen writes the last three. */
export interface StorePolicies {
  terms: string;
  privacy: string;
  cancel?: string;
  refund?: string;
  shipping?: string;
}
