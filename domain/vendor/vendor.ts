import type { Section } from '../page/section.ts';

/** features/multiVendor/vendors/{vendorId}. For a vendor with an account, the id is the user id. */
export interface Vendor {
  name: string;
  /** Shown instead of `name` in vendor lists. */
  displayName?: string;
  phone?: string;
  email?: string;
  details?: string;
  active: boolean;
  createdAt?: Date;
  /** The active flag that the vendor controls. Default: true. */
  activeByVendor?: boolean;
  /** The vendor's products cannot share a cart with other vendors' products. */
  isExclusive?: boolean;
  regionId?: string;
  image?: { url: string; mob?: string };
  vendorAddress?: { lat?: number; lng?: number };
  /** The layout of the vendor's page. */
  sections?: readonly Section[];
  showUserDetails?: boolean;
  approveAllProducts?: boolean;
  /** The categories, subcategories and brands that the vendor can assign to products. Empty: none. */
  categories?: readonly string[];
  brands?: readonly string[];
  appointmentSlotLimit?: number;
}

/** A vendor in the list of those that can deliver to the customer. */
export interface ListedVendor extends Vendor {
  id: string;
  /** The road distance in kilometers, if vendors are selected by distance. */
  distance?: number;
}

/** features/multiVendor */
export interface MultiVendorSettings {
  active?: boolean;
  /** Show the vendor on products. */
  showVendorInfo?: boolean;
  /** Select vendors by their distance from the customer. */
  vendorKmBased?: boolean;
  vendorKmDistance?: number;
}

/** The customer's location, for selecting vendors by distance. */
export interface UserPlace {
  place: string;
  lat: number | null;
  lng: number | null;
}
