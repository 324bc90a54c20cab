import type { Brand } from '#domain/brand/brand';
import type { Stored } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';

export interface BrandsTopics {
  /** Publishes all brands, and again after every change until "brands:removeBrandsSubs". */
  'brands:getAllBrandsForAdmin': [];
  'brands:publishAllBrandsForAdmin': [brands: WithId<Brand>[]];
  'brands:noBrandAvailableForAdmin': [];
  'brands:removeBrandsSubs': [];
  /** The active brands in the customer's region. */
  'brands:getAllBrandsForUser': [];
  'brands:publishAllBrandsForUser': [brands: WithId<Brand>[]];
  'brands:noBrandAvailableForUser': [];
  /**
   * Writes the given fields only. Each list holds at most one image, stored or a data URL; undefined keeps the current
   * one. Without `brandId` it creates a brand, under `brand.id` if that is set.
   */
  'brands:saveBrand': [
    brand: Omit<Stored<`brands/${string}`>, 'image' | 'banner'> & { id?: string },
    images: readonly Partial<Brand['image']>[] | undefined,
    banners: readonly Partial<Brand['banner']>[] | undefined,
    brandId: string,
  ];
  'brands:saveBrandSuccess': [];
  'brands:deleteBrand': [brandId: string];
  'brands:deleteBrandSuccess': [];
  'brands:getBrandsBanner': [brandId: string];
  'brands:publishBrandsBanner': [banner: Brand['banner']];
  'brands:updateBrandsPostionSucess': [];
}
