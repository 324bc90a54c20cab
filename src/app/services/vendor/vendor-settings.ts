/** How several sellers share the shop. It is learnt once in a run of the app, by the home tab. */
export interface VendorSettings {
  isMultiVendorAvailable: boolean;
  /** Vendors are offered by their distance from the shopper, up to `vendorDistance` kilometres. */
  vendorBasedOnKm: boolean;
  vendorDistance: number;
  /** Ids of those who share no cart with others. */
  exclusiveVendors: readonly string[];
  /** Products tell who sells them. */
  showVendorInfo: boolean;
}

export const singleVendorSettings: VendorSettings = {
  isMultiVendorAvailable: false,
  vendorBasedOnKm: false,
  vendorDistance: 0,
  exclusiveVendors: [],
  showVendorInfo: false,
};
