import type { GstBreakdown, OrderLine } from './order-line.ts';

/** What the backend answers to somebody who is about to order: fresh prices, tax and delivery. */
export interface OrderQuote {
  products: OrderLine[];
  delivery: {
    deliveryCost: number;
    status: 'deliverable' | 'not_deliverable';
    /** Delivery is free from this value on. The largest number: never. */
    freeDeliveryAmount: number;
    /** The least that must be ordered there. */
    minAmount?: number;
    /** Days, hours and minutes: "1:0:0". */
    estimatedDeliveryTime?: string;
  };
  /** At list prices, with tax. */
  totalMrp: number;
  discountOnMrp: number;
  /** With that of the delivery. */
  totalGst: number;
  deliveryGstObj: GstBreakdown;
  /** With delivery and the shop's own charge. */
  totalPayable: number;
  /** The shop's own charge on every order. */
  extraCharge: number;
  /** By which the backend finds it again. */
  quoteId: string;
}

/** A coupon that the backend has taken. */
export interface AppliedCoupon {
  data: { couponId: string; codAvailable?: boolean };
  details: {
    /** 0: it covers nothing of this order. */
    totalCouponDiscount: number;
    totalGst: number;
    /** With delivery, before the membership's discount. */
    totalAmountToPaid: number;
    products: OrderLine[];
  };
}

/** What 'orders-verifyCouponCode' answers; why not, in words for people. */
export type CouponResult = ({ success: true } & AppliedCoupon) | { success: false; failureMsg: string };
