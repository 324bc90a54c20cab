/** Why the shop does not take an order. The refusal's text is one of these, and the app says it in words. */
export const orderRejections = [
  /** Something costs other than the shopper has seen, or is not on offer any more. */
  'order-changed',
  'not-enough-left',
  'delivery-time-taken',
  'coupon-not-valid',
  'not-deliverable',
  'shop-closed',
] as const;
export type OrderRejection = (typeof orderRejections)[number];
