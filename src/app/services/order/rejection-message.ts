import type { OrderIssue } from '#domain/order/order-issue';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { StoreSettings } from '#domain/settings/store-settings';
import type { LabelService } from '#app/platform/labels/label.service';
import type { MoneyFormat } from '#app/platform/labels/money-format';

const LIMIT_LABELS = {
  'too-small': 'ORDER_SUMMARY.min_amount_for_placing_order',
  'too-large': 'ORDER_SUMMARY.max_amount_for_placing_order',
  'too-small-for-pincode': 'ORDER_SUMMARY.min_amount_for_placing_order_on_pincode',
} as const;

/** Tells the customer what to fix before an order can be placed. */
export function issueMessage(
  issue: OrderIssue,
  labels: Pick<LabelService, 'get' | 'labels'>,
  money: Pick<MoneyFormat, 'format'>,
  store?: Partial<StoreSettings>,
): string {
  if (!('limit' in issue)) return rejectionMessage(issue.reason, labels, store);
  return labels.get(LIMIT_LABELS[issue.reason], { amount: money.format(issue.limit) });
}

/** Tells the customer why the server has rejected an order. */
export function rejectionMessage(
  reason: OrderRejection,
  labels: Pick<LabelService, 'get' | 'labels'>,
  store?: Partial<StoreSettings>,
): string {
  const { APPLY_COUPONS, ORDER_SERVICE, ORDER_SUMMARY, SHARED, USER_CART } = labels.labels;
  const messages: Record<OrderRejection, string> = {
    'order-changed': SHARED.cart_updated_alert,
    'not-enough-left': SHARED.remove_ofs_products,
    // The cart and the checkout page load the current limits, and tell them on the next attempt.
    'amount-not-accepted': SHARED.issue_in_cart_msg,
    'not-deliverable': ORDER_SUMMARY.order_not_deliverable,
    'not-in-region': SHARED.not_in_region_msg,
    'no-pincode': labels.get('NEW_ADDRESS.please_enter_pincode'),
    'no-schedule': ORDER_SUMMARY.select_delivery_date_time,
    'no-document': labels.get('ORDER_SUMMARY.please_upload_doc', {
      document: store?.allowImageUpload?.name ?? '',
    }),
    'delivery-time-taken': ORDER_SERVICE.delivery_time_taken,
    'coupon-expired': APPLY_COUPONS.coupon_expired,
    'coupon-used-up': APPLY_COUPONS.coupon_used_up,
    'coupon-not-valid': APPLY_COUPONS.coupon_not_valid,
    'exclusive-vendor': USER_CART.exclusive_vendor,
    'too-many-orders': ORDER_SUMMARY.too_many_orders,
    'shop-closed': store?.inactiveMsg || SHARED.shop_closed,
  };
  return messages[reason];
}
