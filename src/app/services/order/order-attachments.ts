import { inject, Service } from '@angular/core';
import { Files } from '#app/platform/cloud/files';

type Upload = { url: string };
/** The server attaches an image once, however often it is uploaded under its name. */
type CommentImage = { productId: string; name: string; dataUrl: string };

/** Uploads an order's attachments, given as data URLs. Uploads to the same folder run sequentially. */
@Service()
export class OrderAttachments {
  private readonly files = inject(Files);

  /** Returns the download URLs of the uploaded documents. */
  async uploadDocuments(orderId: string, uploads: readonly Upload[]): Promise<Upload[]> {
    const uploaded: Upload[] = [];
    for (const { url } of uploads)
      uploaded.push({ url: await this.files.upload(`orders/${orderId}/uploadedDoc/${Date.now()}.png`, url) });
    return uploaded;
  }

  /** The server attaches each image to the order lines of its product. Uploaded images are removed from the list. */
  async uploadCommentImages(orderId: string, images: CommentImage[]): Promise<void> {
    for (; images[0]; images.shift()) {
      const { productId, name, dataUrl } = images[0];
      await this.files.upload(`ordersCommentImgs/${orderId}/images/${productId}/${name}.png`, dataUrl);
    }
  }
}
