import { inject, Service } from '@angular/core';
import type { Update } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import { fieldOp } from '#domain/cloud/values';
import type { WithId } from '#domain/cloud/values';
import { isStorePickup } from '#domain/order/destination';
import type { LatLng } from '#domain/places/geocoding';
import type { MultiRegionSettings, NearestRegion, Region } from '#domain/region/region';
import { readSettings } from '#domain/settings/read-settings';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';

const FEATURE_PATH = 'features/multiRegion';
const REGIONS_PATH = `${FEATURE_PATH}/regions`;
/** Enough to know where the customers are. */
const MAX_ORDERS = 200;

/** Manages the shop's delivery regions. */
@Service()
export class MultiRegionService {
  /** True once the customer's region has been validated against the active regions. */
  regionEvSubscribed = false;

  private readonly bus = serviceBus('multi-region-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);

  initializeSubscriptions(): void {
    const { bus, documents } = this;
    bus.on('multi-region:saveRegion', (region, changes) => this.saveRegion(region, changes));
    bus.on('multi-region:deleteRegion', regionId => this.deleteRegion(regionId));
    bus.on('multi-region:toggleMultiRegionActive', async active => {
      await documents.merge(FEATURE_PATH, { active });
      await this.config.getEnvFromDB(); // the server may have set the feature's flag
      bus.publish('multi-region:multiRegionActiveChanged');
    });
    bus.on('multi-region:toggleRegionActive', async (active, regionId) => {
      await documents.update(`${REGIONS_PATH}/${regionId}`, { active });
      bus.publish('multi-region:regionActiveChanged');
    });
    bus.on('multi-region:getActiveStatus', async () =>
      bus.publish('multi-region:publishActiveStatus', await readSettings(documents, FEATURE_PATH)),
    );
    bus.on('multi-region:getAllRegions', async () =>
      bus.publish(
        'multi-region:publishAllRegions',
        await documents.list(REGIONS_PATH, newestFirst('createdAt')),
      ),
    );
    bus.on('multi-region:getAllActiveRegions', async () =>
      bus.publish('multi-region:publishAllActiveRegions', await this.listActiveRegions()),
    );
  }

  /** Returns undefined if the read fails. */
  readStatus(): Promise<MultiRegionSettings | undefined> {
    return this.errors.guard('multi-region-service:getActiveStatus', () =>
      readSettings(this.documents, FEATURE_PATH),
    );
  }

  /** Returns undefined if the read fails. */
  readActiveRegions(): Promise<readonly WithId<Region>[] | undefined> {
    return this.errors.guard('multi-region-service:getAllActiveRegions', () => this.listActiveRegions());
  }

  /** Returns the region whose store is nearest to `location`. */
  async getNearestStoreRegion(location: LatLng, regions: readonly WithId<Region>[]): Promise<NearestRegion> {
    const nearest = await this.errors.guard('multi-region-service:getNearestStoreRegion', () =>
      this.functions.call('orders-getNearestStoreRegion', { location, regions }),
    );
    return nearest ?? { status: 'failure' };
  }

  /** Returns the pincodes of the latest deliveries, and those to which the shop delivers. */
  async listCustomerPincodes(): Promise<readonly string[]> {
    const { documents, errors } = this;
    const [orders = [], delivery] = await Promise.all([
      // Not everybody who manages regions can read orders.
      errors.guard('multi-region-service:listOrders', () =>
        documents.list('orders', { ...newestFirst('createdAt'), limit: MAX_ORDERS }),
      ),
      errors.guard('multi-region-service:readDelivery', () => readSettings(documents, 'features/delivery')),
    ]);
    const delivered = orders.filter(order => !isStorePickup(order)).map(({ address }) => address.pincode);
    const served = (delivery?.deliveryPincodes ?? []).filter(({ active }) => active !== false);
    return [...delivered, ...served.map(({ pincode }) => String(pincode))];
  }

  private listActiveRegions(): Promise<WithId<Region>[]> {
    return this.documents.list(REGIONS_PATH, { where: [['active', '==', true]] });
  }

  /** Resets `createdAt`, so the most recently saved region is listed first. */
  private async saveRegion(
    { id, ...region }: Omit<Region, 'createdAt'> & { id?: string },
    changes?: Update<`${typeof REGIONS_PATH}/${string}`>,
  ): Promise<void> {
    const path = `${REGIONS_PATH}/${id || this.documents.newId()}` as const;
    const createdAt = fieldOp.now;
    await (changes
      ? this.documents.update(path, { ...changes, createdAt })
      : this.documents.set(path, { ...region, createdAt }));
    this.bus.publish('multi-region:regionSaved');
    this.bus.publish('multi-region:getAllRegions');
  }

  private async deleteRegion(regionId: string): Promise<void> {
    await this.documents.delete(`${REGIONS_PATH}/${regionId}`);
    this.bus.publish('multi-region:regionDeleted');
    this.bus.publish('multi-region:getAllRegions');
  }
}
