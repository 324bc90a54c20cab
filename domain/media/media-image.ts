/** Written before a picture is uploaded, media/images/{kind}/{id}; the file is called after it. */
export interface MediaImage {
  /** Empty until the file is there. */
  url: string;
  /** Kilobytes. */
  size: number;
  uploadedAt: Date;
  productId?: string;
  optionId?: string;
  categoryId?: string;
}
