import type { PaymentExtraCharge } from '../settings/payment-settings.ts';
import { gatewayNames, gatewayFacts, type GatewayName } from './gateways.ts';

type SurchargeField = (typeof gatewayFacts)[GatewayName]['surchargeField'];

export const isGateway = (mode: string): mode is GatewayName => gatewayNames.some(name => name === mode);

/** Reads a gateway's surcharge from its settings document. */
export const surchargeOf = (
  gateway: GatewayName,
  settings: Partial<Record<SurchargeField, PaymentExtraCharge>> | undefined,
): PaymentExtraCharge | undefined => settings?.[gatewayFacts[gateway].surchargeField];
