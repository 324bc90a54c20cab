/** How and where the shop delivers, features/delivery. */
export interface DeliverySettings {
  isAllowAllPincodes: boolean;
  deliveryPincodes: readonly { pincode: string }[];
}
