import { staff, type RouteTable } from './route-table.ts';

export const adminTabs: RouteTable = {};

export const adminPages: RouteTable = {
  // Catalog
  'add-brand': staff(() => import('#app/pages/admin/admin-brands/add-brand/add-brand.page'), {
    permission: 'all-brands',
  }),
  'all-brands': staff(() => import('#app/pages/admin/admin-brands/all-brands/all-brands.page'), {
    permission: 'all-brands',
  }),
  'select-categories': staff(() => import('#app/pages/admin/select-categories/select-categories.page')),
  'select-filters': staff(() => import('#app/pages/admin/select-filters/select-filters.page')),

  // Settings
  'all-settings': staff(() => import('#app/pages/admin/all-settings/all-settings.page')),
  'delivery-settings': staff(() => import('#app/pages/admin/delivery-settings/delivery-settings.page')),
};
