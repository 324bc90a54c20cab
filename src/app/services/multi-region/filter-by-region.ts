import { newestFirst } from '#domain/cloud/query';

const isActive = ['status', '==', true] as const;

/** Selects the active documents of all regions. */
export const activeInAllRegions = { where: [isActive], ...newestFirst('sortedAt') };

/** Selects the active documents in a region, or in all regions if `regionId` is empty. */
export const filterByRegion = (regionId: string) =>
  regionId
    ? { ...activeInAllRegions, where: [isActive, ['regionId', 'has', regionId] as const] }
    : activeInAllRegions;
