import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { gatewayNames, type GatewayName } from './gateways.ts';

const surchargeFields = {
  razorpay: 'extraChargeRazorpay',
  stripe: 'extraChargeStripe',
  paypal: 'extraChargePaypal',
  paytm: 'extraChargePaytm',
  cashfree: 'extraChargeCashfree',
} as const;

type SurchargeSettings = Partial<Record<(typeof surchargeFields)[GatewayName], PaymentExtraCharge>>;

export const isGateway = (mode: string): mode is GatewayName => gatewayNames.some(name => name === mode);

/** Reads a gateway's surcharge from its settings document. */
export const surchargeOf = (
  gateway: GatewayName,
  settings: SurchargeSettings | undefined,
): PaymentExtraCharge | undefined => settings?.[surchargeFields[gateway]];
