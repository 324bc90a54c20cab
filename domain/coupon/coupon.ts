import type { Product } from '../product/product.ts';

/** features/coupons/codes/{id} */
export interface Coupon {
  /** The coupon code, in uppercase. */
  name: string;
  /** The maximum number of uses across all users. Missing: 0. */
  qty?: number;
  /** Server-managed: the number of uses so far. Missing: 0. */
  usage?: number;
  /** The maximum number of uses by one user. Missing: 1. */
  perUser?: number;
  minOrderAmount: number;
  type: 'percentage' | 'flat';
  amount: number;
  /** The cap on a percentage discount. 0: no limit. */
  maxDiscount: number;
  /** The last valid day. Without one, the coupon is not valid. */
  validUpto?: string;
  /** Whether `notApplicableProducts` is ignored, an allowlist or a blocklist. Default: "all". */
  applicableStatus?: 'all' | 'applicable' | 'notApplicable';
  notApplicableProducts: readonly CouponProduct[];
  createdAt: Date;
  /** If `isAllowed`, only the listed users can use the coupon. */
  specificUsers?: { isAllowed: boolean; users: readonly { id: string }[] };
  /** False: cannot be combined with cash on delivery. */
  codAvailable?: boolean;
  description?: string;
  /** Server-managed: the coupon appears in the customers' coupon list. */
  isShown?: boolean;
}

/** A product in a coupon's list, with the name and image that it had when it was added. */
export interface CouponProduct {
  id: string;
  data?: Pick<Product, 'prodName' | 'coverPic'>;
}

/** features/coupons. Not editable in the app. */
export interface CouponSettings {
  /** List all coupon codes to customers; otherwise they must know a code. True if the document is missing. */
  showAllCoupons?: boolean;
}
