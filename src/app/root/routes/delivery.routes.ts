import { staff, type RouteTable } from './route-table.ts';

export const deliveryTabs = {
  'delivery-orders': staff(() => import('#app/pages/delivery/delivery-orders/delivery-orders.page'), {
    roles: ['deliveryAgent'],
  }),
} satisfies RouteTable;

export const deliveryPages = {
  // Orders
  'delivery-arrange-orders': staff(
    () => import('#app/pages/delivery/delivery-arrange-orders/delivery-arrange-orders.page'),
    { roles: ['deliveryAgent'] },
  ),
  'delivery-labels': staff(() => import('#app/pages/delivery/delivery-labels/delivery-labels.page'), {
    roles: ['deliveryAgent'],
  }),
  'delivery-order-details': staff(
    () => import('#app/pages/delivery/delivery-order-details/delivery-order-details.page'),
    { roles: ['deliveryAgent'] },
  ),

  // Navigation
  'delivery-navigation': staff(
    () => import('#app/pages/delivery/delivery-navigation/delivery-navigation.page'),
    { roles: ['deliveryAgent'] },
  ),

  // Pick-and-drop
  'pickup-navigation': staff(
    () => import('#app/pages/delivery/pickup/pickup-navigation/pickup-navigation.page'),
    { roles: ['deliveryAgent'] },
  ),
  'pickup-orders': staff(() => import('#app/pages/delivery/pickup/pickup-orders/pickup-orders.page'), {
    roles: ['deliveryAgent'],
  }),
} satisfies RouteTable;
