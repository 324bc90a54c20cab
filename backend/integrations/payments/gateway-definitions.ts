import type { GatewayName } from '#domain/payment/gateways';
import { cashfree } from './adapters/cashfree.ts';
import { paypal } from './adapters/paypal.ts';
import { paytm } from './adapters/paytm.ts';
import { razorpay } from './adapters/razorpay.ts';
import { stripe } from './adapters/stripe.ts';
import type { GatewayDefinition } from './gateway.ts';

export const gatewayDefinitions: Readonly<Record<GatewayName, GatewayDefinition>> = {
  razorpay,
  stripe,
  paypal,
  paytm,
  cashfree,
};
