import type { Address } from '../user/address.ts';
import type { DeliverySettings } from './delivery-settings.ts';
import { parseDurationHours } from './duration.ts';
import { isSamePincode } from './same-pincode.ts';

/** Whether the shop delivers on the days of its schedule, or else in its usual time. Without this setting, it does. */
export const hasStandardDelivery = ({ isStoreDelivery }: Partial<DeliverySettings>): boolean =>
  isStoreDelivery?.isActive ?? true;

/** Whether the shop delivers within some hours, and can keep that. `estimatedTime` is what a delivery takes. */
export const hasInstantDelivery = (
  { instantDelivery }: Partial<DeliverySettings>,
  estimatedTime: string | undefined,
): boolean =>
  !!estimatedTime && !!instantDelivery?.isActive && instantDelivery.time >= parseDurationHours(estimatedTime);

/**
 * Whether the shop brings orders to its customers. Instant delivery has a switch of its own, but does not exist where the
 * price depends on the distance or the weight.
 */
export const makesDeliveries = (settings: Partial<DeliverySettings>): boolean =>
  hasStandardDelivery(settings) ||
  (!settings.isKmBasedDelivery &&
    !settings.deliveryByWeight?.active &&
    hasInstantDelivery(settings, settings.estimatedTime));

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

/** Whether the shop delivers to this pincode. */
export function deliversTo(pincode: string, settings: Partial<DeliverySettings>): boolean {
  if (deliversEverywhere(settings)) return true;
  const entry = settings.deliveryPincodes?.find(row => isSamePincode(row.pincode, pincode));
  return entry !== undefined && entry.active !== false;
}
