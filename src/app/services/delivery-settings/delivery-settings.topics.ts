import type { CartItem } from '#domain/cart/cart-item';
import type { Merged } from '#domain/cloud/document-types';
import type { RowEdit, WithId } from '#domain/cloud/values';
import type {
  CustomDeliveryOption,
  DayOfSlots,
  DeliverySettings,
  ManagedSlot,
} from '#domain/delivery/delivery-settings';
import type { OrderQuote } from '#domain/order/order-quote';
import type { Address } from '#domain/user/address';

export interface DeliverySettingsTopics {
  'delivery-settings:checkPincode': [pincode: string];
  'delivery-settings:pincodeDeliverable': [];
  'delivery-settings:pincodeNotDeliverable': [];

  'delivery-settings:saveDeliverySettings': [
    changes: Omit<Merged<'features/delivery'>, 'isStoreDelivery' | 'instantDelivery' | 'estimatedTime'>,
  ];
  'delivery-settings:saveDeliverySettingsSuccess': [];
  'delivery-settings:getDeliverySettingsData': [];
  'delivery-settings:publishDeliverySettingsData': [settings: DeliverySettings];

  /** Requests an order quote. Without `option`, standard delivery applies. */
  'delivery-settings:getOrderPaymentDetails': [
    address: Address,
    products: readonly CartItem[],
    isGstApplicable: boolean,
    option?: WithId<CustomDeliveryOption>,
  ];
  'delivery-settings:publishOrderPaymentDetails': [quote: OrderQuote];

  /** `day` is the document id, for example "Mon Dec 21 2026". */
  'delivery-settings:getSlotsWithDate': [day: string];
  'delivery-settings:slotsWithDate': [slots: DayOfSlots | undefined];
  /** `edits` holds every slot of the day as it was loaded and as it is now, or null if it is no longer scheduled. */
  'delivery-settings:updateSlot': [{ date: Date; edits: readonly RowEdit<ManagedSlot>[] }];
  'delivery-settings:slotUpdated': [];
  'delivery-settings:getManageSlots': [];
  'delivery-settings:publishManageSlots': [days: WithId<DayOfSlots>[]];
}
