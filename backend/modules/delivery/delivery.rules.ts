import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, settingsWriteRules } from '#backend/engine/access/field-rules';
import { listOf, isObject } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Settings = Record<string, unknown>;

/** features/delivery: public, because guests check whether the shop delivers to them. */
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

const isSlotList = listOf(isObject);

/** features/delivery/manageSlots/{day}. Orders can arrive while an admin is editing, so the stored counts are kept. */
export const slotsRules = {
  view: caller => isSignedIn(caller) || undefined,
  create: saveSlots,
  update: saveSlots,
} satisfies Rules<DayOfSlots>;

function saveSlots(caller: Caller, change: Created<DayOfSlots> | Updated<DayOfSlots>): boolean {
  if (!isAdmin(caller) || !changesAreValid(change, { slots: isSlotList })) return false;
  const storedSlots = change.before?.slots ?? [];
  change.after.slots = change.after.slots.map(slot => ({
    ...slot,
    orderCreated: storedSlots.find(stored => isSameSlot(stored, slot))?.orderCreated ?? 0,
  }));
  return true;
}
