import type { SubscriptionSettings } from '#domain/subscription/subscription-settings';

export interface ProductSubscriptionsTopics {
  'product-subscriptions:getSettings': [];
  'product-subscriptions:publishSettings': [settings: SubscriptionSettings | undefined];
}
