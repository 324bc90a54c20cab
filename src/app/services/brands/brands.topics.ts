import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';

export interface BrandsTopics {
  /** All, told again after every change until "brands:removeBrandsSubs". */
  'brands:getAllBrandsForAdmin': [];
  'brands:publishAllBrandsForAdmin': [brands: WithId<Brand>[]];
  'brands:noBrandAvailableForAdmin': [];
  'brands:removeBrandsSubs': [];
  /** Those that are shown where the shopper is. */
  'brands:getAllBrandsForUser': [];
  'brands:publishAllBrandsForUser': [brands: WithId<Brand>[]];
  'brands:noBrandAvailableForUser': [];
  /** Each list holds at most one picture: the stored one, or a data URL. Without an id it is a new brand. */
  'brands:saveBrand': [
    brand: Omit<Brand, 'image' | 'banner'>,
    images: readonly Partial<Brand['image']>[],
    banners: readonly Partial<Brand['banner']>[],
    brandId: string,
  ];
  'brands:saveBrandSuccess': [];
  'brands:deleteBrand': [brandId: string];
  'brands:deleteBrandSuccess': [];
  'brands:getBrandsBanner': [brandId: string];
  'brands:publishBrandsBanner': [banner: Brand['banner']];
  'brands:updateBrandsPostionSucess': [];
}
