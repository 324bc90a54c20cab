import type { EnvironmentConfig } from '#domain/config/environment';
import type { AccountKind, GatewayName } from '#domain/payment/gateways';

/** What a gateway needs to know about a payment attempt. */
export interface Attempt {
  /** At most 40 letters, digits and underscores. Also serves as the idempotency key. */
  id: string;
  /** In minor units. */
  amount: number;
  currency: string;
  /** The gateway's id for the attempt, as returned by `start`. Without it, `fetchPayment` reports `unpaid`. */
  reference?: string;
}

interface Payer {
  id: string;
  name?: string;
  /** With the country code. */
  phoneNo?: string;
  email?: string;
  /** Razorpay opens on this method: "card", "upi", "netbanking" or "wallet". */
  method?: string;
}

/** The data that the checkout page needs. It contains none of the shop's secrets, and can be stored in a document. */
export type Checkout =
  | { gateway: 'razorpay'; keyId: string; orderId: string; prefill: Record<string, string> }
  | { gateway: 'stripe'; clientSecret: string }
  | { gateway: 'paypal'; url: string }
  | { gateway: 'paytm'; url: string; mid: string; txnToken: string; checksum: string }
  | { gateway: 'cashfree'; paymentSessionId: string; mode: 'sandbox' | 'production' };

export type CheckoutOf<Name extends GatewayName> = Extract<Checkout, { gateway: Name }>;

/** Money that the payer has approved or paid. The amount is in minor units, the currency in upper case. */
export interface ApprovedPayment {
  is: 'approved' | 'paid';
  paymentId: string;
  amount: number;
  currency: string;
}

/** The payment of an attempt, as the gateway reports it. */
export type GatewayPayment = { is: 'unpaid' | 'pending' | 'declined' } | ApprovedPayment;

/** A payment gateway. Timeouts, server errors and rejected keys throw a `GatewayError`; they never mean "declined". */
export interface Gateway {
  start(
    attempt: Attempt,
    payer: Payer,
    returnUrl: string,
  ): Promise<{ reference: string; checkout: Checkout }>;
  fetchPayment(attempt: Attempt): Promise<GatewayPayment>;
  /** Razorpay, PayPal: takes approved money. Call `fetchPayment` afterwards for the result. */
  capture?(attempt: Attempt, payment: ApprovedPayment): Promise<'declined' | void>;
  /** Stripe, whose unpaid payments never expire. Does nothing if the payment has gone through meanwhile. */
  cancel?(attempt: Attempt): Promise<void>;
  /** Refunds in full. Safe to repeat: "already refunded" is a success. */
  refund(attempt: Attempt, payment: ApprovedPayment): Promise<void>;
}

export interface GatewayKeys {
  /** The key id, publishable key, client id, merchant id or app id. */
  id: string;
  secret: string;
  /** Selects the gateway's test host, if it has one. */
  isTest: boolean;
}

/** Everything that sets one gateway apart from the others, except what the app knows too: `domain/payment/gateways.ts`. */
export interface GatewayDefinition<OwnCheckout extends Checkout = Checkout> {
  /** The fields that hold the keys: `id` in payment/{gateway}, `secret` in payment/{gateway}/private/keys. */
  keyFields: { id: string; secret: string };
  /** The id is with the secret, because the app does not need it. */
  isIdPrivate?: true;
  /** An unrecognized key counts as a test key, so that a real shop does not accept it. */
  isTestAccount(
    keys: Pick<GatewayKeys, 'id' | 'secret'>,
    secrets: Readonly<Record<string, unknown>>,
    shop: EnvironmentConfig,
  ): boolean;
  /** Missing: it accepts any currency. */
  acceptsCurrency?(currency: string, kind: AccountKind): boolean;
  connect(keys: GatewayKeys, fetch: Fetch, shop: EnvironmentConfig): Gateway;
  /** Stripe has no checkout page: the app shows its card form in a frame. */
  openCheckout?(
    checkout: OwnCheckout,
    payment: { attempt: Attempt; returnUrl: string; shop: EnvironmentConfig },
  ): CheckoutOpening;
}

/** How the customer's browser gets to the gateway's own checkout. */
type CheckoutOpening =
  | { redirectTo: string }
  | { postTo: string; fields: Readonly<Record<string, string>> }
  /**
   * Loads the gateway's script, then runs `open`. That is a constant, which reads its values from `options`, so that no
   * stored value can end up in code. `sources` are the hosts of the scripts.
   */
  | { script: string; sources: string[]; options: object; open: string };

export type Fetch = (url: string, init: RequestInit) => Promise<Response>;

/** The message is safe to log: it contains at most a status and an error code, never keys or a response body. */
export class GatewayError extends Error {
  override readonly name = 'GatewayError';

  constructor(gateway: GatewayName, problem: string) {
    super(`${gateway}: ${problem}`);
  }
}
