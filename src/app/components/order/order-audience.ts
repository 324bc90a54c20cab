/** Who reads an order component. Delivery agents and vendors are staff. */
export type OrderAudience = 'customer' | 'staff';
