import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import type { WithId } from '#domain/cloud/values';
import type { LatLng as Place } from '#domain/places/geocoding';
import type { MultiRegionSettings, NearestRegion, Region } from '#domain/region/region';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';

const feature = 'features/multiRegion';
const regions = `${feature}/regions`;

/** The parts into which the shop divides its area. */
@Service()
export class MultiRegionService {
  private readonly bus = serviceBus('multi-region-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('multi-region:saveRegion', region => this.saveRegion(region));
    bus.on('multi-region:deleteRegion', regionId => this.deleteRegion(regionId));
    bus.on('multi-region:toggleMultiRegionActive', async active => {
      await documents.merge(feature, { active });
      bus.publish('multi-region:multiRegionActiveChanged');
    });
    bus.on('multi-region:toggleRegionActive', async (active, regionId) => {
      await documents.update(`${regions}/${regionId}`, { active });
      bus.publish('multi-region:regionActiveChanged');
    });
    bus.on('multi-region:getActiveStatus', async () =>
      bus.publish('multi-region:publishActiveStatus', await documents.read<MultiRegionSettings>(feature)),
    );
    bus.on('multi-region:getAllRegions', async () =>
      bus.publish(
        'multi-region:publishAllRegions',
        await documents.list<Region>(regions, newestFirst('createdAt')),
      ),
    );
    bus.on('multi-region:getAllActiveRegions', async () =>
      bus.publish(
        'multi-region:publishAllActiveRegions',
        await documents.list<Region>(regions, { where: [['active', '==', true]] }),
      ),
    );
  }

  /** Undefined when the shop has no regions, or when nobody could be asked. */
  readStatus(): Promise<MultiRegionSettings | undefined> {
    return this.errors.guard('multi-region-service:getActiveStatus', () =>
      this.documents.read<MultiRegionSettings>(feature),
    );
  }

  /** Whose shop is nearest to the phone. */
  async getNearestStoreRegion(location: Place, regions: readonly WithId<Region>[]): Promise<NearestRegion> {
    const nearest = await this.errors.guard('multi-region-service:getNearestStoreRegion', () =>
      this.functions.call<NearestRegion>('orders-getNearestStoreRegion', { location, regions }),
    );
    return nearest ?? { status: 'failure' };
  }

  /** What was saved last stands first in the list. */
  private async saveRegion({ id, ...region }: Omit<Region, 'createdAt'> & { id?: string }): Promise<void> {
    const path = `${regions}/${id || this.documents.newId()}`;
    await this.documents.set(path, { ...region, createdAt: fieldOp.now });
    this.bus.publish('multi-region:regionSaved');
    this.bus.publish('multi-region:getAllRegions');
  }

  private async deleteRegion(regionId: string): Promise<void> {
    await this.documents.delete(`${regions}/${regionId}`);
    this.bus.publish('multi-region:regionDeleted');
    this.bus.publish('multi-region:getAllRegions');
  }
}
