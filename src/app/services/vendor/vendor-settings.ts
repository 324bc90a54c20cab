/** Multi-vendor settings. The home tab loads them once per app run. */
export interface VendorSettings {
  isMultiVendorAvailable: boolean;
  /** Lists only vendors within `vendorDistance` kilometers of the customer, nearest first. */
  vendorBasedOnKm: boolean;
  vendorDistance: number;
  /** Whether products show their vendor. */
  showVendorInfo: boolean;
}

export const singleVendorSettings: VendorSettings = {
  isMultiVendorAvailable: false,
  vendorBasedOnKm: false,
  vendorDistance: 0,
  showVendorInfo: false,
};
