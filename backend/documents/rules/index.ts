import type { RulesTable } from '../access.ts';
import { countRules } from './analytics.rules.ts';
import { addressesRules } from './addresses.rules.ts';
import { blockRules } from './block.rules.ts';
import { cartRules, wishlistRules } from './cart.rules.ts';
import { brandsRules, categoriesRules, subcategoriesRules } from './categories.rules.ts';
import { chatsRules } from './chats.rules.ts';
import { freeProductUsesRules, readBySignedIn } from './checkout.rules.ts';
import { configRules } from './config.rules.ts';
import { couponsRules } from './coupons.rules.ts';
import { deliveryRules, slotsRules } from './delivery.rules.ts';
import { lastAccessRules, productViewRules, searchLogRules, userMetaDataRules } from './device.rules.ts';
import {
  filterListRules,
  filtersRules,
  multiRegionRules,
  multiVendorRules,
  servicesSwitchRules,
} from './feature-switches.rules.ts';
import { languagesRules } from './languages.rules.ts';
import { categoryImagesRules, optionImagesRules, productImagesRules } from './media-images.rules.ts';
import { ordersRules } from './orders.rules.ts';
import { ownRecord } from './own-record.rules.ts';
import {
  invoiceSettingsRules,
  otherGatewayRules,
  paymentInfoRules,
  paytmRules,
  paytmSecrets,
  razorpayRules,
  razorpaySecrets,
} from './payment.rules.ts';
import { policiesRules } from './policies.rules.ts';
import { optionsRules, productCopiesRules, productsRules } from './products.rules.ts';
import { promoRules } from './promo.rules.ts';
import { regionsRules } from './regions.rules.ts';
import { readByAll } from './rules.ts';
import { stockRequestsRules } from './stock-requests.rules.ts';
import { appRules, storeRules } from './store.rules.ts';
import { submittedFormsRules } from './submitted-forms.rules.ts';
import { usersRules } from './users.rules.ts';
import { colorsRules, variantsRules } from './variants.rules.ts';
import { vendorsRules } from './vendors.rules.ts';

/** Who may see and change what, by the pattern of its path. What does not stand here belongs to the backend alone. */
export const rules: RulesTable = {
  'analytics/emails': countRules('app-usage'),
  'analytics/products': countRules('app-usage', 'admin-products'),
  'analytics/sms': countRules('app-usage'),
  'analytics/users': countRules('app-usage', 'admin-allusers'),
  'block/{uid}': blockRules,
  'brands/{id}': brandsRules,
  'categories/{id}': categoriesRules,
  'categories/{id}/subcategories/{subcategoryId}': subcategoriesRules,
  'chats/{uid}': chatsRules,
  'config/{name}': configRules,
  'features/bestsellers': readByAll,
  'features/bestsellers/products/{id}': productCopiesRules,
  'features/coupons': readByAll,
  'features/coupons/codes/{id}': couponsRules,
  'features/delivery': deliveryRules,
  'features/delivery/custom/{name}': readBySignedIn,
  'features/delivery/manageSlots/{day}': slotsRules,
  'features/filters': filtersRules,
  'features/filters/list/{id}': filterListRules,
  'features/managers/managersList/{uid}': ownRecord,
  'features/multiRegion': multiRegionRules,
  'features/multiRegion/regions/{id}': regionsRules,
  'features/multiVendor': multiVendorRules,
  'features/multiVendor/vendors/{uid}': vendorsRules,
  'features/pickDrop': readByAll,
  'features/services': servicesSwitchRules,
  'forms/{id}': submittedFormsRules,
  'languages/{id}': languagesRules,
  'media/images/categories/{id}': categoryImagesRules,
  'media/images/productOptions/{id}': optionImagesRules,
  'media/images/products/{id}': productImagesRules,
  'orders/{id}': ordersRules,
  'pages/{id}': readByAll,
  'payment/cashfree': otherGatewayRules,
  'payment/info': paymentInfoRules,
  'payment/paypal': otherGatewayRules,
  'payment/paytm': paytmRules,
  'payment/paytm/private/keys': paytmSecrets,
  'payment/razorpay': razorpayRules,
  'payment/razorpay/private/keys': razorpaySecrets,
  'payment/stripe': otherGatewayRules,
  'popups/launch': promoRules,
  'products/{id}': productsRules,
  'products/{id}/notifications/{uid}': stockRequestsRules,
  'products/{id}/options/{optionId}': optionsRules,
  'products/{id}/options/{optionId}/notifications/{uid}': stockRequestsRules,
  'products/{id}/sections/productWidgets': readByAll,
  'services/{id}': readByAll,
  'settings/app': appRules,
  'settings/contactUs': readByAll,
  'settings/environment': readByAll,
  'settings/freeProductsLimit': readBySignedIn,
  'settings/freeProductsLimit/limits/{id}': readBySignedIn,
  'settings/freeProductsLimit/limits/{id}/usage/{orderId}': freeProductUsesRules,
  'settings/invoice': invoiceSettingsRules,
  'settings/policies': policiesRules,
  'settings/referral': readByAll,
  'settings/states': readByAll,
  'settings/store': storeRules,
  'settings/subscription': readByAll,
  'settings/wallet': readByAll,
  'userMetaData/{uid}': userMetaDataRules,
  'users/{uid}': usersRules,
  'users/{uid}/addresses/{id}': addressesRules,
  'users/{uid}/analytics/access/data/app': lastAccessRules,
  'users/{uid}/analytics/products/data/{productId}': productViewRules,
  'users/{uid}/analytics/search/data/{id}': searchLogRules,
  'users/{uid}/cart/{id}': cartRules,
  'users/{uid}/wishlist/{id}': wishlistRules,
  'variants/colors/options/{id}': colorsRules,
  'variants/templates/options/{id}': variantsRules,
  'variants/types': variantsRules,
  'videos/promo': promoRules,
  'widgets/{id}': readByAll,
  'widgets/{id}/products/{productId}': productCopiesRules,
  'widgets/{id}/slides/{slideId}': readByAll,
};
