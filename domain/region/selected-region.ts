import type { RegionPincode } from './region.ts';

/** The region that the customer is shopping in. */
export interface SelectedRegion {
  id: string;
  name: string;
  /** Null if the region was determined from the device location. */
  pincode: RegionPincode | null;
  vendorId: string | null;
}
