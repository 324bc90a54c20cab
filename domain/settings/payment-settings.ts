/** The most characters of the details for manual UPI payments. They can explain the payment in several languages. */
export const MAX_PAYMENT_DETAILS_CHARACTERS = 5000;
/** The most characters of what a customer writes about a payment that staff verify. */
export const MAX_PAYMENT_PROOF_CHARACTERS = 2000;

/** General payment settings, payment/info. */
export interface PaymentInfo {
  /** Customers pay for orders without waiting for confirmation. */
  autoConfirmOrder?: boolean;
  gstNo?: string;
  panNo?: string;
  /** The tax rate on delivery, in percent. Empty: the lowest rate of the order's products, as for surcharges. */
  defaultGst?: string;
  /** Whole numbers; empty: no limit. */
  minOrderAmount?: string;
  maxOrderAmount?: string;
  isPackagingCharges?: boolean;
  packaging?: { label: string; price: number };
  /** Whether tax applies. Default: true. */
  isGstApplicable?: boolean;
  isCod?: boolean;
  upiManual?: { active: boolean; upiId: string; qrCode: string };
  generateInvoice?: boolean;
  /** The fields below are not editable in the app. */
  codPercentage?: number;
  custom?: {
    active: boolean;
    name: string;
    details?: string;
    image?: { url: string };
    textMandatory?: boolean;
    imageMandatory?: boolean;
  };
  extraCharge?: PaymentExtraCharge;
}

/** A surcharge on a payment method or an order. */
export interface PaymentExtraCharge {
  charge: number;
  /** "flat" for a fixed amount; any other value means a percentage. */
  type: string;
  chargeName: string;
  /** The cap on a percentage charge. 0: no limit. */
  maxCharge: number;
}

/** payment/razorpay. The secret is stored separately, readable only by administrators and the server. */
export interface RazorPaySettings {
  active: boolean;
  id: string;
  keySecret?: string;
  extraChargeRazorpay?: PaymentExtraCharge;
}

/** payment/paytm. The key is stored separately, like the Razorpay secret. */
export interface PaytmSettings {
  active: boolean;
  merchantId: string;
  key?: string;
  extraChargePaytm?: PaymentExtraCharge;
}

/** payment/stripe, payment/paypal and payment/cashfree. Not editable in the app. */
export interface GatewaySettings {
  active: boolean;
  publishableKey?: string;
  client_id?: string;
  extraChargeStripe?: PaymentExtraCharge;
  extraChargePaypal?: PaymentExtraCharge;
  extraChargeCashfree?: PaymentExtraCharge;
}

/** The form data of the payment settings page. */
export interface PaymentForm extends Required<Omit<PaymentInfo, 'codPercentage' | 'custom' | 'extraCharge'>> {
  paytmActive: boolean;
  paytmMerchantId: string;
  paytmKey: string;
  razorpayActive: boolean;
  razorpayId: string;
  razorpayKeySecret: string;
}

/** The edited fields, also those of the UPI settings. */
export interface PaymentChanges extends Partial<Omit<PaymentForm, 'upiManual'>> {
  upiManual?: Partial<PaymentForm['upiManual']>;
}
