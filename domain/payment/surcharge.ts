import type { ManualPaymentMode, PaymentMode } from '../order/order.ts';
import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { gatewayNames, gatewayFacts, type GatewayName } from './gateways.ts';

type SurchargeField = (typeof gatewayFacts)[GatewayName]['surchargeField'];

export const isGateway = (mode: string): mode is GatewayName => gatewayNames.some(name => name === mode);

/** Whether the customer pays outside the app and sends a proof, which staff check. */
export const isPaidByProof = (mode: PaymentMode): mode is ManualPaymentMode =>
  mode === 'upiManual' || mode === 'custom';

/** Reads a gateway's surcharge from its settings document. */
export const surchargeOf = (
  gateway: GatewayName,
  settings: Partial<Record<SurchargeField, PaymentExtraCharge>> | undefined,
): PaymentExtraCharge | undefined => settings?.[gatewayFacts[gateway].surchargeField];
