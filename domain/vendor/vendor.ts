import type { Section } from '../page/section.ts';

/** A seller in the shop, features/multiVendor/vendors/{vendorId}. One who signs in has the id of the account. */
export interface Vendor {
  name: string;
  /** Stands in lists of vendors in place of the name. */
  displayName?: string;
  phone?: string;
  email?: string;
  details?: string;
  active: boolean;
  createdAt?: Date;
  /** The vendor's own switch; missing: on. */
  activeByVendor?: boolean;
  /** Shares no cart with other sellers. */
  isExclusive?: boolean;
  regionId?: string;
  image?: { url: string; mob?: string };
  vendorAddress?: { lat?: number; lng?: number };
  /** The vendor's own page. */
  sections?: readonly Section[];
  showUserDetails?: boolean;
  approveAllProducts?: boolean;
  /** What the vendor may file products under; empty: everything. */
  categories?: readonly string[];
  brands?: readonly string[];
  appointmentSlotLimit?: number;
}

/** A vendor among those who can deliver. */
export interface ListedVendor extends Vendor {
  id: string;
  /** Kilometres by road, where the shop sells by distance. */
  distance?: number;
}

/** features/multiVendor */
export interface MultiVendorSettings {
  active?: boolean;
  /** Products tell who sells them. */
  showVendorInfo?: boolean;
  /** Vendors are offered by their distance from the shopper. */
  vendorKmBased?: boolean;
  vendorKmDistance?: number;
}

/** Where the shopper wants to buy, in a shop that sells by distance. */
export interface UserPlace {
  place: string;
  lat: number | null;
  lng: number | null;
}
