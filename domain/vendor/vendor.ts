/** A seller in the shop, features/multiVendor/vendors/{vendorId}. One who signs in has the id of the account. */
export interface Vendor {
  name: string;
  active: boolean;
}
