/** Image metadata, media/images/{kind}/{id}. Written before the upload; the file is named after its id. */
export interface MediaImage {
  /** Empty until the upload completes. */
  url: string;
  /** Kilobytes. */
  size: number;
  uploadedAt: Date;
  productId?: string;
  optionId?: string;
  categoryId?: string;
  /** For a chat image: the user who owns the thread. */
  userId?: string;
}

/** The size of the file in a base64 data URL, in kilobytes of 1,000 bytes. */
export function dataUrlKilobytes(dataUrl: string): number {
  const base64 = dataUrl.slice(dataUrl.indexOf(',') + 1);
  const padding = base64.endsWith('==') ? 2 : Number(base64.endsWith('='));
  return ((base64.length / 4) * 3 - padding) / 1000;
}
