import type { RouteTable } from './route-table.ts';

export const deliveryTabs: RouteTable = {};

export const deliveryPages: RouteTable = {
  // Orders

  // Navigation

  // Pick-and-drop
};
