import type { AppRecords } from '#domain/records';
import { isText, listOf, isBoolean, objectOf } from '#backend/engine/access/validators';
import type { RecordShape } from '#backend/engine/access/record-shape';
import { productShape } from '#backend/modules/catalog/products.rules';
import {
  pageFields,
  slideShape,
  widgetFields,
  widgetProductShape,
} from '#backend/modules/content/pages.shape';
import { deliveryFields, deliveryOptionFields } from '#backend/modules/delivery/delivery.rules';
import { membershipRules } from '#backend/modules/membership/membership.rules';
import { orderFields } from '#backend/modules/orders/order.shape';
import {
  gatewayFields,
  gatewaySecretFields,
  paymentInfoRules,
  type GatewaySecrets,
} from '#backend/modules/payments/payment.rules';
import { pickDropFields, pickDropOrderFields } from '#backend/modules/pick-drop/pick-drop.rules';
import { ratingShape } from '#backend/modules/ratings/ratings.rules';
import { referralRules } from '#backend/modules/referral/referral.rules';
import { environmentFields } from '#backend/modules/settings/environment.shape';
import { policiesRules } from '#backend/modules/settings/policies.rules';
import {
  contactFields,
  couponSettingsFields,
  freeProductShape,
  helpShape,
  stateFields,
} from '#backend/modules/settings/shop-details.shape';
import { appRules, storeRules } from '#backend/modules/settings/store.rules';
import { managerShape } from '#backend/modules/users/managers.shape';
import { userFields } from '#backend/modules/users/users.rules';
import { vendorShape } from '#backend/modules/vendors/vendors.rules';
import type { VariantType } from '#domain/variants/variant-type';

/** The documents that docs/records.md and docs/configuration.md describe, and products. */
type WrittenByHand =
  | 'features/coupons'
  | 'features/delivery'
  | 'features/delivery/custom/{name}'
  | 'features/managers/managersList/{uid}'
  | 'features/membership'
  | 'features/multiVendor/vendors/{uid}'
  | 'features/pickDrop'
  | 'features/pickDrop/orders/{id}'
  | 'help/{id}'
  | 'orders/{id}'
  | 'ordersMetaData/customLabel'
  | 'pages/{id}'
  | 'payment/cashfree'
  | 'payment/info'
  | 'payment/paypal'
  | 'payment/paytm'
  | 'payment/razorpay'
  | 'payment/stripe'
  | 'products/{id}'
  | 'products/{id}/options/{optionId}'
  | 'products/{id}/ratings/{uid}'
  | 'products/{id}/sections/productWidgets'
  | 'settings/app'
  | 'settings/contactUs'
  | 'settings/environment'
  | 'settings/freeProductsLimit'
  | 'settings/freeProductsLimit/limits/{id}'
  | 'settings/policies'
  | 'settings/referral'
  | 'settings/states'
  | 'settings/store'
  | 'users/{uid}'
  | 'variants/types'
  | 'widgets/{id}'
  | 'widgets/{id}/products/{productId}'
  | 'widgets/{id}/slides/{slideId}';

type RecordShapes = { readonly [Pattern in WrittenByHand]: RecordShape<AppRecords[Pattern]> } & {
  readonly 'payment/{gateway}/private/keys': RecordShape<GatewaySecrets>;
};

/** What `put` and `merge` on the command line accept. They write other documents unchecked. */
export const recordShapes: RecordShapes = {
  'features/coupons': { fields: couponSettingsFields },
  'features/delivery': { fields: deliveryFields },
  'features/delivery/custom/{name}': { fields: deliveryOptionFields },
  'features/managers/managersList/{uid}': managerShape,
  'features/membership': { fields: membershipRules.fields },
  'features/multiVendor/vendors/{uid}': vendorShape,
  'features/pickDrop': { fields: pickDropFields },
  'features/pickDrop/orders/{id}': { fields: pickDropOrderFields },
  'help/{id}': helpShape,
  'orders/{id}': { fields: orderFields },
  'ordersMetaData/customLabel': { fields: { labels: listOf(isText, 1000) } },
  'pages/{id}': { fields: pageFields },
  'payment/cashfree': { fields: gatewayFields.others },
  'payment/info': { fields: paymentInfoRules.fields },
  'payment/paypal': { fields: gatewayFields.others },
  'payment/paytm': { fields: gatewayFields.paytm },
  'payment/razorpay': { fields: gatewayFields.razorpay },
  'payment/stripe': { fields: gatewayFields.others },
  'payment/{gateway}/private/keys': { fields: gatewaySecretFields },
  'products/{id}': productShape,
  'products/{id}/options/{optionId}': productShape,
  'products/{id}/ratings/{uid}': ratingShape,
  'products/{id}/sections/productWidgets': { fields: pageFields },
  'settings/app': { fields: appRules.fields },
  'settings/contactUs': { fields: contactFields },
  'settings/environment': { fields: environmentFields },
  'settings/freeProductsLimit': { fields: { active: isBoolean } },
  'settings/freeProductsLimit/limits/{id}': freeProductShape,
  'settings/policies': { fields: policiesRules.fields },
  'settings/referral': { fields: referralRules.fields },
  'settings/states': { fields: stateFields },
  'settings/store': { fields: storeRules.fields },
  'users/{uid}': { fields: userFields },
  'variants/types': {
    fields: { attributes: listOf(objectOf<VariantType>({ type: isText, active: isBoolean })) },
  },
  'widgets/{id}': { fields: widgetFields },
  'widgets/{id}/products/{productId}': widgetProductShape,
  'widgets/{id}/slides/{slideId}': slideShape,
};
