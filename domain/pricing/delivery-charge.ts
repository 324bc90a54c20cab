import type { CartItem } from '../cart/cart-item.ts';
import { deliversEverywhere, lacksPincode, makesDeliveries } from '../delivery/delivers-to.ts';
import type { DeliveryPincode, DeliverySettings } from '../delivery/delivery-settings.ts';
import { isSamePincode } from '../delivery/same-pincode.ts';
import { sum } from './line-amounts.ts';
import { readNumber } from './read-number.ts';
import { roundMoney } from './round-money.ts';

interface DeliveryTerms {
  isDeliverable: boolean;
  charge: number;
  /** The order value from which delivery is free. Number.MAX_VALUE: never. */
  freeFrom: number;
  /** The minimum order amount for the pincode. Not set for distance- or weight-based pricing. */
  minAmount?: number;
  /** The delivery time, e.g. "1:0:0". Not set for distance- or weight-based pricing. */
  estimatedTime?: string;
}

/**
 * The road distance to the address in kilometers. Undefined if the shop does not charge by distance or a location is not
 * known, and "unknown" if it charges by a distance that cannot be determined.
 */
export type DeliveryDistance = number | 'unknown' | undefined;

export function deliveryTerms(
  settings: Partial<DeliverySettings>,
  pincode: string,
  lines: readonly CartItem[],
  kilometers?: DeliveryDistance,
): DeliveryTerms {
  const row = settings.deliveryPincodes?.find(
    row => row.active !== false && isSamePincode(row.pincode, pincode),
  );
  const isByPincode = !settings.deliveryByWeight?.active && !isByDistance(settings, kilometers);
  const minAmount = isByPincode && row?.minAmnt;
  const estimatedTime = isByPincode && makesDeliveries(settings) && settings.estimatedTime;
  return {
    isDeliverable:
      makesDeliveries(settings) &&
      (row !== undefined || (deliversEverywhere(settings) && !lacksPincode({ pincode }, settings))),
    charge: calculateCharge(settings, row, lines, kilometers),
    freeFrom:
      parseAmountSetting(row?.freeDeliveryAmnt) ??
      parseAmountSetting(settings.freeDeliveryAmt) ??
      Number.MAX_VALUE,
    ...(minAmount && { minAmount }),
    ...(estimatedTime && { estimatedTime }),
  };
}

const isByDistance = (
  { isKmBasedDelivery }: Partial<DeliverySettings>,
  kilometers: DeliveryDistance,
): kilometers is number | 'unknown' => isKmBasedDelivery === true && kilometers !== undefined;

function calculateCharge(
  settings: Partial<DeliverySettings>,
  row: DeliveryPincode | undefined,
  lines: readonly CartItem[],
  kilometers: DeliveryDistance,
): number {
  const { chargesPerKm, maxDeliveryOfKm, deliveryByWeight } = settings;
  if (isByDistance(settings, kilometers)) {
    if (kilometers === 'unknown') return 0;
    const charge = kilometers * parseAmount(chargesPerKm);
    return Math.min(charge, parseAmount(maxDeliveryOfKm) || Infinity);
  }
  if (deliveryByWeight?.active) {
    const { baseCost, baseWeight, cost } = deliveryByWeight;
    return baseCost + (Math.max(0, totalWeight(lines) - baseWeight) / 100) * cost;
  }
  return parseAmountSetting(row?.cost) ?? parseAmountSetting(settings.defaultDeliveryAmt) ?? 0;
}

/** The total weight in grams. A subscription counts one day's quantity. */
const totalWeight = (lines: readonly CartItem[]) =>
  sum(lines.map(({ shippingWt, quantity, subData }) => shippingWt * (subData?.qtyPerDay ?? quantity)));

const parseAmount = (text: string | undefined) => Number(text) || 0;

/** Parses an amount that the settings store as a string. Returns undefined if it is empty. */
export function parseAmountSetting(text: string | number | null | undefined): number | undefined {
  const value = readNumber(text);
  return value === undefined ? undefined : roundMoney(value);
}
