import { hidden, maxLength, validate, type SchemaFn } from '@angular/forms/signals';
import type { StoredImage } from '#domain/product/image';
import {
  MAX_PAYMENT_DETAILS_CHARACTERS,
  type PaymentChanges,
  type PaymentForm,
  type PaymentInfo,
  type PaytmSettings,
  type RazorPaySettings,
} from '#domain/settings/payment-settings';
import { withDefaults } from '#domain/settings/read-settings';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { editedFields } from '#app/components/admin/index';

/** The form's value: the saved record, with the QR code in the shape of an image field. */
interface PaymentFormValue extends Omit<PaymentForm, 'upiManual'> {
  upiManual: { active: boolean; upiId: string; qrCode: Partial<StoredImage> };
}

export interface PaymentDocuments {
  info?: PaymentInfo;
  razorpay?: Partial<RazorPaySettings>;
  paytm?: Partial<PaytmSettings>;
}

const { codPercentage: _, upiManual: upiDefaults, ...infoDefaults } = withDefaults('payment/info');

/** The form of a new shop. */
export const paymentDefaults: PaymentFormValue = {
  paytmActive: false,
  paytmMerchantId: '',
  paytmKey: '',
  razorpayActive: false,
  razorpayId: '',
  razorpayKeySecret: '',
  ...infoDefaults,
  upiManual: { ...upiDefaults, qrCode: {} },
};

export function toForm({
  info = {},
  razorpay = {},
  paytm = {},
}: PaymentDocuments): Partial<PaymentFormValue> {
  const { upiManual, ...fields } = info;
  return {
    ...fields,
    paytmActive: paytm.active,
    paytmMerchantId: paytm.merchantId,
    paytmKey: paytm.key,
    razorpayActive: razorpay.active,
    razorpayId: razorpay.id,
    razorpayKeySecret: razorpay.keySecret,
    minOrderAmount: info.minOrderAmount?.toString(),
    maxOrderAmount: info.maxOrderAmount?.toString(),
    upiManual: upiManual && {
      ...upiManual,
      qrCode: upiManual.qrCode ? { url: upiManual.qrCode } : {},
    },
  };
}

export function toRecord(
  { upiManual, ...fields }: Partial<PaymentFormValue>,
  loaded: PaymentFormValue,
): PaymentChanges {
  if (!upiManual) return fields;
  const { qrCode, ...upiChanges } = editedFields(upiManual, loaded.upiManual);
  return { ...fields, upiManual: { ...upiChanges, ...(qrCode && { qrCode: qrCode.url ?? '' }) } };
}

export const paymentRules: SchemaFn<PaymentFormValue> = form => {
  const { gstNo, panNo, razorpayId, razorpayKeySecret, upiManual } = form;
  for (const field of [gstNo, panNo, razorpayId, razorpayKeySecret]) maxLength(field, MAX_TEXT_LENGTH);
  maxLength(upiManual.upiId, MAX_PAYMENT_DETAILS_CHARACTERS);
  const error = { kind: 'required', message: 'ADMIN_PAYMENT_SETTINGS.enter_upi_or_qr' };
  validate(upiManual.upiId, ({ value }) => (value().trim() ? undefined : error));
  validate(upiManual.qrCode, ({ value }) => (value().url ? undefined : error));
  hidden(upiManual.upiId, { when: ({ valueOf }) => !valueOf(upiManual.active) });
  hidden(upiManual.qrCode, { when: ({ valueOf }) => !valueOf(upiManual.active) });
};
