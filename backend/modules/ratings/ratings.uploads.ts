import { ApiError } from '#domain/cloud/api-error';
import { MAX_RATING_PHOTOS, type Rating } from '#domain/rating/rating';
import { uploadRule, type ImageUrls, type UploadRule } from '#backend/services/storage/upload-rule';

type Review = Pick<Rating, 'photos'> & Partial<Pick<Rating, 'status'>>;

/** A photo added after the approval would be published without anyone having seen it. */
const acceptsPhoto = (review?: Review) =>
  review !== undefined && review.status !== 'approved' && (review.photos ?? []).length < MAX_RATING_PHOTOS;

/** Checks again, because other uploads may have finished since this one was allowed. */
function addPhoto(review: Review | undefined, { url, thumb }: ImageUrls): Rating['photos'] {
  if (!acceptsPhoto(review)) throw new ApiError('conflict', 'The rating takes no more photos');
  return [...(review?.photos ?? []), { url, thumb }];
}

export const ratingUploadRules: readonly UploadRule[] = [
  uploadRule('productRatings/{productId}/{uid}/images/{name}', {
    allow: async (caller, [productId, uid], store) =>
      uid === caller.uid && acceptsPhoto(await store.read(`products/${productId}/ratings/${uid}`)),
    onUploaded: async (image, [productId, uid], tx) => {
      const path = `products/${productId}/ratings/${uid}` as const;
      await tx.update(path, { photos: addPhoto(await tx.read(path), image) });
    },
  }),
  uploadRule('orders/{id}/rating/images/{name}', {
    allow: async (caller, [id], store) => {
      const order = await store.read(`orders/${id}`);
      return order?.userId === caller.uid && acceptsPhoto(order.rating);
    },
    onUploaded: async (image, [id], tx) => {
      const order = await tx.read(`orders/${id}`);
      await tx.update(`orders/${id}`, { 'rating.photos': addPhoto(order?.rating, image) });
    },
  }),
];
