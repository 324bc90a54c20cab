import type { GatewaySettings, PaymentInfo } from '#domain/settings/payment-settings';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';

const whoPays = (caller: Caller) => (isSignedIn(caller) ? true : undefined);
const administrators = (caller: Caller) => (isAdmin(caller) ? true : undefined);

/** payment/info */
export const paymentInfoRules = {
  view: whoPays,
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

/** payment/{gateway}: what a phone needs to pay through it, and no secret. */
const gateway = (...own: string[]) =>
  ({ view: whoPays, ...settingsWriteRules<Record<string, unknown>>(isAdmin, own) }) satisfies Rules<
    Record<string, unknown>
  >;
export const razorpayRules = gateway('active', 'id');
export const paytmRules = gateway('active', 'merchantId');
export const otherGatewayRules = { view: whoPays } satisfies Rules<GatewaySettings>;

/** payment/{gateway}/private/keys */
const secrets = (name: string) =>
  ({ view: administrators, ...settingsWriteRules<Record<string, unknown>>(isAdmin, [name]) }) satisfies Rules<
    Record<string, unknown>
  >;
export const razorpaySecrets = secrets('keySecret');
export const paytmSecrets = secrets('key');

/** settings/invoice */
export const invoiceSettingsRules = {
  view: administrators,
  ...settingsWriteRules<Record<string, unknown>>(isAdmin, ['signature', 'shopLogo']),
} satisfies Rules<Record<string, unknown>>;
