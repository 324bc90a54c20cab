import type { Address } from '../user/address.ts';
import type { CustomDeliveryOption } from './delivery-settings.ts';
import { isSamePincode } from './same-pincode.ts';

/** Whether a delivery option serves the address. Options can be limited to certain states and pincodes. */
export function isOptionAvailable(
  { pincode, stateCode }: Pick<Address, 'pincode' | 'stateCode'>,
  { availableLocations }: Pick<CustomDeliveryOption, 'availableLocations'>,
): boolean {
  const { states, pincodes } = availableLocations ?? {};
  if (!states && !pincodes) return true;
  return (
    !!states?.some(state => state.stateCode === stateCode) ||
    !!pincodes?.some(allowed => isSamePincode(allowed, pincode))
  );
}
