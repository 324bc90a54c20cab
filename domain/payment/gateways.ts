import type { ServerFunctions } from '../functions.ts';

interface GatewayFacts {
  title: string;
  /** The server function that starts a payment. */
  startFunction: keyof ServerFunctions;
  /** The field of payment/{gateway} that holds the surcharge. */
  surchargeField: string;
}

/** What the app and the server share about each gateway. The rest is in `backend/integrations/payments/adapters`. */
export const gatewayFacts = {
  razorpay: {
    title: 'Razorpay',
    startFunction: 'payments-startPayment',
    surchargeField: 'extraChargeRazorpay',
  },
  stripe: {
    title: 'Stripe',
    startFunction: 'payments-payWithStripe',
    surchargeField: 'extraChargeStripe',
  },
  paypal: {
    title: 'PayPal',
    startFunction: 'payments-startPayment',
    surchargeField: 'extraChargePaypal',
  },
  paytm: {
    title: 'Paytm',
    startFunction: 'payments-getCheckSumApi',
    surchargeField: 'extraChargePaytm',
  },
  cashfree: {
    title: 'Cashfree',
    startFunction: 'payments-createOrderCashfree',
    surchargeField: 'extraChargeCashfree',
  },
} as const satisfies Record<string, GatewayFacts>;

export type GatewayName = keyof typeof gatewayFacts;

export const gatewayNames = Object.keys(gatewayFacts) as readonly GatewayName[];

/** `sandbox` is the built-in fake, `test` is a gateway's own test environment. Only `live` moves real money. */
export type AccountKind = 'sandbox' | 'test' | 'live';

/**
 * What the card frame (`/pay/card?label=<text of the pay button>`) posts to the app.
 *
 * - cardEntered: the card is valid, and the frame waits for a `CardFrameCommand`
 * - bankPageRequired: the app has to open the page on which the bank asks the customer. Only after a `returnUrl`
 * - cardFinished: the app should have the attempt checked
 */
export type CardFrameEvent =
  { type: 'cardEntered' } | { type: 'bankPageRequired'; url: string } | { type: 'cardFinished' };

export interface CardConfirmation {
  clientSecret: string;
  /** Where the bank's page leads back to. Without it, the frame shows the bank's page itself. */
  returnUrl?: string;
}

/** The app's response to `cardEntered`. `resetCard` enables the form again if the attempt could not be started. */
export type CardFrameCommand = ({ type: 'confirmCard' } & CardConfirmation) | { type: 'resetCard' };
