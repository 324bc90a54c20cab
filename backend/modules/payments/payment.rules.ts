import type { GatewaySettings, PaymentInfo } from '#domain/settings/payment-settings';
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
const gatewayRules = (...editableFields: string[]) =>
  ({
    view: signedInView,
    ...settingsWriteRules<Record<string, unknown>>(isAdmin, editableFields),
  }) satisfies Rules<Record<string, unknown>>;
export const razorpayRules = gatewayRules('active', 'id');
export const paytmRules = gatewayRules('active', 'merchantId');
export const otherGatewayRules = { view: signedInView } satisfies Rules<GatewaySettings>;

/** payment/{gateway}/private/keys */
const secretRules = (name: string) =>
  ({ view: adminView, ...settingsWriteRules<Record<string, unknown>>(isAdmin, [name]) }) satisfies Rules<
    Record<string, unknown>
  >;
export const razorpaySecrets = secretRules('keySecret');
export const paytmSecrets = secretRules('key');

/** settings/invoice */
export const invoiceSettingsRules = {
  view: adminView,
  ...settingsWriteRules<Record<string, unknown>>(isAdmin, ['signature', 'shopLogo']),
} satisfies Rules<Record<string, unknown>>;
