/** A part of the area that the shop serves, features/multiRegion/regions/{id}. */
export interface Region {
  name: string;
  active: boolean;
  /** Empty: any. */
  pincodes: readonly number[];
  createdAt: Date;
  /** Who serves it. */
  vendorId?: string;
  /** Where its shop lies, and how far it delivers. No screen writes them. */
  lat?: number;
  lng?: number;
  radiusKm?: number;
}

/** features/multiRegion */
export interface MultiRegionSettings {
  active?: boolean;
  /** How a shopper's region is found: by choice, or by where the phone is. Missing: by choice. */
  regionType?: 'pincodes' | 'area';
}

/** The region whose shop is nearest to a phone. Any status but "success": nobody knows. */
export interface NearestRegion {
  status: string;
  deliverable?: boolean;
  region?: { id: string; name: string; vendorId?: string };
}
