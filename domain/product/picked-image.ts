/** An image that was picked but not uploaded yet. */
export interface PickedImage {
  /** A data URL. */
  base64Img: string;
  /** Use it as the cover image. */
  cover: boolean;
  /** Kilobytes. */
  size: number;
}

/** Whether the image was just picked, so it is still a data URL and not uploaded. */
export const isPendingUpload = (url: string | null | undefined) => url?.startsWith('data:') ?? false;
