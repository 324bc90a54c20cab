import type englishLabels from '../../../assets/i18n/en.json';

type Labels = typeof englishLabels;
type AnyLabelKey = { [S in keyof Labels]: `${S}.${keyof Labels[S] & string}` }[keyof Labels];

/** The placeholders of each label that has any. Only its type is used, and a test compares it with the language files. */
export const placeholders = {
  'ADMIN_ALLUSERS.are_you_sure_you_want_to_make': ['name', 'role'],
  'ADMIN_ALLUSERS.sucessfully_made_as': ['role'],
  'ORDER_SUMMARY.upload': ['document'],
  'SIDEMENU.connect_us_on': ['name'],
  'SIDEMENU.call': ['name'],
  'USER_SERVICES.call': ['name'],
  'ALL_REGIONS.hidden_everywhere': ['count'],
  'ALL_REGIONS.hidden_in_region': ['count'],
  'PRODUCT_DETAILS.see_all': ['count'],
  'USER_WALLET.max_limit_for_adding_money_in_wallet': ['amount'],
  'SHOP.add_more_to_place_order': ['amount'],
  'USER_ORDER_DETAILS.pay_to_delivery_agent': ['amount'],
  'PRODUCT_DETAILS.and_save_upto': ['discount'],
  'PRODUCT_DETAILS.qty_left_msg': ['qty'],
  'ORDER_SUMMARY.save_msg': ['amount'],
  'ORDER_SUMMARY.shop_more_free_product': ['amount'],
  'ORDER_PAYMENT.min_amount_to_use_wallet_msg': ['amount'],
  'DELIVERY_ORDER_DETAILS.will_pay_using': ['amount'],
  'AUTO_CONFIRM_PAYMENT.min_amount_to_use_wallet_msg': ['amount'],
  'AUTO_CONFIRM_PAYMENT.partial_note': ['onlinePercent'],
  'BROADCAST_MSG.send_limit_note': ['hours'],
  'BROADCAST_MSG.wait_hours': ['hours'],
  'ORDER_DETAILS.will_pay_using': ['amount'],
  'ORDER_DETAILS.payment_claimed': ['amount'],
  'ORDER_DETAILS.has_payment_arrived': ['amount'],
  'ORDER_DETAILS.take_back_payment': ['amount'],
  'ORDER_DETAILS.has_been_paid_back': ['amount'],
  'USER_ORDER_DETAILS.payment_being_checked': ['amount'],
  'USER_SUBSCRIPTIONS.postponed': ['date'],
  'ORDER_DETAILS.user_message': ['user_name'],
  'ORDER_DETAILS.partial_payment_info': ['amount', 'mode'],
  'ORDER_DETAILS.available_qty_txt': ['qty'],
  'NEW_PRODUCT.max_imgs_msg': ['count'],
  'PRODUCT_SERVICE.back_in_stock': ['product'],
  'AUTH_SERVICE.sign_in_code': ['code', 'store'],
  'WALLET_SERVICE.added_by_store': ['store'],
  'USER_REFERRAL.share_and_earn_txt': ['friendCashback', 'referrerCashback'],
  'USER_REFERRAL.share_and_earn_txt_percent': ['friendCashback', 'referrerCashbackPercent'],
  'RATING_CO.rate_product': ['type'],
  'RATING_CO.rate_product_ques': ['type'],
  'RATING_CO.written_review_ques': ['type'],
  'RATING_CO.max_photos': ['type'],
  'MEMBERSHIP.total_days_left': ['days'],
  'MEMBERSHIP.valid_till': ['date'],
  'MEMBERSHIP.claimed_discount_benefit': ['discount', 'maxDiscount'],
  'MEMBERSHIP.claimed_delivery_benefit': ['amount'],
  'MEMBERSHIP.discount_benefit': ['discount', 'maxDiscount'],
  'MEMBERSHIP.delivery_benefit': ['amount'],
  'MEMBERSHIP.buy_plan': ['months'],
  'PICK_AND_DROP.less_than_weight': ['weight'],
  'PICK_AND_DROP.more_than_weight': ['weight'],
  'APPLY_COUPONS.flat_main_text': ['discount'],
  'APPLY_COUPONS.perc_main_text': ['discount', 'maxDiscount'],
  'APPLY_COUPONS.tnc_min_order_amount': ['amount'],
  'APPLY_COUPONS.tnc_max_discount': ['amount'],
  'APPLY_COUPONS.tnc_per_user': ['count'],
  'APPLY_COUPONS.tnc_valid_till': ['date'],
  'APPLY_COUPONS.coupon_min_amount': ['amount'],
  'RESALE_ORDER.tax_included': ['rate'],
  'APPOINTMENT_SCHEDULE.slot_times': ['start', 'end'],
  'SHARED.qty_left_msg': ['qty'],
  'SHARED.extra_charge_flat': ['amount'],
  'SHARED.extra_charge_upto_percent': ['percent', 'maxCharge'],
  'SHARED.extra_charge_percent': ['percent'],
  'CO_WIDGET_VENDOR.no_vendors': ['title'],
  'CO_WIDGET_VENDOR.distance': ['km'],
  'PLACE_MODAL.no_details': ['input'],
  'DELIVERY_LABELS.no_order_with_label': ['label'],
  'APPOINTMENT_BOOKINGS.date_and_slot': ['date', 'start', 'end'],
  'ADMIN_KIT.min': ['min'],
  'ADMIN_KIT.max': ['max'],
  'ADMIN_KIT.max_length': ['maxLength'],
  'ADMIN_KIT.max_entries': ['max'],
  'INVOICE.tax_no': ['tax'],
  'INVOICE.unavailable': ['count'],
  'INVOICE.signature': ['name'],
  'INVOICE.page': ['page', 'count'],
} as const satisfies Partial<Record<AnyLabelKey, readonly string[]>>;

type Placeholders = typeof placeholders;

/** A label that needs parameters. */
export type LabelTemplateKey = keyof Placeholders;

/** A label without placeholders: `SHARED.ok`. */
export type LabelKey = Exclude<AnyLabelKey, LabelTemplateKey>;

/** A caption that is a label, or a text that is not translated, such as a name: `{ text: customer.name }`. */
export type LabelOrText = LabelKey | { text: string };

/** The values for a label's placeholders. */
export type LabelParameters<K extends LabelTemplateKey> = Record<
  Placeholders[K][number],
  string | number | null | undefined
>;
