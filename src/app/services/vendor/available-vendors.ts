import { inject, Service } from '@angular/core';
import type { ListedVendor, Vendor } from '#domain/vendor/vendor';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ErrorLog } from '#app/platform/log/error-log';
import { SharedProducts } from '../shared/shared-products.ts';
import { VendorService } from './vendor.service.ts';

/** Which of the shop's sellers deliver to a shopper. */
@Service()
export class AvailableVendors {
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly products = inject(SharedProducts);
  private readonly vendors = inject(VendorService);

  /** In the order of the ids; in a shop that sells by distance the nearest first. Empty also when nobody answers. */
  async getVendors(ids: readonly string[]): Promise<readonly ListedVendor[]> {
    const found = await this.errors.guard('widgets-service:getVendors', async () => {
      const [{ regionId }, known] = await Promise.all([
        this.products.checkRegionIdForApi(),
        this.documents.list<Vendor>('features/multiVendor/vendors', { where: [['$id', 'in', ids]] }),
      ]);
      const listed = ids.flatMap(id => known.find(vendor => vendor.id === id) ?? []);
      const inRegion = listed.filter(vendor => !regionId || vendor.regionId === regionId);
      return this.vendors.vendorSettings().vendorBasedOnKm ? this.withinReach(inRegion) : inRegion;
    });
    return found ?? [];
  }

  private async withinReach(vendors: readonly ListedVendor[]): Promise<readonly ListedVendor[]> {
    const { lat, lng } = this.vendors.userPlace();
    if (lat === null || lng === null || !vendors.length) return [];
    const question = { lat, lng, vendors: vendors.map(({ id }) => id) };
    const kilometres = await this.functions.call<Record<string, number>>(
      'location-getVendorDistances',
      question,
    );
    const { vendorDistance } = this.vendors.vendorSettings();
    return vendors
      .map(vendor => ({ ...vendor, distance: kilometres[vendor.id] ?? Infinity }))
      .filter(({ distance }) => distance <= vendorDistance)
      .sort((one, other) => one.distance - other.distance);
  }
}
