import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, settingsWriteRules } from '#backend/engine/access/field-rules';
import { listOf, isObject } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Settings = Record<string, unknown>;

/** features/delivery: guests ask whether the shop comes to them. */
export const deliveryRules = {
  view: publicView,
  ...settingsWriteRules<Settings>(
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

const slotsOf = listOf(isObject);

/** features/delivery/manageSlots/{day}. Orders are counted while administrators edit, so the stored count stays. */
export const slotsRules = {
  view: caller => isSignedIn(caller) || undefined,
  create: saveSlots,
  update: saveSlots,
} satisfies Rules<DayOfSlots>;

function saveSlots(caller: Caller, change: Created<DayOfSlots> | Updated<DayOfSlots>): boolean {
  if (!isAdmin(caller) || !changesAreValid(change, { slots: slotsOf })) return false;
  const counted = change.before?.slots ?? [];
  change.after.slots = change.after.slots.map(slot => ({
    ...slot,
    orderCreated: counted.find(known => isSameSlot(known, slot))?.orderCreated ?? 0,
  }));
  return true;
}
