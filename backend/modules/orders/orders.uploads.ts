import { ApiError } from '#domain/cloud/api-error';
import { fieldOp } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { undispatchedStatuses } from '#domain/order/order-status';
import { sum } from '#domain/pricing/line-amounts';
import { isShopper } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';
import { toImageId } from '../catalog/merge-images.ts';

/** On all lines of an order. With too many, the order would become too large for staff to update. */
const MAX_COMMENT_IMAGES = 200;

/** Images can be added only until the order is dispatched. */
const acceptsCommentImage = ({ status, products }: Order) =>
  undispatchedStatuses.includes(status) &&
  sum(products.map(({ commentImgs = [] }) => commentImgs.length)) < MAX_COMMENT_IMAGES;

/** A client that did not receive the response uploads an image again, under the same name. */
const hasCommentImage = ({ products }: Order, productId: string, imageId: string) =>
  products.some(
    line => line.productId === productId && line.commentImgs.some(image => image.imageId === imageId),
  );

export const orderUploadRules: readonly UploadRule[] = [
  // Documents are uploaded before their order exists. The order then refers to them by URL.
  uploadRule('orders/{id}/uploadedDoc/{name}', {
    allow: async (caller, [id], store) => {
      const order = await store.read(`orders/${id}`);
      return isShopper(caller) && (!order || order.userId === caller.uid);
    },
    onUploaded: ({ url }, [id], tx) => tx.merge(`orderDocuments/${id}`, { urls: fieldOp.arrayUnion(url) }),
  }),
  uploadRule('orders/{id}/signature/{name}', {
    // A signature cannot be replaced.
    allow: async (caller, [id], store) => {
      const order = await store.read(`orders/${id}`);
      return isShopper(caller) && order?.userId === caller.uid && !order.userSignUrl;
    },
    onUploaded: async ({ url }, [id], tx) => {
      const { userSignUrl = url } = (await tx.read(`orders/${id}`))!;
      await tx.update(`orders/${id}`, { userSignUrl });
    },
  }),
  uploadRule('ordersCommentImgs/{id}/images/{productId}/{name}', {
    allow: async (caller, [id], store) => {
      const order = await store.read(`orders/${id}`);
      return isShopper(caller) && order?.userId === caller.uid && acceptsCommentImage(order);
    },
    onUploaded: async (urls, [id, productId, name], tx) => {
      const order = (await tx.read(`orders/${id}`))!;
      const image = { imageId: toImageId(name!), ...urls };
      if (hasCommentImage(order, productId!, image.imageId)) return;
      // Concurrent uploads all pass the check above.
      if (!acceptsCommentImage(order)) throw new ApiError('denied');
      await tx.update(`orders/${id}`, {
        products: order.products.map(line =>
          line.productId === productId ? { ...line, commentImgs: [...line.commentImgs, image] } : line,
        ),
      });
    },
  }),
];
