import type { WithId } from '#domain/cloud/values';
import type { Banner } from '#domain/promo/banner';
import type { FeatureSwitch } from '#domain/settings/feature-switch';

export interface BannersTopics {
  'banners:getBanners': [];
  /** Only the slots that have been saved. Find a slot by its id, not by its position. */
  'banners:publishBanners': [banners: WithId<Banner>[]];
  /** Publishes the slots, and again after every change. */
  'banners:getSubscribedBanners': [];
  'banners:publishSubscribedBanners': [banners: WithId<Banner>[]];
  'banners:getBannersActiveStatus': [];
  'banners:publishBannersActiveStatus': [status: FeatureSwitch];
  'banners:changeBannersStatus': [isActive: boolean];
  'banners:changeBannersStatusSuccess': [];
  /** Writes the given fields only. `org` is a data URL for a new image, and empty to remove the image. */
  'banners:saveBanner': [banner: Banner, slot: number];
  'banners:saveBannerSuccess': [];
  'banners:removeBanner': [slot: number];
  'banners:removeBannerSuccess': [];
}
