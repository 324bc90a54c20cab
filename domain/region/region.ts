/** A number, unless that would lose a part of the pincode, as with "01067" and "SW1A 1AA". */
export type RegionPincode = number | string;

export const MAX_REGION_PINCODES = 5000;

/** A service region, features/multiRegion/regions/{id}. */
export interface Region {
  name: string;
  active: boolean;
  /** Empty or missing: any pincode. */
  pincodes?: readonly RegionPincode[];
  createdAt: Date;
  /** The vendor that serves the region. */
  vendorId?: string;
  /** The location of the region's store and its delivery radius. Not editable in the app. */
  lat?: number;
  lng?: number;
  radiusKm?: number;
}

/** features/multiRegion */
export interface MultiRegionSettings {
  active?: boolean;
  /** How a customer's region is determined: manual selection ("pincodes", the default) or device location. */
  regionType?: 'pincodes' | 'area';
}

/** The region whose store is nearest to the device. Any status other than "success" means the lookup failed. */
export interface NearestRegion {
  status: string;
  deliverable?: boolean;
  region?: { id: string; name: string; vendorId?: string };
}
