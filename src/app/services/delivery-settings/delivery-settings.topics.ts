export interface DeliverySettingsTopics {
  'delivery-settings:checkPincode': [pincode: string];
  'delivery-settings:pincodeDeliverable': [];
  'delivery-settings:pincodeNotDeliverable': [];
}
