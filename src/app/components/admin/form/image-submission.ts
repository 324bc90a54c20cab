import { calculateImageSize, isPendingUpload, type PickedImage } from '#domain/product/picked-image';
import type { ImageChanges } from '#domain/product/product-changes';
import { newId } from '#app/platform/cloud/new-id';
import type { GalleryImage } from './gallery-field.component.ts';

export interface SubmittedImages extends Required<ImageChanges> {
  newImages: readonly Required<PickedImage>[];
  /** Whether images that may be stored were removed. */
  hasRemovals: boolean;
}

/**
 * Builds the save requests for an edited gallery. A failed attempt may have uploaded some of the images, so a retry gives
 * each of them the id that it had before, and removes those that are no longer wanted.
 */
export class ImageSubmission {
  private readonly storedUrls: readonly string[];
  /** The ids of new images, by data URL. */
  private readonly imageIds = new Map<string, string>();

  constructor(stored: readonly GalleryImage[]) {
    this.storedUrls = stored.map(({ url }) => url);
  }

  build(images: readonly GalleryImage[]): SubmittedImages {
    const newImages = images
      .filter(({ url }) => isPendingUpload(url))
      .map(({ url, cover = false }) => {
        const imageId = this.imageIds.get(url) ?? newId();
        this.imageIds.set(url, imageId);
        return { imageId, base64Img: url, cover, size: calculateImageSize(url) };
      });
    const isRemoved = (url: string) => !images.some(image => image.url === url);
    return {
      images: images.map(({ url }) => (isPendingUpload(url) ? { imageId: this.imageIds.get(url) } : { url })),
      loadedImages: [...this.storedUrls, ...this.imageIds.values()],
      newImages,
      hasRemovals: [...this.storedUrls, ...this.imageIds.keys()].some(isRemoved),
    };
  }
}
