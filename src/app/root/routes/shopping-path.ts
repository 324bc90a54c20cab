/**
 * The pages that a shopper preloads: those from browsing to a placed order. Every other page loads on first use, so new
 * screens cost shoppers nothing. The build checks this list against its budget (tools/bundle-budgets.mjs).
 */
export const shoppingPath: readonly (() => Promise<unknown>)[] = [
  () => import('#app/pages/user/shop/shop.page'),
  () => import('#app/pages/user/product-details/product-details.page'),
  () => import('#app/pages/user/all-categories/all-categories.page'),
  () => import('#app/pages/user/shop/shop-subcategories/shop-subcategories.page'),
  () => import('#app/pages/user/search-items/search-items.page'),
  () => import('#app/pages/user/shop-filters/shop-filters.page'),
  () => import('#app/pages/user/pricelist-modal/pricelist-modal.page'),
  () => import('#app/pages/user/image-modal/image-modal.page'),
  () => import('#app/pages/user/home/home.page'),
  () => import('#app/pages/user/user-cart/user-cart.page'),
  () => import('#app/pages/user/select-address/select-address.page'),
  () => import('#app/pages/user/new-address/new-address.page'),
  () => import('#app/pages/user/states-modal/states-modal.page'),
  () => import('#app/pages/user/order-summary/order-summary.page'),
  () => import('#app/pages/user/apply-coupons/apply-coupons.page'),
  () => import('#app/pages/user/auto-confirm-payment/auto-confirm-payment.page'),
  () => import('#app/pages/user/user-order-history/user-order-history.page'),
];
