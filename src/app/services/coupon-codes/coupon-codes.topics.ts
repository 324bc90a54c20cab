import type { WithId } from '#domain/cloud/values';
import type { Coupon, CouponProduct } from '#domain/coupon/coupon';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import type { ProductListItem } from '#domain/product/product-list-item';

export interface CouponCodesTopics {
  /** Publishes all coupons, and again after every change until "coupon-codes:removeSubs". */
  'coupon-codes:getAllCouponCodes': [];
  'coupon-codes:publishAllCouponCodes': [coupons: WithId<Coupon>[]];
  'coupon-codes:noCouponCodes': [];
  'coupon-codes:removeSubs': [];
  /** Pass the same `id` when trying again, so that a lost response does not lead to a second coupon. */
  'coupon-codes:addNewCouponCode': [coupon: Omit<Coupon, 'createdAt'> & { id?: string }];
  'coupon-codes:couponCodeAlreadyExists': [name: string];
  'coupon-codes:addNewCouponCodeSuccess': [];
  'coupon-codes:editCouponCode': [couponId: string, fields: Partial<Coupon>];
  'coupon-codes:editCouponCodeSuccess': [];
  'coupon-codes:deleteCouponCode': [couponId: string];
  'coupon-codes:deleteCouponCodeSuccess': [];
  'coupon-codes:deleteEditCouponCode': [couponId: string];
  'coupon-codes:deleteEditCouponCodeSuccess': [];
  'coupon-codes:addProductAsNotApplicable': [product: CouponProduct, couponId: string];
  'coupon-codes:addProductAsNotApplicableSuccess': [];
  'coupon-codes:removeNotApplicableProduct': [product: CouponProduct, couponId: string];
  'coupon-codes:removeNotApplicableProductSuccess': [];
  'coupon-codes:updateApplicableStatus': [status: NonNullable<Coupon['applicableStatus']>, couponId: string];
  'coupon-codes:updateApplicableStatusSuccess': [];

  /** Validates a coupon entered at checkout. */
  'coupon-codes:verifyCouponCode': [
    request: { code: string; paymentDetails: OrderQuote; isGstApplicable: boolean },
  ];
  'coupon-codes:couponCodeApplied': [result: AppliedCoupon];
  /** `failureMsg` is shown to the user. */
  'coupon-codes:couponCodeNotApplied': [failureMsg: string];

  /** Search results for the product picker. */
  'coupon-codes:publishProductsForCouponCodesModal': [products: ProductListItem[]];
  'coupon-codes:noProductsAvailableForModal': [];
}
