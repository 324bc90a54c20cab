import {
  MAX_PAYMENT_DETAILS_CHARACTERS,
  type GatewaySettings,
  type PaymentExtraCharge,
  type PaymentInfo,
  type PaytmSettings,
  type RazorPaySettings,
} from '#domain/settings/payment-settings';
import type { InvoiceSettings } from '#domain/settings/shop-documents';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import { preserved, settingsWriteRules, type AllFieldValidators } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import {
  isAmount,
  isAmountSetting,
  isBoolean,
  isPercent,
  isText,
  isTextUpTo,
  objectOf,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';

const signedInView = (caller: Caller) => (isSignedIn(caller) ? true : undefined);
const adminView = (caller: Caller) => (isAdmin(caller) ? true : undefined);
/** A data URL, which can be longer than other texts. */
const isImageData = (value: unknown) => typeof value === 'string';

/** A surcharge. As a text, its amount would be appended to the total instead of added. */
export const isExtraCharge = objectOf<PaymentExtraCharge>({
  charge: isAmount,
  type: oneOf('flat', 'percentage', 'percent'),
  chargeName: isText,
  maxCharge: optional(isAmount),
});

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
    codPercentage: preserved(isPercent),
    custom: preserved(
      objectOf<NonNullable<PaymentInfo['custom']>>({
        active: isBoolean,
        name: isText,
        details: optional(isTextUpTo(MAX_PAYMENT_DETAILS_CHARACTERS)),
        image: optional(objectWith({ url: isText })),
        textMandatory: optional(isBoolean),
        imageMandatory: optional(isBoolean),
      }),
    ),
    extraCharge: preserved(isExtraCharge),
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

/** payment/{gateway}, with the surcharge that only the command line writes */
export const gatewayFields: {
  readonly razorpay: AllFieldValidators<RazorPaySettings>;
  readonly paytm: AllFieldValidators<PaytmSettings>;
  readonly others: AllFieldValidators<GatewaySettings>;
} = {
  razorpay: { ...razorpayRules.fields, keySecret: isText, extraChargeRazorpay: isExtraCharge },
  paytm: { ...paytmRules.fields, key: isText, extraChargePaytm: isExtraCharge },
  others: {
    active: isBoolean,
    publishableKey: isText,
    client_id: isText,
    extraChargeStripe: isExtraCharge,
    extraChargePaypal: isExtraCharge,
    extraChargeCashfree: isExtraCharge,
  },
};

/** The keys of any gateway. `test` marks those of a test account. */
export type GatewaySecrets = Partial<
  Record<'appId' | 'key' | 'keySecret' | 'secret' | 'secretKey', string> & { test: boolean }
>;

/** payment/{gateway}/private/keys, of any gateway */
export const gatewaySecretFields: AllFieldValidators<GatewaySecrets> = {
  appId: isText,
  key: isText,
  keySecret: isText,
  secret: isText,
  secretKey: isText,
  test: isBoolean,
};

/** settings/invoice */
export const invoiceSettingsRules = {
  view: adminView,
  ...settingsWriteRules<InvoiceSettings>(isAdmin, { signature: isImageData, shopLogo: isImageData }),
} satisfies Rules<InvoiceSettings>;
