import { allOf, anyOf, equals } from '#domain/search/filter-expression';
import type { RegionFilter } from '../shared/shared-products.ts';

/** Builds the search filter expression for active products in the customer's region. */
export const availabilityFilter = (region: RegionFilter): string =>
  allOf([equals('status', true), ...regionConditions(region)]);

export const regionConditions = ({ regionId }: RegionFilter): string[] =>
  regionId ? [anyOf([equals('categoryRegions', regionId), equals('brandRegions', regionId)])] : [];
