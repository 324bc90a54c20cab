import type { TimeSlot } from '../time/time-slot.ts';

/** How and where the shop delivers, features/delivery. Amounts are texts, and an empty one is none. */
export interface DeliverySettings {
  defaultDeliveryAmt: string;
  /** Delivery is free from this value on. */
  freeDeliveryAmt: string;
  isStorePickup: boolean;
  storePickupCharges: string;
  isKmBasedDelivery: boolean;
  chargesPerKm: string;
  /** The most that a delivery by distance costs. */
  maxDeliveryOfKm: string;
  /** Grams. */
  deliveryByWeight: { active: boolean; cost: number; baseWeight: number; baseCost: number };
  isDeliverySchedule: boolean;
  isDeliveryScheduleMandatory: boolean;
  /** "Sunday" to "Saturday". */
  deliveryDays: readonly string[];
  timeSchedules: readonly TimeSlot[];
  maxDaysOfDelivery: number;
  /** Hours that the shop needs to get an order ready. */
  minHrs: number | null;
  allowSameDayDelivery: boolean;
  /** "02:00 PM": whoever orders later gets it tomorrow at the earliest. */
  lastDeliveryTime: string;
  isAllowAllPincodes: boolean;
  /** A row without `active` is served. */
  deliveryPincodes: readonly DeliveryPincode[];

  /** No screen writes what follows. Times are days, hours and minutes: "1:0:0". */
  isStoreDelivery?: { isActive: boolean; estimatedTime: string };
  instantDelivery?: { isActive: boolean; time: number };
  estimatedTime?: string;
}

export interface DeliveryPincode {
  pincode: string;
  cost?: string;
  active?: boolean;
  /** The least that must be ordered there. */
  minAmnt?: number | null;
  freeDeliveryAmnt?: number | null;
}

/** Another way of delivery with terms of its own, features/delivery/custom/{its name}. No screen writes it. */
export interface CustomDeliveryOption extends Partial<DeliverySettings> {
  /** Missing: everywhere. */
  availableLocations?: { states?: readonly { stateCode: string }[]; pincodes?: readonly string[] };
}

/** The slots of one day, features/delivery/manageSlots/{"Mon Dec 21 2026"}. A day without a record offers all. */
export interface DayOfSlots {
  slots: readonly ManagedSlot[];
}

export interface ManagedSlot extends TimeSlot {
  active: boolean;
  orderLimit: number;
  /** Backend. */
  orderCreated: number;
}
