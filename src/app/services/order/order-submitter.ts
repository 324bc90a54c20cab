import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import type { CheckedOutLine } from '#app/platform/storage/stored-values';
import { CartService } from '../cart/cart.service.ts';
import { CheckoutChoices } from './checkout-choices.ts';
import { OrderAttachments } from './order-attachments.ts';
import type { CommentImages } from './order.topics.ts';

/** Stores a new order under the given document id. */
export type OrderWriter = (id: string, order: Order) => Promise<unknown>;

/** The lines of a checkout still have their ids. */
interface CheckedOut {
  products: readonly CheckedOutLine[];
}

/** Submits orders idempotently and removes the ordered items from the cart. */
@Service()
export class OrderSubmitter {
  private readonly cart = inject(CartService);
  private readonly choices = inject(CheckoutChoices);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly attachments = inject(OrderAttachments);
  private readonly store = inject(LocalStore);
  /** An order that was sent but is not known to be stored, because the response may have been lost. */
  private unconfirmed: { id: string; order: Order } | undefined;

  /** Returns the document id. A retry after a lost response reuses the id, so it creates no duplicate order. */
  async submit(
    order: Order,
    write: OrderWriter = (id, data) => this.documents.set(`orders/${id}`, data),
  ): Promise<string> {
    const previous = this.unconfirmed;
    const isRetry = previous && isSameOrder(previous.order, order);
    const id = isRetry ? previous.id : this.documents.newId();
    if (!isRetry && !(await this.isStillInCart(order)))
      throw new ApiError('conflict', 'order-changed' satisfies OrderRejection);
    this.unconfirmed = { id, order };
    const others = await this.store.get('unsettledOrders');
    await this.store.set('unsettledOrders', { ...others, [order.userId]: { id, products: identify(order) } });
    try {
      await write(id, await this.withUploadedDocuments(id, order));
    } catch (error) {
      if (!(await this.isStored(id))) throw error;
    }
    this.unconfirmed = undefined;
    await this.forgetUnsettled(order.userId);
    return id;
  }

  /**
   * Finishes an order that was stored although its response was lost: otherwise the customer would place it again. Waits
   * indefinitely while offline. Resolves to whether there was one.
   */
  async recoverUnconfirmed(images: CommentImages): Promise<boolean> {
    const order = await this.errors.guard('order-service:findUnconfirmedOrder', () =>
      this.findUnconfirmedOrder(),
    );
    if (order) await this.finish(order, images);
    return !!order;
  }

  /** Clears the cart before the upload, during which the app may be closed: items left in it would be ordered again. */
  async finish(order: CheckedOut & { id: string }, images: CommentImages): Promise<void> {
    void this.clearProductsInCartIfAny(order);
    void this.choices.end(order.products);
    await this.uploadCommentImages(order.id, images);
  }

  /**
   * The customer cannot add the images later, so an interrupted upload is continued once, as soon as the server answers again.
   * If that fails too, it is only logged: the order remains valid.
   */
  private async uploadCommentImages(id: string, images: CommentImages): Promise<void> {
    const remaining = Object.entries(images).flatMap(([productId, dataUrls]) =>
      dataUrls.map((dataUrl, index) => ({ productId, name: String(index), dataUrl })),
    );
    const upload = () => this.attachments.uploadCommentImages(id, remaining);
    if (await this.errors.succeeds('order-service:addCommentImgs', upload)) return;
    void this.errors.guard('order-service:addCommentImgs', async () => {
      await this.documents.read(`orders/${id}`, Infinity);
      await upload();
    });
  }

  /** Clears the ordered items so they cannot be ordered twice. */
  private clearProductsInCartIfAny({ products }: CheckedOut): Promise<void> {
    return this.errors.guard('order-service:clearProductsInCartIfAny', async () => {
      const checkout = await this.store.get('productsInCart');
      const isOrdered = ({ id }: CheckedOutLine) => products.some(line => line.id === id);
      const ids = cartIds(products);
      // A checkout with other items was opened later, in another tab, and stays.
      if (checkout?.every(isOrdered))
        await (ids.length ? this.store.remove('productsInCart') : this.store.set('productsInCart', []));
      if (ids.length) await this.cart.deleteOrdered(ids);
    });
  }

  /** Leaves an order of another user of this device until they sign in again. */
  private async findUnconfirmedOrder(): Promise<(CheckedOut & { id: string }) | undefined> {
    const [orders, uid = ''] = await Promise.all([this.store.get('unsettledOrders'), this.store.get('uid')]);
    const unsettled = orders?.[uid];
    if (!unsettled) return undefined;
    const order = await this.documents.read(`orders/${unsettled.id}`, Infinity);
    await this.forgetUnsettled(uid);
    if (!order) return undefined;
    this.unconfirmed = undefined;
    return unsettled;
  }

  private async forgetUnsettled(uid: string): Promise<void> {
    const { [uid]: _, ...others } = (await this.store.get('unsettledOrders')) ?? {};
    await this.store.set('unsettledOrders', others);
  }

  /** Another tab or device may have ordered the same cart since this checkout was opened. */
  private async isStillInCart({ products }: CheckedOut): Promise<boolean> {
    const ids = cartIds(products);
    if (!ids.length) return true;
    if (!(await this.store.get('productsInCart'))) return false;
    const stored = new Set((await this.cart.fetchCartProducts()).map(({ id }) => id));
    return ids.every(id => stored.has(id));
  }

  private async withUploadedDocuments(id: string, order: Order): Promise<Order> {
    const { uploadedDoc } = order;
    if (!uploadedDoc?.uploads.length) return order;
    const uploads = await this.attachments.uploadDocuments(id, uploadedDoc.uploads);
    return { ...order, uploadedDoc: { ...uploadedDoc, uploads } };
  }

  private async isStored(id: string): Promise<boolean> {
    const order = await this.errors.guard('order-service:isStored', () =>
      this.documents.read(`orders/${id}`),
    );
    return order !== undefined;
  }
}

const identify = ({ products }: CheckedOut): readonly CheckedOutLine[] =>
  products.map(({ productId, id, orderType }) => ({ productId, id, orderType }));

/** The ids of the lines in the cart. A "buy now" line was never there, and has none. */
const cartIds = (lines: readonly CheckedOutLine[]): string[] => lines.flatMap(({ id }) => (id ? [id] : []));

const isSameOrder = (a: Order, b: Order): boolean => serializeContent(a) === serializeContent(b);

/** Ignores `createdAt` and `msgId`, which differ on every attempt. */
const serializeContent = ({ createdAt: _, msgId: __, ...content }: Order) => JSON.stringify(content);
