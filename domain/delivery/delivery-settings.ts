/** How and where the shop delivers, features/delivery. */
export interface DeliverySettings {
  isAllowAllPincodes: boolean;
  /** A row without `active` is served. */
  deliveryPincodes: readonly { pincode: string; active?: boolean }[];
}
