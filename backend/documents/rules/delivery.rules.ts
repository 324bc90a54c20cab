/*
 * Holds the rules for delivery settings and for the slots of each day. Everybody reads the
 * settings, signed-in callers the slots, and administrators write both. Saving slots also rewrites
 * the change, so that the count of orders comes from the stored document and not from the editor.
 */
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { isAdmin, isSignedIn, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, saves } from './fields.ts';
import { listOf, record } from './forms.ts';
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

const slotsOf = listOf(record);

/** features/delivery/manageSlots/{day}. Orders are counted while administrators edit, so the stored count stays. */
export const slotsRules = {
  view: caller => isSignedIn(caller) || undefined,
  create: saveSlots,
  update: saveSlots,
} satisfies Rules<DayOfSlots>;

function saveSlots(caller: Caller, change: Created<DayOfSlots> | Updated<DayOfSlots>): boolean {
  if (!isAdmin(caller) || !changesFit(change, { slots: slotsOf })) return false;
  // A day that is created has no stored slots, so each of its counts starts at 0.
  const counted = change.before?.slots ?? [];
  // If 7 orders are stored and an editor opened earlier sends 5, the slot keeps 7. One that
  // matches no stored slot, new or altered beyond recognition, gets 0. The change itself is
  // altered, so this must happen before it is written.
  change.after.slots = change.after.slots.map(slot => ({
    ...slot,
    orderCreated: counted.find(known => isSameSlot(known, slot))?.orderCreated ?? 0,
  }));
  return true;
}
