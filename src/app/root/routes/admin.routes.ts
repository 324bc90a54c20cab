import type { Route } from '@angular/router';
import {
  chatPermissions,
  customerDetailsPermissions,
  orderViewingPermissions,
  productEditingPermissions,
  type ManagerPermission,
} from '#domain/user/manager-permissions';
import { staff, type RouteTable } from './route-table.ts';

/** Order managers can open the product of an order line, but only to look at it. */
const productEditorAccess = {
  permission: [...productEditingPermissions, 'admin-orders'],
  roles: ['vendor'],
} as const;

export const adminTabs = {
  'admin-allusers': staff(() => import('#app/pages/admin/admin-allusers/admin-allusers.page'), {
    permission: 'admin-allusers',
  }),
  'admin-home': staff(() => import('#app/pages/admin/admin-home/admin-home.page'), {
    permission: 'admin-home',
  }),
  'admin-orders': staff(() => import('#app/pages/admin/admin-orders/admin-orders.page'), {
    permission: 'admin-orders',
  }),
} satisfies RouteTable;

/** Every permission has a page. "profile" is one that all users have. */
type PermittedPages = Record<Exclude<ManagerPermission, keyof typeof adminTabs | 'profile'>, Route>;

export const adminPages = {
  // Catalog
  'add-brand': staff(() => import('#app/pages/admin/admin-brands/add-brand/add-brand.page'), {
    openedFrom: 'all-brands',
    permission: 'all-brands',
  }),
  'add-filter': staff(() => import('#app/pages/admin/filters-settings/add-filter/add-filter.page'), {
    openedFrom: 'all-filters',
    permission: 'all-filters',
  }),
  'add-subcategories': staff(() => import('#app/pages/admin/add-subcategories/add-subcategories.page'), {
    openedFrom: 'admin-categories',
    permission: 'admin-categories',
  }),
  'admin-categories': staff(() => import('#app/pages/admin/admin-categories/admin-categories.page'), {
    permission: 'admin-categories',
  }),
  'admin-products': staff(() => import('#app/pages/admin/admin-products/admin-products.page'), {
    permission: 'admin-products',
    roles: ['vendor'],
  }),
  'admin-products-options': staff(
    () => import('#app/pages/admin/admin-products-options/admin-products-options.page'),
    { permission: 'admin-products', roles: ['vendor'] },
  ),
  'all-brands': staff(() => import('#app/pages/admin/admin-brands/all-brands/all-brands.page'), {
    permission: 'all-brands',
  }),
  'all-filters': staff(() => import('#app/pages/admin/filters-settings/all-filters/all-filters.page'), {
    permission: 'all-filters',
  }),
  categories: staff(() => import('#app/pages/admin/admin-shop/categories/categories.page'), {
    openedFrom: 'admin-categories',
    permission: 'admin-categories',
  }),
  'colors-modal': staff(
    () => import('#app/pages/admin/variants/colors-modal/colors-modal.page'),
    productEditorAccess,
  ),
  dashboard: staff(() => import('#app/pages/admin/dashboard/dashboard.page'), { permission: 'dashboard' }),
  'new-product': staff(() => import('#app/pages/admin/admin-shop/new-product/new-product.page'), {
    ...productEditorAccess,
    openedFrom: 'admin-products',
  }),
  'select-categories': staff(() => import('#app/pages/admin/select-categories/select-categories.page')),
  'select-filters': staff(
    () => import('#app/pages/admin/filters-settings/select-filters/select-filters.page'),
  ),
  'templates-modal': staff(
    () => import('#app/pages/admin/variants/templates-modal/templates-modal.page'),
    productEditorAccess,
  ),

  // Chat
  'admin-chat': staff(() => import('#app/pages/admin/admin-home/admin-chat/admin-chat.page'), {
    permission: chatPermissions,
  }),
  'broadcast-msg': staff(() => import('#app/pages/admin/admin-home/broadcast-msg/broadcast-msg.page'), {
    permission: 'admin-home',
  }),

  // Promotions
  'admin-banners': staff(() => import('#app/pages/admin/admin-banners/admin-banners.page')),
  'admin-best-sellers': staff(() => import('#app/pages/admin/admin-best-sellers/admin-best-sellers.page')),
  'banner-linking-modal': staff(
    () => import('#app/pages/admin/banner-linking-modal/banner-linking-modal.page'),
    { permission: 'offer-settings' },
  ),
  'banner-settings': staff(
    () => import('#app/pages/admin/admin-banners/banner-settings/banner-settings.page'),
    { openedFrom: 'admin-banners' },
  ),
  'best-sellers-modal': staff(() => import('#app/pages/admin/best-sellers-modal/best-sellers-modal.page')),
  'offer-create': staff(() => import('#app/pages/admin/offer-create/offer-create.page'), {
    openedFrom: 'offer-settings',
    permission: 'offer-settings',
  }),
  'offer-settings': staff(() => import('#app/pages/admin/offer-settings/offer-settings.page'), {
    permission: 'offer-settings',
  }),
  'promo-popup-settings': staff(
    () => import('#app/pages/admin/promo-popup-settings/promo-popup-settings.page'),
  ),
  'promo-video-settings': staff(
    () => import('#app/pages/admin/promo-video-settings/promo-video-settings.page'),
  ),
  // Coupons and loyalty
  'add-coupon-codes': staff(() => import('#app/pages/admin/add-coupon-codes/add-coupon-codes.page'), {
    openedFrom: 'coupon-codes',
  }),
  'coupon-code-modal': staff(() => import('#app/pages/admin/coupon-code-modal/coupon-code-modal.page')),
  'coupon-codes': staff(() => import('#app/pages/admin/coupon-codes/coupon-codes.page')),
  'membership-settings': staff(
    () => import('#app/pages/admin/membership-settings/membership-settings.page'),
    {
      permission: 'membership-settings',
    },
  ),
  'referral-settings': staff(() => import('#app/pages/admin/referral-settings/referral-settings.page')),

  // Orders
  'admin-appointments': staff(() => import('#app/pages/admin/admin-appointments/admin-appointments.page'), {
    roles: ['manager'],
  }),
  'edit-order': staff(() => import('#app/pages/shared/edit-order/edit-order.page'), {
    permission: 'admin-orders',
    roles: ['deliveryAgent'],
  }),
  'return-items': staff(() => import('#app/pages/admin/admin-shop/order-details/return-items.page'), {
    permission: 'admin-orders',
  }),
  'order-details': staff(() => import('#app/pages/admin/admin-shop/order-details/order-details.page'), {
    permission: orderViewingPermissions,
  }),

  // Customers
  'add-money': staff(() => import('#app/pages/admin/admin-allusers-details/add-money.page'), {
    permission: 'admin-allusers',
  }),
  'admin-allusers-details': staff(
    () => import('#app/pages/admin/admin-allusers-details/admin-allusers-details.page'),
    { permission: customerDetailsPermissions },
  ),
  'all-feedbacks': staff(() => import('#app/pages/admin/all-feedbacks/all-feedbacks.page'), {
    permission: 'all-feedbacks',
  }),
  'app-usage': staff(() => import('#app/pages/admin/app-usage/app-usage.page'), { permission: 'app-usage' }),
  'charge-user': staff(() => import('#app/pages/admin/admin-allusers-details/charge-user.page'), {
    permission: 'admin-allusers',
  }),
  'feedback-details': staff(() => import('#app/pages/admin/feedback-details/feedback-details.page'), {
    permission: 'all-feedbacks',
  }),
  'price-requests': staff(() => import('#app/pages/admin/price-requests/price-requests.page'), {
    permission: 'price-requests',
  }),
  'product-subscriptions': staff(
    () => import('#app/pages/admin/product-subscriptions/product-subscriptions.page'),
    { permission: 'product-subscriptions' },
  ),

  // Settings
  'add-cashback': staff(() => import('#app/pages/admin/wallet-settings/add-cashback.page')),
  'add-languages': staff(
    () => import('#app/pages/admin/language-settings/add-languages/add-languages.page'),
    {
      permission: 'all-languages',
    },
  ),
  'add-region': staff(() => import('#app/pages/admin/multi-regions/add-region/add-region.page'), {
    openedFrom: 'all-regions',
  }),
  'add-vendor': staff(() => import('#app/pages/admin/vendors-settings/add-vendor/add-vendor.page'), {
    openedFrom: 'all-vendors',
  }),
  'admin-payment-settings': staff(
    () => import('#app/pages/admin/admin-payment-settings/admin-payment-settings.page'),
  ),
  'admin-settings': staff(() => import('#app/pages/admin/admin-settings/admin-settings.page')),
  'admin-terms-settings': staff(
    () => import('#app/pages/admin/admin-terms-settings/admin-terms-settings.page'),
    { permission: 'admin-terms-settings' },
  ),
  'all-languages': staff(
    () => import('#app/pages/admin/language-settings/all-languages/all-languages.page'),
    {
      permission: 'all-languages',
    },
  ),
  'all-regions': staff(() => import('#app/pages/admin/multi-regions/all-regions/all-regions.page')),
  'all-services': staff(() => import('#app/pages/admin/admin-services/all-services/all-services.page'), {
    permission: 'all-services',
  }),
  'all-settings': staff(() => import('#app/pages/admin/all-settings/all-settings.page')),
  'create-service': staff(
    () => import('#app/pages/admin/admin-services/create-service/create-service.page'),
    { openedFrom: 'all-services', permission: 'all-services' },
  ),
  'all-vendors': staff(() => import('#app/pages/admin/vendors-settings/all-vendors/all-vendors.page')),
  'delivery-settings': staff(() => import('#app/pages/admin/delivery-settings/delivery-settings.page')),
  help: staff(() => import('#app/pages/admin/help/help.page'), { permission: 'help' }),
  'request-complete': staff(
    () => import('#app/pages/admin/admin-services/request-complete/request-complete.page'),
    { permission: 'service-requests' },
  ),
  'service-requests': staff(
    () => import('#app/pages/admin/admin-services/service-requests/service-requests.page'),
    { permission: 'service-requests' },
  ),
  support: staff(() => import('#app/pages/admin/support/support.page')),
  'wallet-settings': staff(() => import('#app/pages/admin/wallet-settings/wallet-settings.page')),
} satisfies RouteTable & PermittedPages;
