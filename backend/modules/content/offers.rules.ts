import type { Offer } from '#domain/promo/offer';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { isDate, isRichText, isText } from '#backend/engine/access/validators';
import type { Created, Updated } from '#backend/engine/store/change';
import { mergeImages } from '../catalog/merge-images.ts';
import { isLink } from './link-validator.ts';

export const canEditOffers = (caller: Caller) => hasPermission(caller, 'offer-settings');

function validateSave(caller: Caller, change: Created<Offer> | Updated<Offer>): boolean {
  if (!canEditOffers(caller)) return false;
  const { after } = change;
  if (Array.isArray(after.images)) mergeImages(change);
  return (
    !!after.name &&
    !!after.sortedAt &&
    changesAreValid(change, {
      name: isText,
      description: isRichText,
      images: Array.isArray,
      link: value => isLink((value as Offer['link'])?.link) && Object.keys(value as object).length === 1,
      sortedAt: isDate,
    })
  );
}

/** offers/{id} */
export const offersRules = {
  view: publicView,
  create: validateSave,
  update: validateSave,
  delete: canEditOffers,
} satisfies Rules<Offer>;
