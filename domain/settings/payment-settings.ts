/** What the shop takes and how, payment/info. */
export interface PaymentInfo {
  /** Orders are paid before the shop has seen them. */
  autoConfirmOrder?: boolean;
  gstNo?: string;
  panNo?: string;
  /** Percent of tax on deliveries. */
  defaultGst?: string;
  /** Whole numbers; empty: no limit. */
  minOrderAmount?: string;
  maxOrderAmount?: string;
  isPackagingCharges?: boolean;
  packaging?: { label: string; price: number };
  /** Missing: prices have tax in them. */
  isGstApplicable?: boolean;
  isCod?: boolean;
  upiManual?: { active: boolean; upiId: string; qrCode: string };
  generateInvoice?: boolean;
  /** No screen writes what follows. */
  codPercentage?: number;
  custom?: {
    active: boolean;
    name: string;
    details: string;
    image?: { url: string };
    textMandatory?: boolean;
    imageMandatory?: boolean;
  };
  extraCharge?: PaymentExtraCharge;
}

/** What a way to pay costs on top. */
export interface PaymentExtraCharge {
  charge: number;
  /** "flat"; any other word: percent. */
  type: string;
  chargeName: string;
  /** The most that a percentage takes. 0: no limit. */
  maxCharge: number;
}

/** payment/razorpay. The secret lies apart, where only administrators and the backend can read it. */
export interface RazorPaySettings {
  active: boolean;
  id: string;
  keySecret?: string;
  extraChargeRazorpay?: PaymentExtraCharge;
}

/** payment/paytm. The key lies apart, too. */
export interface PaytmSettings {
  active: boolean;
  merchantId: string;
  key?: string;
  extraChargePaytm?: PaymentExtraCharge;
}

/** payment/stripe, payment/paypal and payment/cashfree. No screen writes them. */
export interface GatewaySettings {
  active: boolean;
  publishableKey?: string;
  client_id?: string;
  extraChargeStripe?: PaymentExtraCharge;
  extraChargePaypal?: PaymentExtraCharge;
  extraChargeCashfree?: PaymentExtraCharge;
}

/** What the screen of the payment settings saves. */
export interface PaymentForm extends Required<Omit<PaymentInfo, 'codPercentage' | 'custom' | 'extraCharge'>> {
  paytmActive: boolean;
  paytmMerchantId: string;
  paytmKey: string;
  razorpayActive: boolean;
  razorpayId: string;
  razorpayKeySecret: string;
}
