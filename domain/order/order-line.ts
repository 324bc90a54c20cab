import type { CartItem } from '../cart/cart-item.ts';

/** The tax in an amount. A line has all fields, a delivery the first two. */
export interface GstBreakdown {
  /** Percent. */
  value: number;
  /** Money. */
  total: number;
  /** Percent, each half of the rate. */
  cgst?: number;
  sgst?: number;
  igst?: number;
}

/** A line that has been priced, and that an order stores. */
export interface OrderLine extends CartItem {
  gstObj: GstBreakdown;
  /** Its share of the order's coupon, and of the membership's discount. */
  couponDiscount?: number;
  membershipDiscount?: number;
  /** Of "pieces": pieces in all. Only in stored orders, whose `price` is then that of the whole line. */
  totalPieces?: number;
  vendorStatus?: { id: string; status: string; unavailableQty: number };
  rating?: number;
}
