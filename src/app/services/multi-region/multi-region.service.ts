import { inject, Service } from '@angular/core';
import type { Listed } from '#domain/cloud/values';
import type { Position as Place } from '#domain/places/geocoding';
import type { MultiRegionSettings, NearestRegion, Region } from '#domain/region/region';
import { Documents } from '../../platform/cloud/documents.ts';
import { Functions } from '../../platform/cloud/functions.ts';
import { ErrorLog } from '../../platform/log/error-log.ts';

/** The parts into which the shop divides its area. */
@Service()
export class MultiRegionService {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  /** Undefined when the shop has no regions, or when nobody could be asked. */
  readStatus(): Promise<MultiRegionSettings | undefined> {
    return this.errors.guard('multi-region-service:getActiveStatus', () =>
      this.documents.read<MultiRegionSettings>('features/multiRegion'),
    );
  }

  /** Whose shop is nearest to the phone. */
  async getNearestStoreRegion(location: Place, regions: readonly Listed<Region>[]): Promise<NearestRegion> {
    const nearest = await this.errors.guard('multi-region-service:getNearestStoreRegion', () =>
      this.functions.call<NearestRegion>('orders-getNearestStoreRegion', { location, regions }),
    );
    return nearest ?? { status: 'failure' };
  }
}
