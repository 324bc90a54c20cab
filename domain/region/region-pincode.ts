import { isSamePincode, normalizePincode } from '../delivery/same-pincode.ts';
import type { Region, RegionPincode } from './region.ts';

export function toRegionPincode(typed: string): RegionPincode {
  const plain = normalizePincode(typed);
  return /^[1-9]\d*$/.test(plain) ? Number(plain) : typed.trim();
}

/** Whether the region serves the pincode. A pincode that is stored as a number lacks its leading zeros. */
export const servesPincode = ({ pincodes }: Pick<Region, 'pincodes'>, pincode: string): boolean =>
  !pincodes?.length ||
  pincodes.some(
    served =>
      isSamePincode(served, pincode) ||
      (typeof served === 'number' && isSamePincode(served, normalizePincode(pincode).replace(/^0+/, ''))),
  );

/** Returns those of the pincodes, each once, that no region serves. Without regions, the shop delivers to all of them. */
export const findUnservedPincodes = (
  regions: readonly Pick<Region, 'pincodes'>[],
  pincodes: readonly string[],
): string[] =>
  regions.length
    ? [...new Set(pincodes.map(pincode => pincode.trim()))].filter(
        pincode => pincode && !regions.some(region => servesPincode(region, pincode)),
      )
    : [];

/**
 * Returns the pincode that a customer has typed, or undefined if it cannot be one, like "0" or a word. Where addresses have
 * no pincodes, a region may list such a text nevertheless.
 */
export const parseTypedPincode = (
  region: Pick<Region, 'pincodes'>,
  typed: string,
): RegionPincode | undefined =>
  /[1-9]/.test(normalizePincode(typed)) || (region.pincodes?.length && servesPincode(region, typed))
    ? toRegionPincode(typed)
    : undefined;
