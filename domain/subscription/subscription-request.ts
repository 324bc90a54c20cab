import type { Address } from '../user/address.ts';
import type { SubscriptionPlan } from './subscription-plan.ts';

/** What a customer chooses in the subscription form. Stored on the device for the direct checkout. */
export interface SubscriptionDraft extends SubscriptionPlan {
  product: { productId: string; parentProductId?: string; variantValue?: string };
}

/** A subscription that is bought without the cart. */
export interface SubscriptionRequest extends SubscriptionDraft {
  address: Address;
  billingAddress: Address;
  /** The price that the customer saw. The server rejects the request if its own price differs. */
  amountPayable: number;
  /** The region that the customer shops in. */
  regionId?: string;
}
