/** An image that was picked but not uploaded yet. */
export interface PickedImage {
  /** Identifies the upload, so that repeating it adds no second image. Generated if missing. */
  imageId?: string;
  /** A data URL. */
  base64Img: string;
  /** Use it as the cover image. */
  cover: boolean;
  /** Kilobytes. */
  size: number;
}

/** Whether the image was just picked, so it is still a data URL and not uploaded. */
export const isPendingUpload = (url: string | null | undefined) => url?.startsWith('data:') ?? false;

/** The decoded size of a base64 data URL, in kilobytes. */
export function calculateImageSize(dataUrl: string): number {
  const payload = dataUrl.slice(dataUrl.indexOf(',') + 1);
  const padding = payload.endsWith('==') ? 2 : Number(payload.endsWith('='));
  return ((payload.length / 4) * 3 - padding) / 1000;
}
