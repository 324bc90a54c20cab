import type { Address } from '../user/address.ts';
import type { DeliverySettings } from './delivery-settings.ts';
import { isSamePincode } from './same-pincode.ts';

/** Whether the shop brings orders to its customers. Without this setting, it does. */
export const makesDeliveries = ({ isStoreDelivery }: Partial<DeliverySettings>): boolean =>
  isStoreDelivery?.isActive ?? true;

/** A shop that has not restricted its pincodes yet delivers everywhere. */
export const deliversEverywhere = ({
  isAllowAllPincodes,
  deliveryPincodes,
}: Partial<DeliverySettings>): boolean => isAllowAllPincodes ?? !deliveryPincodes?.length;

/** Whether the shop limits its deliveries to some pincodes, or has other prices for them. */
export const usesPincodes = (settings: Partial<DeliverySettings>): boolean =>
  !deliversEverywhere(settings) || !!settings.deliveryPincodes?.some(({ active }) => active !== false);

/** Whether only a pincode is missing for the shop to know if it delivers to an address, and at what price. */
export const lacksPincode = (
  { pincode }: Pick<Address, 'pincode'>,
  settings: Partial<DeliverySettings>,
): boolean => !pincode.trim() && makesDeliveries(settings) && usesPincodes(settings);

/** Whether the shop delivers to this pincode. `settings` may be missing or incomplete. */
export function deliversTo(pincode: string, settings: Partial<DeliverySettings> = {}): boolean {
  if (deliversEverywhere(settings)) return true;
  const entry = settings.deliveryPincodes?.find(row => isSamePincode(row.pincode, pincode));
  return entry !== undefined && entry.active !== false;
}
