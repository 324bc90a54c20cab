import { inject, Service } from '@angular/core';
import type { Order } from '#domain/order/order';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { CartService } from '../cart/cart.service.ts';
import { OrderAttachments } from './order-attachments.ts';
import type { CommentImages } from './order.topics.ts';

/** Brings orders into the shop's books, each of them once, and takes what was ordered out of the cart. */
@Service()
export class OrderSubmitter {
  private readonly cart = inject(CartService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly pictures = inject(OrderAttachments);
  private readonly store = inject(LocalStore);
  /** Sent, but not known to be stored: an answer may get lost. */
  private unsettled: { id: string; order: Order } | undefined;

  /** Answers the document's id. Whoever tries again after a lost answer gets no second order. */
  async submit(order: Order): Promise<string> {
    const earlier = this.unsettled;
    const id = earlier && isSameOrder(earlier.order, order) ? earlier.id : this.documents.newId();
    this.unsettled = { id, order };
    await this.store.set('unsettledOrder', id);
    try {
      await this.documents.set(`orders/${id}`, await this.withKeptDocuments(id, order));
    } catch (error) {
      if (!(await this.isKept(id))) throw error;
    }
    this.unsettled = undefined;
    await this.store.remove('unsettledOrder');
    return id;
  }

  /** The id of an order that stands although its answer got lost. Waits for the network as long as it takes. */
  async findLostOrder(): Promise<string | undefined> {
    const id = await this.store.get('unsettledOrder');
    const isKept = id && (await this.documents.read(`orders/${id}`, Infinity)) !== undefined;
    await this.store.remove('unsettledOrder');
    if (!isKept) return undefined;
    this.unsettled = undefined;
    return id;
  }

  /** The order stands, whatever becomes of these pictures. */
  keepCommentImages(id: string, images: CommentImages): Promise<void> {
    return this.errors.guard('order-service:addCommentImgs', () =>
      this.pictures.uploadCommentImages(id, images),
    );
  }

  /** What is bought at once was never in the cart. Either way the same lines are not there to be ordered again. */
  clearProductsInCartIfAny(): Promise<void> {
    return this.errors.guard('order-service:clearProductsInCartIfAny', async () => {
      const ordered = (await this.store.get('productsInCart')) ?? [];
      await this.store.remove('productsInCart');
      if (await this.store.get('buyNowOrder')) return;
      for (const { id } of ordered) await this.cart.deleteCartProduct(id);
    });
  }

  private async withKeptDocuments(id: string, order: Order): Promise<Order> {
    const { uploadedDoc } = order;
    if (!uploadedDoc?.uploads.length) return order;
    const uploads = await this.pictures.uploadDocuments(id, uploadedDoc.uploads);
    return { ...order, uploadedDoc: { ...uploadedDoc, uploads } };
  }

  private async isKept(id: string): Promise<boolean> {
    const kept = await this.errors.guard('order-service:isKept', () => this.documents.read(`orders/${id}`));
    return kept !== undefined;
  }
}

const isSameOrder = (one: Order, other: Order): boolean => contentOf(one) === contentOf(other);

/** Each try has a time and a note of its own. */
const contentOf = ({ createdAt: _, msgId: __, ...content }: Order) => JSON.stringify(content);
