import { change } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { isAdmin, isShopper } from '../documents/caller.ts';
import { cataloguePlaces } from './catalogue-places.ts';
import { uploadTo, type UploadPlace } from './upload-place.ts';

/** Who may put pictures where, and what follows. What stands here nowhere is refused. */
export const uploadPlaces: readonly UploadPlace[] = [
  uploadTo('profile/{uid}/images/{name}', {
    may: (caller, [uid]) => caller.uid === uid,
    // Lists show the picture to the shop's people, so a person's own phone names no address.
    follow: async ({ url }, [uid], tx) => {
      if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { dP: url });
    },
  }),
  // Documents come ahead of their order, which then names them.
  uploadTo('orders/{id}/uploadedDoc/{name}', {
    may: async (caller, [id], store) => {
      const order = await store.read<Order>(`orders/${id}`);
      return isShopper(caller) && (!order || order.userId === caller.uid);
    },
    follow: ({ url }, [id], tx) => tx.merge(`orderDocuments/${id}`, { urls: change.adding(url) }),
  }),
  uploadTo('ordersCommentImgs/{id}/images/{productId}/{name}', {
    // What was agreed stays as it is once the shop has sent it off.
    may: async (caller, [id], store) => {
      const order = await store.read<Order>(`orders/${id}`);
      const isOpen = order?.status === 'Pending' || order?.status === 'Confirmed';
      return isShopper(caller) && isOpen && order.userId === caller.uid;
    },
    follow: async (picture, [id, productId], tx) => {
      const { products } = (await tx.read<Order>(`orders/${id}`))!;
      await tx.update(`orders/${id}`, {
        products: products.map(line =>
          line.productId === productId ? { ...line, commentImgs: [...line.commentImgs, picture] } : line,
        ),
      });
    },
  }),
  uploadTo('popups/launch/image/{name}', {
    may: isAdmin,
    follow: ({ url, mob }, _, tx) => tx.merge('popups/launch', { banner: { url, mob } }),
  }),
  uploadTo('videos/promo/image/{name}', {
    may: isAdmin,
    follow: ({ url, mob }, _, tx) => tx.merge('videos/promo', { thumbnail: { url, mob } }),
  }),
  uploadTo('forms/{uid}/{name}', { may: (caller, [uid]) => caller.uid === uid, takesAnyFile: true }),
  // Money goes where this picture points.
  uploadTo('paymentSettings/QRCode/image/{name}', { may: isAdmin }),
  ...cataloguePlaces,
];
