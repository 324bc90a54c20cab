import { staff, type RouteTable } from './route-table.ts';

const forVendors = { roles: ['vendor'] } as const;

export const vendorTabs = {
  'vendor-orders': staff(() => import('#app/pages/vendor/vendor-orders/vendor-orders.page'), forVendors),
} satisfies RouteTable;

export const vendorPages = {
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
} satisfies RouteTable;
