import { allOf, anyOf, is } from '#domain/search/filter-text';
import type { RegionFilter } from '../shared/shared-products.ts';

/** What is on offer where the shopper is, in the search's own language. */
export const availabilityFilter = (region: RegionFilter): string =>
  allOf([is('status', true), ...inRegion(region)]);

export const inRegion = ({ regionId, vendorId }: RegionFilter): string[] => [
  ...(regionId ? [anyOf([is('categoryRegions', regionId), is('brandRegions', regionId)])] : []),
  ...(vendorId ? [is('vendorId', vendorId)] : []),
];
