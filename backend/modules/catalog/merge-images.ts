import type { ProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import type { StoredImage } from '#domain/product/image';
import type { ImageChanges } from '#domain/product/product-changes';
import { isText, listOf } from '#backend/engine/access/validators';
import type { Transaction } from '#backend/engine/store/transaction';

interface WithImages {
  images?: readonly StoredImage[];
}

/**
 * Merges the images that an editor has submitted with the stored ones. The editor can remove or reorder those that it had
 * loaded, but not add any: new images arrive only by upload.
 */
export function mergeImages({ before, after }: { before?: WithImages; after: WithImages }): void {
  const stored = before?.images ?? [];
  const changes: ImageChanges = after;
  const loaded = listOf(isText)(changes.loadedImages) ? changes.loadedImages : undefined;
  delete changes.loadedImages;
  if (!after.images) return;
  const kept = new Set(
    [after.images].flat().flatMap(submitted => stored.find(image => isSameImage(image, submitted)) ?? []),
  );
  const isNew = (image: StoredImage) =>
    !kept.has(image) && ![image.url, image.imageId].some(id => id && loaded?.includes(id));
  after.images = [...kept, ...(loaded ? stored.filter(isNew) : [])];
}

const isSameImage = (stored: StoredImage, submitted: Partial<StoredImage> | null) =>
  submitted?.url ? stored.url === submitted.url : !!stored.imageId && stored.imageId === submitted?.imageId;

/** The file name of an uploaded image, without its extension, is the image's id. */
export const toImageId = (fileName: string) => fileName.replace(/\.\w+$/, '');

/** Adds an uploaded image to the document, unless a client that did not receive the response has uploaded it again. */
export async function addImage(
  path: ProductPath | `offers/${string}`,
  image: StoredImage,
  tx: Transaction,
): Promise<void> {
  const images = (await tx.read(path))?.images ?? [];
  if (images.some(({ imageId }) => imageId === image.imageId)) return;
  await tx.update(path, { images: fieldOp.arrayUnion(image) });
}
