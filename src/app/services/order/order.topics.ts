import type { Order } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { OrderLine } from '#domain/order/order-line';
import type { Address } from '#domain/user/address';

/** What is being ordered. The rest of an order is filled in when it is placed. */
export type OrderDetails = Omit<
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
>;

/** What the checkout has settled beside the lines and the address. */
export type CheckoutFields = Omit<OrderDetails, 'products' | 'address'>;

/** Pictures to the shopper's notes: data URLs, by the id of the product. */
export type CommentImages = Readonly<Record<string, readonly string[]>>;

type Placed = [
  products: readonly OrderLine[],
  commentImages: CommentImages,
  address: Address,
  details: CheckoutFields,
];

/** An order that is paid first, on its way to the payment. */
export interface OrderAwaitingPayment extends Order {
  listOfCommentImages?: CommentImages;
  /** The id of its document, from the moment that it is stored. */
  orderDocId?: string;
}

export interface OrderTopics {
  /** The shop confirms it first, and asks for the money then. */
  'order:placeOrder': Placed;
  'order:orderSuccessfullyPlaced': [];
  /** In place of it: there is something that the shopper can mend. */
  'order:orderRefused': [why: OrderRejection];
  /** It is paid first, and stored together with the payment. */
  'order:autoConfirmPlaceOrder': [...Placed, isCodAvailableForCoupon: boolean];
}
