import type { GatewayName } from '#domain/payment/gateways';
import type { AppRecords } from '#domain/records';
import { countRules } from '#backend/modules/analytics/analytics.rules';
import {
  subscriptionRules,
  subscriptionSettingsRules,
} from '#backend/modules/subscriptions/subscriptions.rules';
import { appointmentsRules } from '#backend/modules/appointments/appointments.rules';
import { membershipRules } from '#backend/modules/membership/membership.rules';
import { referralRules } from '#backend/modules/referral/referral.rules';
import { addressesRules } from '#backend/modules/users/addresses.rules';
import { blockRules } from '#backend/modules/users/block.rules';
import { cartRules, wishlistRules } from '#backend/modules/cart/cart.rules';
import { brandsRules, categoriesRules, subcategoriesRules } from '#backend/modules/catalog/categories.rules';
import { broadcastRules } from '#backend/modules/chat/broadcast.rules';
import { chatImagesRules, chatMessagesRules, chatsRules } from '#backend/modules/chat/chats.rules';
import { orderMessagesRules } from '#backend/modules/chat/order-messages.rules';
import { freeProductUsesRules, signedInRead } from '#backend/modules/orders/checkout.rules';
import { paymentAttemptRules } from '#backend/modules/payments/attempts/attempts.rules';
import { configRules } from '#backend/modules/payments/payee.rules';
import { couponsRules } from '#backend/modules/coupons/coupons.rules';
import { agentPositionRules } from '#backend/modules/delivery/agent-position.rules';
import { orderLabelsRules } from '#backend/modules/delivery/order-labels.rules';
import { deliveryRules, slotsRules } from '#backend/modules/delivery/delivery.rules';
import {
  lastAccessRules,
  productViewRules,
  searchLogRules,
  userMetaDataRules,
} from '#backend/modules/analytics/user-activity.rules';
import {
  bannersSwitchRules,
  bestSellersSwitchRules,
  filterListRules,
  filtersRules,
  multiRegionRules,
  multiVendorRules,
  servicesSwitchRules,
} from '#backend/modules/settings/feature-flags.rules';
import { helpRules } from '#backend/modules/settings/help.rules';
import { languagesRules } from '#backend/modules/settings/languages.rules';
import {
  categoryImagesRules,
  optionImagesRules,
  productImagesRules,
} from '#backend/modules/catalog/media-images.rules';
import { ordersRules } from '#backend/modules/orders/orders.rules';
import { ownerRead } from '#backend/modules/users/own-record.rules';
import {
  invoiceSettingsRules,
  otherGatewayRules,
  paymentInfoRules,
  paytmRules,
  paytmSecrets,
  razorpayRules,
  razorpaySecrets,
} from '#backend/modules/payments/payment.rules';
import { pickDropOrdersRules } from '#backend/modules/pick-drop/pick-drop.rules';
import { policiesRules } from '#backend/modules/settings/policies.rules';
import { optionsRules, productCopiesRules, productsRules } from '#backend/modules/catalog/products.rules';
import { contactRequestRules, feedbackRules } from '#backend/modules/feedback/feedback.rules';
import { priceRequestsRules } from '#backend/modules/catalog/price-requests.rules';
import { bestSellersRules } from '#backend/modules/content/best-sellers.rules';
import { offersRules } from '#backend/modules/content/offers.rules';
import { bannerSlotsRules, promoPopupRules, promoVideoRules } from '#backend/modules/content/promo.rules';
import { ratingsRules } from '#backend/modules/ratings/ratings.rules';
import { regionsRules } from '#backend/modules/location/regions.rules';
import { publicRead, type Rules } from '#backend/engine/access/rules';
import { serviceRequestsRules } from '#backend/modules/service-requests/service-requests.rules';
import { servicesRules } from '#backend/modules/service-requests/services.rules';
import { stockRequestsRules } from '#backend/modules/catalog/stock-requests.rules';
import { appRules, storeRules } from '#backend/modules/settings/store.rules';
import { submittedFormsRules } from '#backend/modules/content/submitted-forms.rules';
import { usersRules } from '#backend/modules/users/users.rules';
import { colorsRules, variantsRules } from '#backend/modules/catalog/variants.rules';
import { vendorOrdersRules, vendorsRules } from '#backend/modules/vendors/vendors.rules';
import {
  cashbackRules,
  walletSettingsRules,
  walletTransactionsRules,
} from '#backend/modules/wallet/wallet.rules';

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each entry has its own view type
type RulesOfRecords = { readonly [Pattern in keyof AppRecords]: Rules<AppRecords[Pattern], any> } & {
  readonly [Path in `payment/${GatewayName}`]: object;
};

/** Access rules by path pattern. Clients cannot access a path that is not listed here. */
export const rules: RulesOfRecords = {
  'agentPositions/{uid}': agentPositionRules,
  'analytics/emails': countRules('app-usage'),
  'analytics/products': countRules('app-usage', 'admin-products'),
  'analytics/sms': countRules('app-usage'),
  'analytics/users': countRules('app-usage', 'admin-allusers'),
  'appointments/{id}': appointmentsRules,
  'block/{uid}': blockRules,
  'brands/{id}': brandsRules,
  'broadcast/{id}': broadcastRules,
  'categories/{id}': categoriesRules,
  'categories/{id}/subcategories/{subcategoryId}': subcategoriesRules,
  'chats/{uid}': chatsRules,
  'chats/{uid}/messages/{id}': chatMessagesRules,
  'config/{name}': configRules,
  'contactUs/{id}': contactRequestRules,
  'features/banners': bannersSwitchRules,
  'features/banners/images/{id}': bannerSlotsRules,
  'features/bestsellers': bestSellersSwitchRules,
  'features/bestsellers/products/{id}': bestSellersRules,
  'features/coupons': publicRead,
  'features/coupons/codes/{id}': couponsRules,
  'features/delivery': deliveryRules,
  'features/delivery/custom/{name}': signedInRead,
  'features/delivery/manageSlots/{day}': slotsRules,
  'features/filters': filtersRules,
  'features/filters/list/{id}': filterListRules,
  'features/managers/managersList/{uid}': ownerRead,
  'features/membership': membershipRules,
  'features/multiRegion': multiRegionRules,
  'features/multiRegion/regions/{id}': regionsRules,
  'features/multiVendor': multiVendorRules,
  'features/multiVendor/vendors/{uid}': vendorsRules,
  'features/multiVendor/vendors/{uid}/orders/{id}': vendorOrdersRules,
  'features/pickDrop': publicRead,
  'features/pickDrop/orders/{id}': pickDropOrdersRules,
  'features/services': servicesSwitchRules,
  'feedbacks/{id}': feedbackRules,
  'forms/{id}': submittedFormsRules,
  'help/{id}': helpRules,
  'languages/{id}': languagesRules,
  'media/images/categories/{id}': categoryImagesRules,
  'media/images/chats/{id}': chatImagesRules,
  'media/images/productOptions/{id}': optionImagesRules,
  'media/images/products/{id}': productImagesRules,
  'offers/{id}': offersRules,
  'orders/{id}': ordersRules,
  'orders/{id}/messages/{messageId}': orderMessagesRules,
  'ordersMetaData/customLabel': orderLabelsRules,
  'pages/{id}': publicRead,
  'paymentAttempts/{id}': paymentAttemptRules,
  'payment/cashfree': otherGatewayRules,
  'payment/info': paymentInfoRules,
  'payment/paypal': otherGatewayRules,
  'payment/paytm': paytmRules,
  'payment/paytm/private/keys': paytmSecrets,
  'payment/razorpay': razorpayRules,
  'payment/razorpay/private/keys': razorpaySecrets,
  'payment/stripe': otherGatewayRules,
  'popups/launch': promoPopupRules,
  'priceRequests/{uid}': priceRequestsRules,
  'products/{id}': productsRules,
  'products/{id}/notifications/{uid}': stockRequestsRules,
  'products/{id}/options/{optionId}': optionsRules,
  'products/{id}/options/{optionId}/notifications/{uid}': stockRequestsRules,
  'products/{id}/ratings/{uid}': ratingsRules,
  'products/{id}/sections/productWidgets': publicRead,
  'serviceRequests/{id}': serviceRequestsRules,
  'services/{id}': servicesRules,
  'settings/app': appRules,
  'settings/contactUs': publicRead,
  'settings/environment': publicRead,
  'settings/freeProductsLimit': signedInRead,
  'settings/freeProductsLimit/limits/{id}': signedInRead,
  'settings/freeProductsLimit/limits/{id}/usage/{orderDocId}': freeProductUsesRules,
  'settings/invoice': invoiceSettingsRules,
  'settings/policies': policiesRules,
  'settings/referral': referralRules,
  'settings/states': publicRead,
  'settings/store': storeRules,
  'settings/subscription': subscriptionSettingsRules,
  'settings/wallet': walletSettingsRules,
  'settings/wallet/cashbacks/{id}': cashbackRules,
  'subscriptions/{id}': subscriptionRules,
  'userMetaData/{uid}': userMetaDataRules,
  'users/{uid}': usersRules,
  'users/{uid}/addresses/{id}': addressesRules,
  'users/{uid}/analytics/access/data/app': lastAccessRules,
  'users/{uid}/analytics/products/data/{productId}': productViewRules,
  'users/{uid}/analytics/search/data/{id}': searchLogRules,
  'users/{uid}/cart/{id}': cartRules,
  'users/{uid}/walletTransactions/{id}': walletTransactionsRules,
  'users/{uid}/wishlist/{id}': wishlistRules,
  'variants/colors/options/{id}': colorsRules,
  'variants/templates/options/{id}': variantsRules,
  'variants/types': variantsRules,
  'videos/promo': promoVideoRules,
  'widgets/{id}': publicRead,
  'widgets/{id}/products/{productId}': productCopiesRules,
  'widgets/{id}/slides/{slideId}': publicRead,
};
