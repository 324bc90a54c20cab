/** The manager permissions that allow editing products: each of these screens opens the product editor. */
export const productEditingPages = ['admin-products', 'dashboard', 'admin-categories'] as const;
