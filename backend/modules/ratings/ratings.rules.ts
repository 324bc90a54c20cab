import type { Rating } from '#domain/rating/rating';
import { hasPermission } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** products/{id}/ratings/{uid}. Ratings are written through `ratings-submitRating`. */
export const ratingsRules = {
  view: (caller, [, uid]) =>
    uid === caller.uid || hasPermission(caller, 'admin-products') ? 'all' : 'approved',
  scope: view => (view === 'all' ? [] : [['status', '==', 'approved']]),
} satisfies Rules<Rating, 'all' | 'approved'>;
