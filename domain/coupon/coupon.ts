import type { Product } from '../product/product.ts';

/** features/coupons/codes/{id} */
export interface Coupon {
  /** What people type, in capitals. */
  name: string;
  /** How often it can be used in all. */
  qty: number;
  /** Backend: how often it has been. */
  usage: number;
  perUser: number;
  minOrderAmount: number;
  type: 'percentage' | 'flat';
  amount: number;
  /** The most that a percentage gives. 0: no limit. */
  maxDiscount: number;
  /** Its last day. */
  validUpto: string;
  /** What `notApplicableProducts` means. Missing: "all". */
  applicableStatus?: 'all' | 'applicable' | 'notApplicable';
  notApplicableProducts: readonly { id: string; data?: Product }[];
  createdAt: Date;
  /** When allowed, for nobody else. */
  specificUsers?: { isAllowed: boolean; users: readonly { id: string }[] };
  /** False: not together with cash on delivery. */
  codAvailable?: boolean;
  description?: string;
  /** Backend: shoppers may see it in their list. */
  isShown?: boolean;
}

/** features/coupons. No screen writes it. */
export interface CouponSettings {
  /** Shoppers see all codes; otherwise they have to know them. A shop without this record shows them. */
  showAllCoupons?: boolean;
}
