import type { CartItem } from '../cart/cart-item.ts';

/** The tax included in an amount. Order lines have all fields; delivery has only `value` and `total`. */
export interface GstBreakdown {
  /** The tax rate in percent. */
  value: number;
  /** The tax amount. */
  total: number;
  /** Percent. `cgst` and `sgst` are each half of the rate. */
  cgst?: number;
  sgst?: number;
  igst?: number;
}

/** A vendor's progress on a line. "notSet": not handled yet. "prepared": ready to dispatch. */
export const vendorLineStatuses = ['notSet', 'prepared', 'dispatched', 'cancelled'] as const;
export type VendorLineStatus = (typeof vendorLineStatuses)[number];

/** A priced line, as stored in an order. */
export interface OrderLine extends CartItem {
  gstObj: GstBreakdown;
  /** The line's share of the coupon discount and of the membership discount. */
  couponDiscount?: number;
  membershipDiscount?: number;
  /** For "pieces": the total number of pieces. Only in stored orders, where `price` is then the line total. */
  totalPieces?: number;
  vendorStatus?: { id: string; status: VendorLineStatus; unavailableQty: number };
  rating?: number;
}
