import ShopCategoriesPage from '#app/pages/user/shop-categories/shop-categories.page';
import { languageGuard } from './language-guard.ts';
import { signedIn, type RouteTable } from './route-table.ts';

export const shopperTabs = {
  'all-categories': () => import('#app/pages/user/all-categories/all-categories.page'),
  'all-offers': () => import('#app/pages/user/all-offers/all-offers.page'),
  'chat-bot': signedIn(() => import('#app/pages/user/chat-bot/chat-bot.page')),
  // The home page is in the main bundle, because every user starts there.
  'shop-categories': {
    loadComponent: async () => ({ default: ShopCategoriesPage }),
    canActivate: [languageGuard],
  },
  'user-order-history': signedIn(() => import('#app/pages/user/user-order-history/user-order-history.page')),
} satisfies RouteTable;

export const shopperPages = {
  'about-us': () => import('#app/pages/user/about-us/about-us.page'),
  'all-ratings': () => import('#app/pages/user/rating/all-ratings/all-ratings.page'),
  'apply-coupons': signedIn(() => import('#app/pages/user/apply-coupons/apply-coupons.page')),
  'appointment-bookings': signedIn(
    () => import('#app/pages/user/appointment-bookings/appointment-bookings.page'),
  ),
  'appointment-schedules': signedIn(
    () => import('#app/pages/user/appointment-schedules/appointment-schedules.page'),
  ),
  'auto-confirm-payment': signedIn(
    () => import('#app/pages/user/auto-confirm-payment/auto-confirm-payment.page'),
  ),
  'cancelled-reason': signedIn(() => import('#app/pages/shared/cancelled-reason/cancelled-reason.page')),
  'codepush-app-update': () => import('#app/pages/user/codepush-app-update/codepush-app-update.page'),
  contact: () => import('#app/pages/user/contact/contact.page'),
  'custom-page': () => import('#app/pages/user/custom-page/custom-page.page'),
  'create-subscription': signedIn(
    () => import('#app/pages/user/user-product-subscription/create-subscription/create-subscription.page'),
  ),
  'custom-payment-option': signedIn(
    () => import('#app/pages/user/custom-payment-option/custom-payment-option.page'),
  ),
  'buynow-pricelist-modal': () =>
    import('#app/pages/user/buynow-pricelist-modal/buynow-pricelist-modal.page'),
  faq: () => import('#app/pages/user/faq/faq.page'),
  home: () => import('#app/pages/user/home/home.page'),
  'image-modal': () => import('#app/pages/user/image-modal/image-modal.page'),
  'location-map': signedIn(() => import('#app/pages/user/location-map/location-map.page')),
  map: signedIn(() => import('#app/pages/user/new-address/map/map.page')),
  membership: signedIn(() => import('#app/pages/user/membership/membership.page')),
  'new-address': signedIn(() => import('#app/pages/user/new-address/new-address.page')),
  'order-payment': signedIn(() => import('#app/pages/user/order-payment/order-payment.page')),
  'order-chat': signedIn(() => import('#app/pages/user/order-chat/order-chat.page')),
  'order-summary': signedIn(() => import('#app/pages/user/order-summary/order-summary.page')),
  'order-summary/:gateway': signedIn(() => import('#app/pages/user/order-summary/order-summary.page')),
  'payment-waiting': signedIn(() => import('#app/pages/user/payment-waiting/payment-waiting.page')),
  paypal: signedIn(() => import('#app/pages/user/payment-ui/paypal/paypal.page')),
  'pick-drop-map': signedIn(() => import('#app/pages/user/pickup/pick-drop-map/pick-drop-map.page')),
  'place-modal': () => import('#app/pages/user/place-modal/place-modal.page'),
  'pick-and-drop': signedIn(() => import('#app/pages/user/pickup/pick-and-drop/pick-and-drop.page')),
  'policy-modal': () => import('#app/pages/user/terms-and-policies/policy-modal/policy-modal.page'),
  'price-slabs': () => import('#app/pages/user/price-slabs/price-slabs.page'),
  'pricelist-modal': () => import('#app/pages/user/pricelist-modal/pricelist-modal.page'),
  'product-details': () => import('#app/pages/user/product-details/product-details.page'),
  profile: signedIn(() => import('#app/pages/user/profile/profile.page')),
  'promo-popup': () => import('#app/pages/user/promo-popup/promo-popup.page'),
  'quotation-checkout': signedIn(
    () =>
      import('#app/pages/user/checkout-pages/quotation-checkout/quotation-checkout/quotation-checkout.page'),
  ),
  'rate-order': signedIn(() => import('#app/pages/user/rating/rate-order/rate-order.page')),
  'rate-product': signedIn(() => import('#app/pages/user/rating/rate-product/rate-product.page')),
  'region-modal': () => import('#app/pages/user/region-modal/region-modal.page'),
  'request-details': signedIn(
    () => import('#app/pages/user/user-services/request-details/request-details.page'),
  ),
  'resale-order': signedIn(() => import('#app/pages/user/resale-order/resale-order.page')),
  'search-items': () => import('#app/pages/user/search-items/search-items.page'),
  'select-address': signedIn(() => import('#app/pages/user/select-address/select-address.page')),
  'select-language': () => import('#app/pages/user/select-language/select-language.page'),
  'select-policy': () => import('#app/pages/user/terms-and-policies/select-policy/select-policy.page'),
  'service-response': signedIn(
    () => import('#app/pages/user/user-services/service-response/service-response.page'),
  ),
  shop: () => import('#app/pages/user/shop/shop.page'),
  'shop-filters': () => import('#app/pages/user/shop-filters/shop-filters.page'),
  'shop-subcategories': () => import('#app/pages/user/shop/shop-subcategories/shop-subcategories.page'),
  sidemenu: () => import('#app/pages/sidemenu/sidemenu.page'),
  'states-modal': () => import('#app/pages/user/states-modal/states-modal.page'),
  stripe: signedIn(() => import('#app/pages/user/payment-ui/stripe/stripe.page')),
  'tagged-items': () => import('#app/pages/user/tagged-items/tagged-items.page'),
  'subscription-summary': signedIn(
    () => import('#app/pages/user/user-product-subscription/subscription-summary/subscription-summary.page'),
  ),
  'terms-conditions': signedIn(() => import('#app/pages/user/terms-conditions/terms-conditions.page')),
  'upi-manual-payment': signedIn(() => import('#app/pages/user/upi-manual-payment/upi-manual-payment.page')),
  'user-addresses': signedIn(() => import('#app/pages/user/user-addresses/user-addresses.page')),
  'user-cart': signedIn(() => import('#app/pages/user/user-cart/user-cart.page')),
  'user-order-details': signedIn(() => import('#app/pages/user/user-order-details/user-order-details.page')),
  'user-feedback': signedIn(() => import('#app/pages/user/user-feedback/user-feedback.page')),
  'user-services': signedIn(() => import('#app/pages/user/user-services/user-services/user-services.page')),
  'user-subscriptions': signedIn(
    () => import('#app/pages/user/user-product-subscription/user-subscriptions/user-subscriptions.page'),
  ),
  'user-referral': signedIn(() => import('#app/pages/user/user-referral/user-referral.page')),
  'user-wallet': signedIn(() => import('#app/pages/user/user-wallet/user-wallet.page')),
  'user-wishlist': signedIn(() => import('#app/pages/user/user-wishlist/user-wishlist.page')),
  'vendor-info': () => import('#app/pages/user/vendor-info/vendor-info.page'),
  'wallet-transactions-modal': signedIn(
    () => import('#app/pages/user/wallet-transactions-modal/wallet-transactions-modal.page'),
  ),
  'view-pdf': signedIn(() => import('#app/pages/shared/view-pdf/view-pdf.page')),
} satisfies RouteTable;
