import type { RouteTable } from './route-table.ts';

export const vendorTabs: RouteTable = {};

export const vendorPages: RouteTable = {};
