export const roles = ['user', 'admin', 'manager', 'deliveryAgent', 'vendor'] as const;
export type Role = (typeof roles)[number];
