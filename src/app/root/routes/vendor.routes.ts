import { staff, type RouteTable } from './route-table.ts';

const forVendors = { roles: ['vendor'] } as const;

export const vendorTabs: RouteTable = {
  'vendor-orders': staff(() => import('#app/pages/vendor/vendor-orders/vendor-orders.page'), forVendors),
};

export const vendorPages: RouteTable = {
  'vendor-order-details': staff(
    () => import('#app/pages/vendor/vendor-order-details/vendor-order-details.page'),
    forVendors,
  ),
  'vendor-products-deliver': staff(
    () => import('#app/pages/vendor/vendor-products-deliver/vendor-products-deliver.page'),
    forVendors,
  ),
  'vendor-settings': staff(
    () => import('#app/pages/vendor/vendor-settings/vendor-settings.page'),
    forVendors,
  ),
};
