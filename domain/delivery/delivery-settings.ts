import type { TimeSlot } from '../time/time-slot.ts';

/** The upper limit of `maxDaysOfDelivery`. Every checkout lists that many days. */
export const MAX_DAYS_AHEAD = 365;

/** features/delivery. Amounts are strings; an empty string means not set. */
export interface DeliverySettings {
  defaultDeliveryAmt: string;
  /** The order value from which delivery is free. */
  freeDeliveryAmt: string;
  isStorePickup: boolean;
  storePickupCharges: string;
  isKmBasedDelivery: boolean;
  chargesPerKm: string;
  /** The cap on a distance-based delivery charge. */
  maxDeliveryOfKm: string;
  /** Up to `baseWeight` grams cost `baseCost`, and each further 100 grams `cost`. */
  deliveryByWeight: { active: boolean; cost: number; baseWeight: number; baseCost: number };
  isDeliverySchedule: boolean;
  isDeliveryScheduleMandatory: boolean;
  /** "Sunday" to "Saturday". */
  deliveryDays: readonly string[];
  timeSchedules: readonly TimeSlot[];
  maxDaysOfDelivery: number;
  /** The hours needed to prepare an order. */
  minHrs: number | null;
  allowSameDayDelivery: boolean;
  /** The cutoff for same-day delivery: "02:00 PM". */
  lastDeliveryTime: string;
  isAllowAllPincodes: boolean;
  /** An entry without `active` counts as active. */
  deliveryPincodes: readonly DeliveryPincode[];

  /** The fields below are not editable in the app. Durations are days:hours:minutes, e.g. "1:0:0". */
  isStoreDelivery?: { isActive: boolean; estimatedTime: string };
  instantDelivery?: { isActive: boolean; time: number };
  estimatedTime?: string;
}

export interface DeliveryPincode {
  pincode: string;
  cost?: string;
  active?: boolean;
  /** The minimum order amount for this pincode. */
  minAmnt?: number | null;
  freeDeliveryAmnt?: number | null;
}

/** An alternative delivery option, features/delivery/custom/{name}. Not editable in the app. */
export interface CustomDeliveryOption extends Partial<DeliverySettings> {
  /** Missing: available everywhere. */
  availableLocations?: { states?: readonly { stateCode: string }[]; pincodes?: readonly string[] };
}

/** One day's slots, features/delivery/manageSlots/{"Mon Dec 21 2026"}. Without a document, all slots are open. */
export interface DayOfSlots {
  slots: readonly ManagedSlot[];
}

export interface ManagedSlot extends TimeSlot {
  active: boolean;
  /** Null closes the slot, like 0. */
  orderLimit: number | null;
  /** Server-managed: the number of orders booked in this slot. */
  orderCreated: number;
}
