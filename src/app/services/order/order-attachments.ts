import { inject, Service } from '@angular/core';
import { Files } from '#app/platform/cloud/files';
import type { CommentImages } from './order.topics.ts';

type Upload = { url: string };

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

  /** The server attaches each image to the order lines of its product. */
  async uploadCommentImages(orderId: string, images: CommentImages): Promise<void> {
    for (const [productId, dataUrls] of Object.entries(images))
      for (const dataUrl of dataUrls)
        await this.files.upload(
          `ordersCommentImgs/${orderId}/images/${productId}/${Date.now()}.png`,
          dataUrl,
        );
  }
}
