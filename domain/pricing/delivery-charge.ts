import type { CartItem } from '../cart/cart-item.ts';
import type { DeliveryPincode, DeliverySettings } from '../delivery/delivery-settings.ts';
import { isSamePincode } from '../delivery/same-pincode.ts';
import { sum } from './line-amounts.ts';

export interface DeliveryTerms {
  isDeliverable: boolean;
  charge: number;
  /** The order's value from which delivery is free; the largest number: never. */
  freeFrom: number;
  /** The least that must be ordered there. None where distance or weight make the price. */
  minAmount?: number;
  /** How long it takes: "1:0:0". The same holds for it. */
  estimatedTime?: string;
}

/** `kilometres` by road, when the shop reckons with them and both ends are known. */
export function deliveryTerms(
  settings: Partial<DeliverySettings>,
  pincode: string,
  lines: readonly CartItem[],
  kilometres?: number,
): DeliveryTerms {
  const row = settings.deliveryPincodes?.find(
    row => row.active !== false && isSamePincode(row.pincode, pincode),
  );
  const isByPlace = !settings.deliveryByWeight?.active && !isByDistance(settings, kilometres);
  const minAmount = isByPlace && row?.minAmnt;
  const estimatedTime = isByPlace && settings.estimatedTime;
  return {
    isDeliverable: settings.isAllowAllPincodes === true || row !== undefined,
    charge: chargeOf(settings, row, lines, kilometres),
    freeFrom: row?.freeDeliveryAmnt ?? parseIntSetting(settings.freeDeliveryAmt) ?? Number.MAX_VALUE,
    ...(minAmount && { minAmount }),
    ...(estimatedTime && { estimatedTime }),
  };
}

const isByDistance = (
  { isKmBasedDelivery }: Partial<DeliverySettings>,
  kilometres: number | undefined,
): kilometres is number => isKmBasedDelivery === true && kilometres !== undefined;

function chargeOf(
  settings: Partial<DeliverySettings>,
  row: DeliveryPincode | undefined,
  lines: readonly CartItem[],
  kilometres: number | undefined,
): number {
  const { chargesPerKm, maxDeliveryOfKm, deliveryByWeight } = settings;
  if (isByDistance(settings, kilometres)) {
    const charge = kilometres * amount(chargesPerKm);
    return maxDeliveryOfKm ? Math.min(charge, amount(maxDeliveryOfKm)) : charge;
  }
  if (deliveryByWeight?.active) {
    const { baseCost, baseWeight, cost } = deliveryByWeight;
    return baseCost + (Math.max(0, weightOf(lines) - baseWeight) / 100) * cost;
  }
  return amount(row?.cost || settings.defaultDeliveryAmt);
}

/** Grams. Of a subscription, what comes on one day. */
const weightOf = (lines: readonly CartItem[]) =>
  sum(lines.map(({ shippingWt, quantity, subData }) => shippingWt * (subData?.qtyPerDay ?? quantity)));

const amount = (text: string | undefined) => Number(text) || 0;

/** Settings keep amounts as texts; an empty one is none. */
export function parseIntSetting(text: string | number | null | undefined): number | undefined {
  const value = Number.parseInt(String(text ?? ''), 10);
  return Number.isNaN(value) ? undefined : value;
}
