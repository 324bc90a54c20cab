import type { StateCode } from '#domain/region/state-code';
import type { AppSettings, InvoiceSettings, StorePolicies } from '#domain/settings/shop-documents';
import type {
  PaymentForm,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from '#domain/settings/payment-settings';
import type { StoreSettings } from '#domain/settings/store-settings';

export interface AdminSettingsTopics {
  'admin-settings:saveSettingsData': [
    store: Partial<StoreSettings>,
    invoice: InvoiceSettings,
    app: Pick<AppSettings, 'appStoreUrl' | 'playstoreUrl'>,
  ];
  'admin-settings:saveSettingsDataSuccess': [];
  'admin-settings:getSettingsData': [];
  /** Undefined as long as the shop has saved no settings. */
  'admin-settings:publishSettingsData': [store: StoreSettings | undefined];
  /** Renews the phone's copy, "storeInfo". Nothing is published. */
  'admin-settings:getStoreInfo': [];
  /** At once and after every change; the phone's copy follows. */
  'admin-settings:getSubscribedStoreInfo': [];
  'admin-settings:storeInfo': [store: StoreSettings | undefined];
  'admin-settings:getInvoiceData': [];
  'admin-settings:publishInvoiceData': [invoice: InvoiceSettings | undefined];
  'admin-settings:getAppData': [];
  'admin-settings:publishAppData': [app: AppSettings | undefined];
  'admin-settings:getStatesData': [];
  'admin-settings:publishStatesData': [states: readonly StateCode[]];

  'admin-settings:savePaymentSettingsData': [form: PaymentForm];
  'admin-settings:savePaymentSettingsDataSuccess': [];
  /** Secrets are in these two for administrators alone. */
  'admin-settings:getPaytmData': [];
  'admin-settings:publishPaytmData': [settings: PaytmSettings | undefined];
  'admin-settings:getRazorPayData': [];
  'admin-settings:publishRazorPayData': [settings: RazorPaySettings | undefined];
  /** Guests get no answer. */
  'admin-settings:getPaymentInfoData': [];
  'admin-settings:publishPaymentInfoData': [info: PaymentInfo | undefined];

  'admin-settings:saveTermsAndPrivacy': [policies: Pick<StorePolicies, 'terms' | 'privacy'>];
  'admin-settings:saveTermsAndPrivacySuccess': [];
  'admin-settings:getTermsAndPrivacyData': [];
  'admin-settings:publishTermsAndPrivacyData': [policies: StorePolicies | undefined];
}
