import { inject, Service } from '@angular/core';
import { Files } from '#app/platform/cloud/files';
import type { CommentImages } from './order.topics.ts';

type Upload = { url: string };

/** What shoppers send along with an order. Pictures come as data URLs; those of one place go up one by one. */
@Service()
export class OrderAttachments {
  private readonly files = inject(Files);

  /** The documents with the addresses from which they can be loaded. */
  async uploadDocuments(orderId: string, uploads: readonly Upload[]): Promise<Upload[]> {
    const kept: Upload[] = [];
    for (const { url } of uploads)
      kept.push({ url: await this.files.upload(`orders/${orderId}/uploadedDoc/${Date.now()}.png`, url) });
    return kept;
  }

  /** The backend puts them to the lines of their product. */
  async uploadCommentImages(orderId: string, images: CommentImages): Promise<void> {
    for (const [productId, pictures] of Object.entries(images))
      for (const picture of pictures)
        await this.files.upload(
          `ordersCommentImgs/${orderId}/images/${productId}/${Date.now()}.png`,
          picture,
        );
  }
}
