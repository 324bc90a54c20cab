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
  /** Server-managed: the product was deleted, and since then no record has shown its images. */
  unusedSince?: Date;
}
