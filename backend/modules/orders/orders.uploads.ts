import { fieldOp } from '#domain/cloud/values';
import { undispatchedStatuses } from '#domain/order/order-status';
import { isShopper } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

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
    // Images can be added only until the order is dispatched.
    allow: async (caller, [id], store) => {
      const order = await store.read(`orders/${id}`);
      return isShopper(caller) && order?.userId === caller.uid && undispatchedStatuses.includes(order.status);
    },
    onUploaded: async (image, [id, productId], tx) => {
      const { products } = (await tx.read(`orders/${id}`))!;
      await tx.update(`orders/${id}`, {
        products: products.map(line =>
          line.productId === productId ? { ...line, commentImgs: [...line.commentImgs, image] } : line,
        ),
      });
    },
  }),
];
