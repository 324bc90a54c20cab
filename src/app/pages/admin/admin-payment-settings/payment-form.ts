import { hidden, validate, type SchemaFn } from '@angular/forms/signals';
import type { StoredImage } from '#domain/product/image';
import type {
  PaymentForm,
  PaymentInfo,
  PaytmSettings,
  RazorPaySettings,
} from '#domain/settings/payment-settings';

/** The form's value: the saved record, with the QR code in the shape of an image field. */
export interface PaymentFormValue extends Omit<PaymentForm, 'upiManual'> {
  upiManual: { active: boolean; upiId: string; qrCode: Partial<StoredImage> };
}

export interface PaymentDocuments {
  info?: PaymentInfo;
  razorpay?: Partial<RazorPaySettings>;
  paytm?: Partial<PaytmSettings>;
}

export function toForm({ info = {}, razorpay = {}, paytm = {} }: PaymentDocuments): PaymentFormValue {
  const { active = false, upiId = '', qrCode = '' } = info.upiManual ?? {};
  return {
    paytmActive: paytm.active ?? false,
    paytmMerchantId: paytm.merchantId ?? '',
    paytmKey: paytm.key ?? '',
    razorpayActive: razorpay.active ?? false,
    razorpayId: razorpay.id ?? '',
    razorpayKeySecret: razorpay.keySecret ?? '',
    autoConfirmOrder: info.autoConfirmOrder ?? false,
    gstNo: info.gstNo ?? '',
    defaultGst: info.defaultGst ?? '',
    minOrderAmount: String(info.minOrderAmount ?? ''),
    maxOrderAmount: String(info.maxOrderAmount ?? ''),
    isPackagingCharges: info.isPackagingCharges ?? false,
    packaging: info.packaging ?? { label: '', price: 0 },
    isGstApplicable: info.isGstApplicable ?? true,
    isCod: info.isCod ?? true,
    panNo: info.panNo ?? '',
    upiManual: { active, upiId, qrCode: qrCode ? { url: qrCode } : {} },
    generateInvoice: info.generateInvoice ?? true,
  };
}

export const toRecord = ({ upiManual, ...fields }: PaymentFormValue): PaymentForm => ({
  ...fields,
  upiManual: { ...upiManual, qrCode: upiManual.qrCode.url ?? '' },
});

export const paymentRules: SchemaFn<PaymentFormValue> = ({ upiManual }) => {
  const error = { kind: 'required', message: 'ADMIN_PAYMENT_SETTINGS.enter_upi_or_qr' };
  validate(upiManual.upiId, ({ value }) => (value().trim() ? undefined : error));
  validate(upiManual.qrCode, ({ value }) => (value().url ? undefined : error));
  hidden(upiManual.upiId, { when: ({ valueOf }) => !valueOf(upiManual.active) });
  hidden(upiManual.qrCode, { when: ({ valueOf }) => !valueOf(upiManual.active) });
};
