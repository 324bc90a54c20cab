import type { DeliverySettings } from './delivery-settings.ts';
import { isSamePincode } from './same-pincode.ts';

/** Whether the shop delivers to this pincode. `settings` may be missing or incomplete. */
export function deliversTo(pincode: string, settings: Partial<DeliverySettings> = {}): boolean {
  if (settings.isAllowAllPincodes) return true;
  const entry = settings.deliveryPincodes?.find(row => isSamePincode(row.pincode, pincode));
  return entry !== undefined && entry.active !== false;
}
