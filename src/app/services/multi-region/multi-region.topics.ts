import type { Update } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { MultiRegionSettings, Region } from '#domain/region/region';

export interface MultiRegionTopics {
  /** A region without an id is a new one. With `changes`, only those fields of a stored region are written. */
  'multi-region:saveRegion': [
    region: Omit<Region, 'createdAt'> & { id?: string },
    changes?: Update<`features/multiRegion/regions/${string}`>,
  ];
  'multi-region:regionSaved': [];
  'multi-region:toggleMultiRegionActive': [active: boolean];
  'multi-region:multiRegionActiveChanged': [];
  /** Requests whether multi-region delivery is enabled. */
  'multi-region:getActiveStatus': [];
  'multi-region:publishActiveStatus': [status: MultiRegionSettings];
  'multi-region:getAllRegions': [];
  'multi-region:publishAllRegions': [regions: WithId<Region>[]];
  'multi-region:toggleRegionActive': [active: boolean, regionId: string];
  'multi-region:regionActiveChanged': [];
  'multi-region:deleteRegion': [regionId: string];
  /** The customer's region has changed, and with it the catalog that they see. */
  'multi-region:regionChanged': [];
  'multi-region:regionDeleted': [];
  'multi-region:getAllActiveRegions': [];
  'multi-region:publishAllActiveRegions': [regions: WithId<Region>[]];
}
