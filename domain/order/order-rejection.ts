/** Reasons for rejecting an order. The server sends one as the ApiError message, and the client translates it. */
export const orderRejections = [
  /** A price differs from what the customer saw, or a product is no longer available. */
  'order-changed',
  'not-enough-left',
  /** The amount is below the minimum or above the maximum, also of the pincode. */
  'amount-not-accepted',
  'delivery-time-taken',
  'coupon-expired',
  'coupon-used-up',
  /** The shop has withdrawn or changed the coupon since the customer applied it. */
  'coupon-not-valid',
  'not-deliverable',
  /** The region of the address does not have all products. */
  'not-in-region',
  'no-pincode',
  'shop-closed',
  /** The order mixes the products of an exclusive vendor with others. */
  'exclusive-vendor',
  'no-schedule',
  'no-document',
  /** The customer has reached an hourly limit. */
  'too-many-orders',
] as const;
export type OrderRejection = (typeof orderRejections)[number];
