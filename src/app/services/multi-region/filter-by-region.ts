import { newestFirst, type WhereClause, type Query } from '#domain/cloud/query';

/** Builds a query for the active documents in a region, or in all regions if `regionId` is empty. */
export function filterByRegion(regionId: string): Query {
  const region: WhereClause[] = regionId ? [['regionId', 'has', regionId]] : [];
  return { where: [['status', '==', true], ...region], ...newestFirst('sortedAt') };
}
