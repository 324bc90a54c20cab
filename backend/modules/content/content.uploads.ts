import { isBannerId } from '#domain/promo/banner';
import { MAX_OFFER_IMAGES } from '#domain/promo/offer';
import { isAdmin } from '#backend/engine/access/caller';
import { uploadRule, type UploadRule } from '#backend/services/storage/upload-rule';
import { addImage, toImageId } from '../catalog/merge-images.ts';
import { canEditOffers } from './offers.rules.ts';

/** An offer keeps its old images until their replacements are stored, and those that a colleague adds meanwhile. */
const MAX_STORED_OFFER_IMAGES = 4 * MAX_OFFER_IMAGES;

export const contentUploadRules: readonly UploadRule[] = [
  uploadRule('banners/images/{id}/{name}', {
    allow: (caller, [id]) => isAdmin(caller) && isBannerId(id),
    onUploaded: ({ url }, [id], tx) => tx.merge(`features/banners/images/${id!}`, { org: url }),
  }),
  uploadRule('offers/{id}/images/{name}', {
    allow: async (caller, [id], store) => {
      const offer = canEditOffers(caller) && (await store.read(`offers/${id!}`));
      return !!offer && (offer.images?.length ?? 0) < MAX_STORED_OFFER_IMAGES;
    },
    onUploaded: (image, [id, name], tx) =>
      addImage(`offers/${id!}`, { imageId: toImageId(name!), ...image }, tx),
  }),
  uploadRule('popups/launch/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.update('popups/launch', { banner: { url, mob } }),
  }),
  uploadRule('videos/promo/image/{name}', {
    allow: isAdmin,
    onUploaded: ({ url, mob }, _, tx) => tx.update('videos/promo', { thumbnail: { url, mob } }),
  }),
  uploadRule('forms/{uid}/{name}', { allow: (caller, [uid]) => caller.uid === uid, takesAnyFile: true }),
];
