import { isAdmin } from '../caller.ts';
import { saves } from './fields.ts';
import { everybody, type Rules } from './rules.ts';

type Settings = Record<string, unknown>;

/** features/delivery: guests ask whether the shop comes to them. */
export const deliveryRules = {
  view: everybody,
  ...saves<Settings>(
    isAdmin,
    [
      'defaultDeliveryAmt',
      'freeDeliveryAmt',
      'isStorePickup',
      'storePickupCharges',
      'isKmBasedDelivery',
      'chargesPerKm',
      'maxDeliveryOfKm',
      'deliveryByWeight',
      'isDeliverySchedule',
      'isDeliveryScheduleMandatory',
      'deliveryDays',
      'timeSchedules',
      'maxDaysOfDelivery',
      'minHrs',
      'allowSameDayDelivery',
      'lastDeliveryTime',
      'isAllowAllPincodes',
      'deliveryPincodes',
    ],
    ['isStoreDelivery', 'instantDelivery', 'estimatedTime'],
  ),
} satisfies Rules<Settings>;
