import type { DeliveryPromise, Order } from '../order/order.ts';
import type { Recipient, SubscriptionTerms } from '../subscription/product-subscription.ts';
import type { SubscriptionRequest } from '../subscription/subscription-request.ts';
import type { AccountKind, GatewayName } from './gateways.ts';
import type { PaymentTerms, WalletShares } from './payment-terms.ts';

/**
 * - started: the checkout is open, or the bank has not decided
 * - failed, abandoned: declined or left unpaid. Money that still arrives makes the attempt paid or refunding
 * - refunding, refunded: the gateway took money that the shop could not use
 */
export type AttemptStatus = 'started' | 'failed' | 'abandoned' | 'paid' | 'refunding' | 'refunded';

/** paymentAttempts/{id}: one try to pay through a gateway. Written only by the server. */
export interface PaymentAttempt<Purpose = PaymentPurpose> {
  userId: string;
  gateway: GatewayName;
  accountKind: AccountKind;
  purpose: Purpose;
  /** In minor units. */
  amount: number;
  currency: string;
  status: AttemptStatus;
  createdAt: Date;
  /** The gateway's id for the attempt. Missing until the gateway has accepted it. */
  reference?: string;
  /** The customer has left the gateway's checkout. */
  hasEnded?: true;
}

/** What an attempt pays for, with the terms that were fixed at its start. */
export type PaymentPurpose = OrderPurpose | SubscriptionPurpose | TopUpPurpose;

export interface OrderPurpose {
  type: 'order';
  /** The order's document id. */
  id: string;
  terms: PaymentTerms;
  /** Set if the order gets another delivery time, because the customer chose one or the shop cannot keep the promised one. */
  schedule?: Partial<DeliveryPromise>;
  /** The payment is refunded if it no longer fits the order's price and other payments when it arrives. */
  atStart: { total: number; returnedPrice: number; paidOnline: number };
}

export interface SubscriptionPurpose {
  type: 'subscription';
  /** The same for every try to pay for one checkout, which starts one subscription. */
  requestId: string;
  subscription: SubscriptionTerms & Recipient;
}

export interface TopUpPurpose {
  type: 'topUp';
}

/** What the server reads from the order that a payment page sends. Everything else comes from the stored order. */
export interface OrderPaymentChoices
  extends Partial<WalletShares>, Partial<Pick<Order, 'scheduledDate' | 'scheduledTime'>> {
  /** The document id. */
  id: string;
  /** The total that the customer saw, including the surcharge. */
  totalAmountToPaid: number;
  partialPayment?: { status: boolean };
}

export type PurposeRequest =
  | { type: 'order'; order: OrderPaymentChoices }
  | { type: 'subscription'; requestId: string; plan: SubscriptionRequest }
  | TopUpPurpose;

export const razorpayMethods = ['card', 'wallet', 'upi', 'netbanking'] as const;
export type RazorpayMethod = (typeof razorpayMethods)[number];

/** The argument of the functions that start an attempt. */
export interface PaymentRequest {
  gateway: GatewayName;
  purpose: PurposeRequest;
  /** The amount that the customer saw, in currency units. */
  amount: number;
  method?: RazorpayMethod;
}

export interface StartedPayment {
  attemptId: string;
  /** No attempt was started, because the previous one turned out to be paid. `attemptId` is that one. */
  isPaid: boolean;
  /** Stripe only. */
  txnRes?: { id: string; clientSecret: string; returnUrl: string };
}

/** The result of the functions that check an attempt. */
export interface PaymentResult {
  status: 'success' | 'pending' | 'failed';
}

/** Reasons for rejecting a payment, besides those of an order. The server sends one as the ApiError message. */
export type PaymentRejection =
  'not-payable' | 'already-paid' | 'mode-not-offered' | 'wallet-limit' | 'proof-missing';
