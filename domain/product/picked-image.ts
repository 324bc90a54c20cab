/** A picture on its way into a record. */
export interface PickedImage {
  /** A data URL. */
  base64Img: string;
  /** It becomes the record's cover. */
  cover: boolean;
  /** Kilobytes. */
  size: number;
}

/** Has this picture just been picked, and no address yet? */
export const isPicked = (address: string | null | undefined) => address?.startsWith('data:') ?? false;
