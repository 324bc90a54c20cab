import { roundMoney } from '../pricing/round-money.ts';
import type { PickDropRequest } from './pick-drop-order.ts';

/** features/pickDrop */
export interface PickDropSettings {
  active: boolean;
  /** A package up to `baseWeight` kg costs `baseCost`, and each further kg `cost`. */
  deliveryByWeight?: { baseCost: number; baseWeight: number; cost: number };
  /** The price of a road kilometer. */
  costPerKm: number;
  /** Tax, in percent. */
  gst: number;
}

/** Returns a job's price with tax, or undefined without weight prices. It is never below that of the base weight. */
export function pickDropPrice(
  { weight }: Pick<PickDropRequest, 'weight'>,
  distanceCharge: number,
  { deliveryByWeight, gst }: PickDropSettings,
): number | undefined {
  if (!deliveryByWeight) return undefined;
  const { baseCost, baseWeight, cost } = deliveryByWeight;
  const extraWeight = Math.max(weight - baseWeight, 0);
  // An import can leave a text, to which the other charges would be appended.
  const net = Number(baseCost) + extraWeight * cost + roundMoney(distanceCharge);
  return roundMoney(net + roundMoney((net * gst) / 100));
}
