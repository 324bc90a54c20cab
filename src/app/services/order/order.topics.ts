import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { Address } from '#domain/user/address';

/** What the checkout has settled. The rest of an order is filled in when it is placed. */
export type CheckoutFields = Omit<
  Order,
  | 'orderId'
  | 'status'
  | 'createdAt'
  | 'userId'
  | 'userName'
  | 'msgId'
  | 'discount'
  | 'region'
  | 'vendorId'
  | 'payment'
  | 'products'
  | 'address'
>;

/** Pictures to the shopper's notes: data URLs, by the id of the product. */
export type CommentImages = Readonly<Record<string, readonly string[]>>;

type Placed = [
  products: readonly OrderLine[],
  commentImages: CommentImages,
  address: Address,
  details: CheckoutFields,
];

export interface OrderTopics {
  /** The shop confirms it first, and asks for the money then. */
  'order:placeOrder': Placed;
  'order:orderSuccessfullyPlaced': [];
  /** It is paid first, and stored together with the payment. */
  'order:autoConfirmPlaceOrder': [...Placed, isCodAvailableForCoupon: boolean];
}
