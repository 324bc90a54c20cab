import type { StateCode } from '#domain/region/state-code';
import type { AppSettings, InvoiceSettings, StorePolicies } from '#domain/settings/shop-documents';
import type { PaymentChanges, PaytmSettings, RazorPaySettings } from '#domain/settings/payment-settings';
import type { Settings } from '#domain/settings/read-settings';
import type { StoreSettings } from '#domain/settings/store-settings';

export interface AdminSettingsTopics {
  'admin-settings:saveSettingsData': [
    store: Partial<StoreSettings>,
    invoice: Partial<InvoiceSettings>,
    app: Partial<Pick<AppSettings, 'appStoreUrl' | 'playstoreUrl'>>,
  ];
  'admin-settings:saveSettingsDataSuccess': [];
  'admin-settings:getSettingsData': [];
  'admin-settings:publishSettingsData': [store: StoreSettings];
  /** Refreshes the cached "storeInfo". Publishes nothing. */
  'admin-settings:getStoreInfo': [];
  /** Publishes the store info immediately and after every change, and updates the cache. */
  'admin-settings:getSubscribedStoreInfo': [];
  'admin-settings:storeInfo': [store: StoreSettings];
  'admin-settings:getInvoiceData': [];
  'admin-settings:publishInvoiceData': [invoice: InvoiceSettings];
  'admin-settings:getAppData': [];
  'admin-settings:publishAppData': [app: AppSettings];
  'admin-settings:getStatesData': [];
  'admin-settings:publishStatesData': [states: readonly StateCode[]];

  /** Writes the given fields only. */
  'admin-settings:savePaymentSettingsData': [changes: PaymentChanges];
  'admin-settings:savePaymentSettingsDataSuccess': [];
  /** The Paytm and Razorpay responses include secrets for admins only. */
  'admin-settings:getPaytmData': [];
  'admin-settings:publishPaytmData': [settings: PaytmSettings | undefined];
  'admin-settings:getRazorPayData': [];
  'admin-settings:publishRazorPayData': [settings: RazorPaySettings | undefined];
  /** No response is published for guests. */
  'admin-settings:getPaymentInfoData': [];
  'admin-settings:publishPaymentInfoData': [info: Settings<'payment/info'>];

  'admin-settings:saveTermsAndPrivacy': [changes: Partial<Pick<StorePolicies, 'terms' | 'privacy'>>];
  'admin-settings:saveTermsAndPrivacySuccess': [];
  'admin-settings:getTermsAndPrivacyData': [];
  'admin-settings:publishTermsAndPrivacyData': [policies: StorePolicies];
}
