/** What managers can be permitted to do. Each permission has the name of an admin page. */
export const managerPermissions = [
  'admin-home',
  'admin-orders',
  'dashboard',
  'service-requests',
  'admin-categories',
  'all-brands',
  'admin-products',
  'all-services',
  'profile',
  'admin-allusers',
  'offer-settings',
  'all-languages',
  'product-subscriptions',
  'price-requests',
  'app-usage',
  'all-filters',
  'membership-settings',
  'help',
  'all-feedbacks',
  'admin-terms-settings',
] as const;
export type ManagerPermission = (typeof managerPermissions)[number];

/** Any of these lets a manager look at all orders. Changing one takes "admin-orders". */
export const orderViewingPermissions = [
  'admin-orders',
  'admin-allusers',
  'admin-home',
] as const satisfies readonly ManagerPermission[];

/** Any of these lets a manager edit products: each of their pages opens the product editor. */
export const productEditingPermissions = [
  'admin-products',
  'dashboard',
  'admin-categories',
] as const satisfies readonly ManagerPermission[];

/** Any of these lets a manager chat with customers: each of their pages opens a customer's chat. */
export const chatPermissions = [
  'admin-home',
  'admin-allusers',
  'product-subscriptions',
] as const satisfies readonly ManagerPermission[];

/** Any of these lets a manager see a customer's wallet and addresses. */
export const customerDetailsPermissions = [
  'admin-allusers',
  'admin-home',
] as const satisfies readonly ManagerPermission[];

/** A manager's permissions, features/managers/managersList/{uid}. Not editable in the app. */
export interface ManagerPermissions {
  active: boolean;
  permissions: readonly ManagerPermission[];
}
