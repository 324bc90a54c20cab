import type { WithId } from '#domain/cloud/values';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import type { SubscriptionRequest } from '#domain/subscription/subscription-request';
import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';

export interface ProductSubscriptionsTopics {
  'product-subscriptions:getSettings': [];
  'product-subscriptions:publishSettings': [settings: SubscriptionSettings];
  'product-subscriptions:saveSettings': [changes: Partial<SubscriptionSettings>];
  'product-subscriptions:saveSettingsSuccess': [];

  /** The lists are sorted newest first. */
  'product-subscriptions:getSubscriptionsOfUser': [];
  'product-subscriptions:publishSubscriptionsOfUser': [subscriptions: WithId<ProductSubscription>[]];
  'product-subscriptions:getSubscriptions': [limit?: number];
  'product-subscriptions:publishSubscriptions': [subscriptions: WithId<ProductSubscription>[]];
  /** `index` is the subscription's position in the caller's list. The response repeats it. */
  'product-subscriptions:toggleActive': [id: string, active: boolean, index: number];
  'product-subscriptions:toggleActiveSuccess': [index: number];
  'product-subscriptions:removeSub': [id: string, index: number];
  'product-subscriptions:removeSubSuccess': [index: number];

  /** The direct checkout. Neither result is published if the customer leaves Razorpay or the bank has not decided. */
  'product-subscriptions:payWithCash': [plan: SubscriptionRequest, requestId: string];
  'product-subscriptions:payWithRazorpay': [
    plan: SubscriptionRequest,
    requestId: string,
    method?: RazorpayMethod,
  ];
  'product-subscriptions:payWithPaytm': [plan: SubscriptionRequest, requestId: string];
  'product-subscriptions:subscriptionCreatedSuccess': [];
  'product-subscriptions:subscriptionFailed': [];
}
