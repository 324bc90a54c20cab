import { placeholder, placeholderImage, type StoredImage } from '#domain/product/image';

type Known = Partial<StoredImage> | undefined;

/**
 * The picture that an editor means. It can leave one, clear it, or take another of those that the record holds: new
 * ones come by upload alone. Their smaller copies stay with them, whether the editor knows of them or not.
 */
export function resolveImage<P extends Known>(
  stored: readonly P[],
  given: unknown,
): P | Partial<StoredImage> {
  // Some editors send a list with one picture in it.
  const url = ([given].flat()[0] as Known | null)?.url;
  if (!url) return {};
  if (url === placeholder) return placeholderImage;
  return stored.find(picture => picture?.url === url) ?? stored[0] ?? {};
}
