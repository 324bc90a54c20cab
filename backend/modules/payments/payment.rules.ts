import {
  MAX_PAYMENT_DETAILS_CHARACTERS,
  type GatewaySettings,
  type PaymentInfo,
  type PaytmSettings,
  type RazorPaySettings,
} from '#domain/settings/payment-settings';
import type { InvoiceSettings } from '#domain/settings/shop-documents';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import { settingsWriteRules } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import {
  isAmountSetting,
  isBoolean,
  isText,
  isTextUpTo,
  objectWith,
  optional,
} from '#backend/engine/access/validators';

const signedInView = (caller: Caller) => (isSignedIn(caller) ? true : undefined);
const adminView = (caller: Caller) => (isAdmin(caller) ? true : undefined);
/** A data URL, which can be longer than other texts. */
const isImageData = (value: unknown) => typeof value === 'string';

/** payment/info */
export const paymentInfoRules = {
  view: signedInView,
  ...settingsWriteRules<PaymentInfo>(isAdmin, {
    autoConfirmOrder: isBoolean,
    gstNo: isText,
    panNo: isText,
    defaultGst: isAmountSetting,
    minOrderAmount: isAmountSetting,
    maxOrderAmount: isAmountSetting,
    isPackagingCharges: isBoolean,
    packaging: objectWith({ label: isText, price: isAmountSetting }),
    isGstApplicable: isBoolean,
    isCod: isBoolean,
    upiManual: objectWith({
      active: optional(isBoolean),
      upiId: optional(isTextUpTo(MAX_PAYMENT_DETAILS_CHARACTERS)),
      qrCode: optional(isText),
    }),
    generateInvoice: isBoolean,
    codPercentage: 'preserved',
    custom: 'preserved',
    extraCharge: 'preserved',
  }),
} satisfies Rules<PaymentInfo>;

/** payment/{gateway}: the settings that a client needs to pay through the gateway. Contains no secrets. */
export const razorpayRules = {
  view: signedInView,
  ...settingsWriteRules<Pick<RazorPaySettings, 'active' | 'id'>>(isAdmin, { active: isBoolean, id: isText }),
} satisfies Rules<RazorPaySettings>;
export const paytmRules = {
  view: signedInView,
  ...settingsWriteRules<Pick<PaytmSettings, 'active' | 'merchantId'>>(isAdmin, {
    active: isBoolean,
    merchantId: isText,
  }),
} satisfies Rules<PaytmSettings>;
export const otherGatewayRules = { view: signedInView } satisfies Rules<GatewaySettings>;

/** payment/{gateway}/private/keys */
export const razorpaySecrets = {
  view: adminView,
  ...settingsWriteRules<{ keySecret: string }>(isAdmin, { keySecret: isText }),
} satisfies Rules<{ keySecret: string }>;
export const paytmSecrets = {
  view: adminView,
  ...settingsWriteRules<{ key: string }>(isAdmin, { key: isText }),
} satisfies Rules<{ key: string }>;

/** settings/invoice */
export const invoiceSettingsRules = {
  view: adminView,
  ...settingsWriteRules<InvoiceSettings>(isAdmin, { signature: isImageData, shopLogo: isImageData }),
} satisfies Rules<InvoiceSettings>;
