/** The part of the shop's area in which somebody buys. */
export interface SelectedRegion {
  id: string;
  name: string;
  /** Null when the region was found by position. */
  pincode: number | null;
  vendorId: string | null;
}
