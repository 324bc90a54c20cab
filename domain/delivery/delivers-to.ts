import type { DeliverySettings } from './delivery-settings.ts';
import { isSamePincode } from './same-pincode.ts';

/** Whether the shop comes to this pincode at all. `settings` may be missing or not complete yet. */
export function deliversTo(pincode: string, settings: Partial<DeliverySettings> = {}): boolean {
  if (settings.isAllowAllPincodes) return true;
  const served = settings.deliveryPincodes?.find(row => isSamePincode(row.pincode, pincode));
  return served !== undefined && served.active !== false;
}
