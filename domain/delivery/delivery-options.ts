import type { Address } from '../user/address.ts';
import type { CustomDeliveryOption } from './delivery-settings.ts';
import { isSamePincode } from './same-pincode.ts';

/** Some ways of delivery are there for certain states and pincodes only. */
export function isOptionAvailable(
  { pincode, stateCode }: Pick<Address, 'pincode' | 'stateCode'>,
  { availableLocations }: Pick<CustomDeliveryOption, 'availableLocations'>,
): boolean {
  if (!availableLocations) return true;
  const { states = [], pincodes = [] } = availableLocations;
  return (
    states.some(state => state.stateCode === stateCode) ||
    pincodes.some(served => isSamePincode(served, pincode))
  );
}
