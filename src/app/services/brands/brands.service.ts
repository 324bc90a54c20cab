import { inject, Service } from '@angular/core';
import type { Brand } from '#domain/brand/brand';
import type { Stored } from '#domain/cloud/document-types';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { isPendingUpload } from '#domain/product/picked-image';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { filterByRegion } from '../multi-region/filter-by-region.ts';
import { ResumableSaves } from '../shared/resumable-saves.ts';
import { SharedProducts } from '../shared/shared-products.ts';

/** Lists, saves and deletes product brands. */
@Service()
export class BrandsService {
  private readonly bus = serviceBus('brands-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);
  private readonly saves = inject(ResumableSaves);
  private adminSubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('brands:getAllBrandsForAdmin', () => this.getAllBrandsForAdmin());
    bus.on('brands:removeBrandsSubs', () => this.adminSubscription?.stop());
    bus.on('brands:getAllBrandsForUser', () => this.getAllBrandsForUser());
    bus.on('brands:saveBrand', (...args) => this.saveBrand(...args));
    bus.on('brands:deleteBrand', async brandId => {
      await this.documents.delete(`brands/${brandId}`);
      bus.publish('brands:deleteBrandSuccess');
      bus.publish('brands:getAllBrandsForUser');
    });
  }

  /** Returns the active brands in the customer's region, or undefined if the request fails. */
  getAllBrandsForSideMenu(): Promise<WithId<Brand>[] | undefined> {
    return this.errors.guard('brands-service:getAllBrandsForSideMenu', () => this.listActive());
  }

  getBrandData(brandId: string): Promise<WithId<Brand> | undefined> {
    return this.errors.guard('brands-service:getBannerData', () => this.documents.read(`brands/${brandId}`));
  }

  /** Stores a `sortedAt` between those of the brand's new neighbors. Returns whether the write succeeded. */
  updateBrandsPosition(brandId: string, sortedAt: Date): Promise<boolean> {
    return this.errors.succeeds('brands-service:updateBrandsPosition', async () => {
      await this.documents.update(`brands/${brandId}`, { sortedAt });
      this.bus.publish('brands:updateBrandsPostionSucess');
    });
  }

  /** The server writes the URLs of newly uploaded images to the brand. */
  private async saveBrand(
    ...[{ id: newId, sortedAt, ...fields }, images, banners, brandId]: Topics['brands:saveBrand']
  ): Promise<void> {
    const id = brandId || newId || this.documents.newId();
    const [image = {}] = images ?? [];
    const [banner = {}] = banners ?? [];
    // A replaced image stays until the new one is uploaded, so that a failed upload does not leave the brand without one.
    const record: Stored<`brands/${string}`> = {
      ...fields,
      image: images && !isPendingUpload(image.url) ? image : undefined,
      banner: banners && !isPendingUpload(banner.url) ? banner : undefined,
    };
    await this.saves.run(`brands/${id}`, async save => {
      // An edit does not write `sortedAt`: the list may have been reordered while the editor was open.
      await (brandId ? save.update(record) : save.create(record, { image: {}, banner: {}, sortedAt }));
      if (isPendingUpload(image.url)) await save.upload(`brands/${id}/image`, image.url!);
      if (isPendingUpload(banner.url)) await save.upload(`brandsBanner/${id}/image`, banner.url!);
    });
    this.bus.publish('brands:saveBrandSuccess');
    this.bus.publish('brands:getAllBrandsForUser');
  }

  private getAllBrandsForAdmin(): Promise<void> {
    this.adminSubscription?.stop(); // otherwise every later change would be published twice
    const list = this.documents.watchWithFirstResult('brands', newestFirst('sortedAt'), brands => {
      if (brands.length) this.bus.publish('brands:publishAllBrandsForAdmin', brands);
      else this.bus.publish('brands:noBrandAvailableForAdmin');
    });
    this.adminSubscription = list;
    return list.firstResult;
  }

  private async getAllBrandsForUser(): Promise<void> {
    const brands = await this.listActive();
    if (brands.length) this.bus.publish('brands:publishAllBrandsForUser', brands);
    else this.bus.publish('brands:noBrandAvailableForUser');
  }

  private async listActive(): Promise<WithId<Brand>[]> {
    const { regionId } = await this.products.checkRegionIdForApi();
    return this.documents.list('brands', filterByRegion(regionId));
  }
}
