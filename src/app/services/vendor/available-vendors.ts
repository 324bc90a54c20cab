import { inject, Service } from '@angular/core';
import { MAX_IN_VALUES } from '#domain/cloud/query';
import type { ListedVendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { listByIds } from '#domain/cloud/document-reader';
import { Functions } from '#app/platform/cloud/functions';
import { SharedProducts } from '../shared/shared-products.ts';
import { VendorService } from './vendor.service.ts';

/** Finds the vendors that deliver to the customer. */
@Service()
export class AvailableVendors {
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly products = inject(SharedProducts);
  private readonly vendors = inject(VendorService);

  /** Returns vendors in the order of `ids`, or nearest first if distance filtering is on. */
  async getVendors(ids: readonly string[]): Promise<readonly ListedVendor[]> {
    const [{ regionId }, listed] = await Promise.all([
      this.products.checkRegionIdForApi(),
      listByIds(this.documents, 'features/multiVendor/vendors', ids),
    ]);
    const inRegion = listed.filter(
      vendor => vendor.active !== false && (!regionId || vendor.regionId === regionId),
    );
    return this.vendors.vendorSettings()?.vendorBasedOnKm ? this.filterByDistance(inRegion) : inRegion;
  }

  private async filterByDistance(vendors: readonly ListedVendor[]): Promise<readonly ListedVendor[]> {
    const { lat, lng } = this.vendors.userPlace();
    if (lat === null || lng === null || !vendors.length) return [];
    const ids = vendors.map(({ id }) => id);
    const distancesKm: Record<string, number> = {};
    for (let start = 0; start < ids.length; start += MAX_IN_VALUES) {
      const request = { lat, lng, vendors: ids.slice(start, start + MAX_IN_VALUES) };
      Object.assign(distancesKm, await this.functions.call('location-getVendorDistances', request));
    }
    const { vendorDistance = 0 } = this.vendors.vendorSettings() ?? {};
    return vendors
      .map(vendor => ({ ...vendor, distance: distancesKm[vendor.id] ?? Infinity }))
      .filter(({ distance }) => distance <= vendorDistance)
      .sort((a, b) => a.distance - b.distance);
  }
}
