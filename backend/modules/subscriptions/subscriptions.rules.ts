import type { WhereClause } from '#domain/cloud/query';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import {
  MAX_PLAN_LENGTH,
  type DeliveryRange,
  type SubscriptionSettings,
} from '#domain/subscription/subscription-settings';
import { hasPermission, isShopper, type Caller } from '#backend/engine/access/caller';
import { changesAreValid, settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicRead, type Rules } from '#backend/engine/access/rules';
import { isBoolean, objectWith } from '#backend/engine/access/validators';

export const managesSubscriptions = (caller: Caller) => hasPermission(caller, 'product-subscriptions');

const canChange = (caller: Caller, { userId }: ProductSubscription) =>
  managesSubscriptions(caller) || (isShopper(caller) && caller.uid === userId);

type View = 'all' | { userId: string };

/** subscriptions/{id} */
export const subscriptionRules = {
  view: (caller): View | undefined => {
    if (managesSubscriptions(caller)) return 'all';
    return isShopper(caller) ? { userId: caller.uid } : undefined;
  },
  scope: (view): readonly WhereClause[] => (view === 'all' ? [] : [['userId', '==', view.userId]]),
  /** For its owner, one that has ended is removed. */
  project: (subscription, view) => (view !== 'all' && subscription.ended ? undefined : subscription),
  update: (caller, change) =>
    canChange(caller, change.before) &&
    !change.before.ended &&
    changesAreValid(change, { active: isBoolean }),
} satisfies Rules<ProductSubscription, View>;

const isLength = (value: unknown) =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= MAX_PLAN_LENGTH;

const isRange = (value: unknown) =>
  objectWith({ min: isLength, max: isLength })(value) &&
  (value as DeliveryRange).min <= (value as DeliveryRange).max;

/** settings/subscription */
export const subscriptionSettingsRules = {
  ...publicRead,
  ...settingsWriteRules<SubscriptionSettings>(managesSubscriptions, {
    isActive: isBoolean,
    isCashAllowed: isBoolean,
    dailyDeliveries: isRange,
    weeklyDeliveries: isRange,
    monthlyDeliveries: isRange,
  }),
} satisfies Rules<SubscriptionSettings>;
