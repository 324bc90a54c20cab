import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { Address } from '#domain/user/address';

/** The order fields that the caller provides. The rest are filled in when the order is placed. */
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

/** The checkout fields other than the order lines and the address. */
export type CheckoutFields = Omit<OrderDetails, 'products' | 'address'>;

/** Images attached to the customer's comments, as data URLs by product id. */
export type CommentImages = Readonly<Record<string, readonly string[]>>;

type PlaceOrderArgs = [
  products: readonly OrderLine[],
  commentImages: CommentImages,
  address: Address,
  details: CheckoutFields,
];

/** A prepaid order that has not been paid yet. */
export interface OrderAwaitingPayment extends Order {
  listOfCommentImages?: CommentImages;
  /** The document id, set once the order is stored. */
  orderDocId?: string;
}

export interface OrderTopics {
  /** Places an order that is paid after the shop confirms it. */
  'order:placeOrder': PlaceOrderArgs;
  /** Also published after a failed request, once the app finds that only the response was lost. */
  'order:orderSuccessfullyPlaced': [];
  /** Starts a prepaid order, which is stored together with its payment. */
  'order:autoConfirmPlaceOrder': [...PlaceOrderArgs, isCodAvailableForCoupon: boolean];
}
