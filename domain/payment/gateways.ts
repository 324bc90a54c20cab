export const gatewayNames = ['razorpay', 'stripe', 'paypal', 'paytm', 'cashfree'] as const;
export type GatewayName = (typeof gatewayNames)[number];

export const gatewayTitles: Record<GatewayName, string> = {
  razorpay: 'Razorpay',
  stripe: 'Stripe',
  paypal: 'PayPal',
  paytm: 'Paytm',
  cashfree: 'Cashfree',
};

/** `sandbox` is the built-in fake, `test` is a gateway's own test environment. Only `live` moves real money. */
export type AccountKind = 'sandbox' | 'test' | 'live';

/**
 * What the card frame (`/pay/card?label=<text of the pay button>`) posts to the app. `cardEntered`: the card is
 * valid, and the frame waits for a `CardFrameCommand`. `cardFinished`: the app should have the attempt checked.
 */
export type CardFrameEvent = { type: 'cardEntered' } | { type: 'cardFinished' };

/** The app's response to `cardEntered`. `resetCard` enables the form again if the attempt could not be started. */
export type CardFrameCommand = { type: 'confirmCard'; clientSecret: string } | { type: 'resetCard' };
