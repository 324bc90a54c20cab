import type { ResolvedSection } from '#domain/page/resolved-section';
import { widgetImageUrl } from '#domain/page/widget-image';
import { imageUrl } from '#domain/product/image';
import { preloadImage } from '../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../ui/images/screen-width.ts';

const PRELOADED_PRODUCTS = 3;

/** The sections that can be on the screen when the page opens. */
export const firstSections = (sections: readonly ResolvedSection[]) => sections.slice(0, 3);

/** Downloads the pictures that a page shows first, while its components are still being created. */
export function preloadFirstImages(sections: readonly ResolvedSection[]): void {
  const first = firstSections(sections);
  const banners = first.flatMap(({ widgetType, slides = [] }) =>
    widgetType === 'banner-slider' ? slides.slice(0, 1) : [],
  );
  const products = first.flatMap(({ products = [] }) => products).slice(0, PRELOADED_PRODUCTS);
  for (const { data } of products) preloadImage(imageUrl(data.coverPic, screenWidth));
  for (const { image } of banners) preloadImage(widgetImageUrl(image, screenWidth));
}
