import type { GstBreakdown, OrderLine } from './order-line.ts';

/** The server's quote for a checkout: current prices, tax and delivery. */
export interface OrderQuote {
  products: OrderLine[];
  delivery: {
    deliveryCost: number;
    /** 'distance_unknown': the price depends on the distance, which cannot be determined at the moment. */
    status: 'deliverable' | 'not_deliverable' | 'distance_unknown';
    /** The order value from which delivery is free. Number.MAX_VALUE: never. */
    freeDeliveryAmount: number;
    /** The minimum order amount for the pincode. */
    minAmount?: number;
    /** Days, hours and minutes: "1:0:0". */
    estimatedDeliveryTime?: string;
  };
  /** The ids of the products that the region of the address does not have. */
  notInRegion: readonly string[];
  /** The total at list prices, including tax. */
  totalMrp: number;
  discountOnMrp: number;
  /** Includes the tax on delivery. */
  totalGst: number;
  deliveryGstObj: GstBreakdown;
  /** Includes delivery and `extraCharge`. */
  totalPayable: number;
  /** The shop's extra charge on every order. */
  extraCharge: number;
  /** The key that the server uses to look up this quote. */
  quoteId: string;
}

/** The calculated part of a quote. */
export type QuotedAmounts = Omit<OrderQuote, 'notInRegion' | 'quoteId'>;

/** A coupon that the server has accepted. */
export interface AppliedCoupon {
  data: { couponId: string; codAvailable?: boolean };
  details: {
    /** 0: the coupon applies to none of the products. */
    totalCouponDiscount: number;
    totalGst: number;
    /** Includes delivery; before the membership discount. */
    totalAmountToPaid: number;
    products: OrderLine[];
  };
}

/** The result of 'orders-verifyCouponCode'. `failureMsg` is shown to the user. */
export type CouponResult = ({ success: true } & AppliedCoupon) | { success: false; failureMsg: string };
