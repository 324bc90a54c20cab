import { newestFirst, type WhereClause, type Query } from '#domain/cloud/query';

/** What is on offer in a region; without one, everywhere. */
export function filterByRegion(regionId: string): Query {
  const region: WhereClause[] = regionId ? [['regionId', 'has', regionId]] : [];
  return { where: [['status', '==', true], ...region], ...newestFirst('sortedAt') };
}
