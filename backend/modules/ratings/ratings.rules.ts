import { MAX_REVIEW_LENGTH, type Rating } from '#domain/rating/rating';
import { hasPermission } from '#backend/engine/access/caller';
import type { RecordShape } from '#backend/engine/access/record-shape';
import {
  isAmount,
  isDate,
  isText,
  isTextUpTo,
  listOf,
  objectWith,
  oneOf,
  optional,
} from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** products/{id}/ratings/{uid} */
export const ratingShape: RecordShape<Rating> = {
  fields: {
    rating: value => isAmount(value) && Number(value) <= 5,
    review: isTextUpTo(MAX_REVIEW_LENGTH),
    userName: isText,
    status: oneOf('pending', 'approved'),
    createdAt: isDate,
    photos: listOf(objectWith({ url: isText, thumb: optional(isText) })),
  },
  mandatory: ['rating', 'status', 'createdAt'],
};

/** products/{id}/ratings/{uid}. Ratings are written through `ratings-submitRating`. */
export const ratingsRules = {
  view: (caller, [, uid]) =>
    uid === caller.uid || hasPermission(caller, 'admin-products') ? 'all' : 'approved',
  scope: view => (view === 'all' ? [] : [['status', '==', 'approved']]),
} satisfies Rules<Rating, 'all' | 'approved'>;
