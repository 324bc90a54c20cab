import { newestFirst, type Filter, type Query } from '#domain/cloud/query';

/** What is on offer in a region; without one, everywhere. */
export function offeredIn(regionId: string): Query {
  const region: Filter[] = regionId ? [['regionId', 'has', regionId]] : [];
  return { where: [['status', '==', true], ...region], ...newestFirst('sortedAt') };
}
