import { fieldOp } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { isAdmin, isShopper } from '#backend/engine/access/caller';
import { catalogUploadRules } from '#backend/modules/catalog/catalog.uploads';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';

/** Who may put pictures where, and what follows. What stands here nowhere is refused. */
export const uploadRules: readonly UploadRule[] = [
  uploadRule('profile/{uid}/images/{name}', {
    allow: (caller, [uid]) => caller.uid === uid,
    // Lists show the picture to the shop's people, so a person's own phone names no address.
    onUploaded: async ({ url }, [uid], tx) => {
      if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { dP: url });
    },
  }),
  // Documents come ahead of their order, which then names them.
  uploadRule('orders/{id}/uploadedDoc/{name}', {
    allow: async (caller, [id], store) => {
      const order = await store.read<Order>(`orders/${id}`);
      return isShopper(caller) && (!order || order.userId === caller.uid);
    },
    onUploaded: ({ url }, [id], tx) => tx.merge(`orderDocuments/${id}`, { urls: fieldOp.arrayUnion(url) }),
  }),
  uploadRule('ordersCommentImgs/{id}/images/{productId}/{name}', {
    // What was agreed stays as it is once the shop has sent it off.
    allow: async (caller, [id], store) => {
      const order = await store.read<Order>(`orders/${id}`);
      const isOpen = order?.status === 'Pending' || order?.status === 'Confirmed';
      return isShopper(caller) && isOpen && order.userId === caller.uid;
    },
    onUploaded: async (picture, [id, productId], tx) => {
      const { products } = (await tx.read<Order>(`orders/${id}`))!;
      await tx.update(`orders/${id}`, {
        products: products.map(line =>
          line.productId === productId ? { ...line, commentImgs: [...line.commentImgs, picture] } : line,
        ),
      });
    },
  }),
  uploadRule('popups/launch/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.merge('popups/launch', { banner: { url, mob } }),
  }),
  uploadRule('videos/promo/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.merge('videos/promo', { thumbnail: { url, mob } }),
  }),
  uploadRule('forms/{uid}/{name}', { allow: (caller, [uid]) => caller.uid === uid, takesAnyFile: true }),
  // Money goes where this picture points.
  uploadRule('paymentSettings/QRCode/image/{name}', { allow: isAdmin }),
  ...catalogUploadRules,
];
