import {
  MAX_DAYS_AHEAD,
  type CustomDeliveryOption,
  type DayOfSlots,
  type DeliverySettings,
} from '#domain/delivery/delivery-settings';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { deliversEverywhere } from '#domain/delivery/delivers-to';
import { sortWeekdays } from '#domain/time/weekdays';
import { isAdmin, isSignedIn, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import {
  changesAreValid,
  preserved,
  settingsWriteRules,
  type AllFieldValidators,
} from '#backend/engine/access/field-rules';
import {
  isAmount,
  isAmountSetting,
  isBoolean,
  isObject,
  isText,
  listOf,
  nullable,
  objectOf,
  objectWith,
  optional,
} from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

/** Enough for every pincode in India. */
const MAX_PINCODES = 20_000;

/** Days, hours and minutes, such as 1:0:0. */
const isDuration = (value: unknown) => value === '' || (isText(value) && /^\d+:\d+:\d+$/.test(String(value)));

const settingsRules = settingsWriteRules<DeliverySettings>(isAdmin, {
  defaultDeliveryAmt: isAmountSetting,
  freeDeliveryAmt: isAmountSetting,
  isStorePickup: isBoolean,
  storePickupCharges: isAmountSetting,
  isKmBasedDelivery: isBoolean,
  chargesPerKm: isAmountSetting,
  maxDeliveryOfKm: isAmountSetting,
  deliveryByWeight: isObject,
  isDeliverySchedule: isBoolean,
  isDeliveryScheduleMandatory: isBoolean,
  deliveryDays: listOf(isText, 7),
  timeSchedules: listOf(objectWith({ start: isText, end: isText })),
  maxDaysOfDelivery: value => isAmount(value) && Number(value) <= MAX_DAYS_AHEAD,
  minHrs: nullable(isAmount),
  allowSameDayDelivery: isBoolean,
  lastDeliveryTime: isText,
  isAllowAllPincodes: isBoolean,
  deliveryPincodes: listOf(isObject, MAX_PINCODES),
  isStoreDelivery: preserved(objectWith({ isActive: isBoolean, estimatedTime: optional(isDuration) })),
  instantDelivery: preserved(objectWith({ isActive: isBoolean, time: isAmount })),
  estimatedTime: preserved(isDuration),
});

/** features/delivery */
export const deliveryFields = settingsRules.fields;

/** features/delivery/custom/{name} */
export const deliveryOptionFields: AllFieldValidators<CustomDeliveryOption> = {
  ...deliveryFields,
  availableLocations: objectOf<NonNullable<CustomDeliveryOption['availableLocations']>>({
    states: optional(listOf(objectWith({ stateCode: isText }), 1000)),
    pincodes: optional(listOf(isText, MAX_PINCODES)),
  }),
};

/** features/delivery: public, because guests check whether the shop delivers to them. */
export const deliveryRules = {
  view: publicView,
  create: saveSettings,
  update: saveSettings,
} satisfies Rules<DeliverySettings>;

function saveSettings(
  caller: Caller,
  change: Created<DeliverySettings> | Updated<DeliverySettings>,
): boolean {
  if (!settingsRules.update(caller, change)) return false;
  // Without this setting, the first pincode would restrict deliveries to it.
  change.after.isAllowAllPincodes ??= deliversEverywhere(change.before ?? {});
  // An edited list gets its new days at the end.
  const { deliveryDays } = change.after;
  if (deliveryDays) change.after.deliveryDays = sortWeekdays(deliveryDays);
  return true;
}

const isSlotList = listOf(
  objectWith({ start: isText, end: isText, active: isBoolean, orderLimit: nullable(isAmount) }),
);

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
