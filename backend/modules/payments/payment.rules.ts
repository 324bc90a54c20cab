import type {
  GatewaySettings,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from '#domain/settings/payment-settings';
import type { InvoiceSettings } from '#domain/settings/shop-documents';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

const signedInView = (caller: Caller) => (isSignedIn(caller) ? true : undefined);
const adminView = (caller: Caller) => (isAdmin(caller) ? true : undefined);

/** payment/info */
export const paymentInfoRules = {
  view: signedInView,
  ...settingsWriteRules<PaymentInfo>(
    isAdmin,
    [
      'autoConfirmOrder',
      'gstNo',
      'defaultGst',
      'minOrderAmount',
      'maxOrderAmount',
      'isPackagingCharges',
      'packaging',
      'isGstApplicable',
      'panNo',
      'isCod',
      'upiManual',
      'generateInvoice',
    ],
    ['codPercentage', 'custom', 'extraCharge'],
  ),
} satisfies Rules<PaymentInfo>;

/** payment/{gateway}: the settings that a client needs to pay through the gateway. Contains no secrets. */
const gatewayRules = <T extends object>(...editableFields: (keyof T)[]) =>
  ({ view: signedInView, ...settingsWriteRules<T>(isAdmin, editableFields) }) satisfies Rules<T>;
export const razorpayRules = gatewayRules<RazorPaySettings>('active', 'id');
export const paytmRules = gatewayRules<PaytmSettings>('active', 'merchantId');
export const otherGatewayRules = { view: signedInView } satisfies Rules<GatewaySettings>;

/** payment/{gateway}/private/keys */
const secretRules = <Name extends string>(name: Name) =>
  ({ view: adminView, ...settingsWriteRules<Record<Name, string>>(isAdmin, [name]) }) satisfies Rules<
    Record<Name, string>
  >;
export const razorpaySecrets = secretRules('keySecret');
export const paytmSecrets = secretRules('key');

/** settings/invoice */
export const invoiceSettingsRules = {
  view: adminView,
  ...settingsWriteRules<InvoiceSettings>(isAdmin, ['signature', 'shopLogo']),
} satisfies Rules<InvoiceSettings>;
