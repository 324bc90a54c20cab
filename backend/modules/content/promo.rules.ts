import { isBannerId, type Banner } from '#domain/promo/banner';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import {
  changesAreValid,
  preserveFields,
  preserveOtherFields,
  type AllFieldValidators,
} from '#backend/engine/access/field-rules';
import { isBoolean, isDate, isObject, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { isLink } from './link-validator.ts';

/**
 * Rules for a document with one image, which administrators save as a whole. A save can clear the image, by sending
 * an empty URL. Any other save keeps the stored image, until an upload replaces it.
 */
function singleImageRules<T extends object>(
  imageField: keyof T,
  noImage: T[keyof T],
  validators: AllFieldValidators<T>,
) {
  const save = (caller: Caller, change: Created<T> | Updated<T>) => {
    if (!isAdmin(caller)) return false;
    if (isCleared(change.after[imageField])) change.after[imageField] = noImage;
    else preserveFields(change, [imageField]);
    preserveOtherFields(change, validators);
    return changesAreValid(change, validators);
  };
  return { view: publicView, create: save, update: save } satisfies Rules<T>;
}

const isCleared = (image: unknown) => image === '' || (isObject(image) && !(image as { url?: string }).url);

/** popups/launch */
export const promoPopupRules = singleImageRules<PromoPopup>(
  'banner',
  { url: '' },
  { active: isBoolean, banner: isObject, link: isLink, lastUpdatedAt: isDate },
);

/** videos/promo */
export const promoVideoRules = singleImageRules<PromoVideo>(
  'thumbnail',
  { url: '' },
  { active: isBoolean, thumbnail: isObject, videoId: isText, lastUpdatedAt: isDate },
);

const bannerRules = singleImageRules<Banner>('org', '', {
  active: isBoolean,
  org: isText,
  link: isLink,
  uploadedAt: isDate,
});

/** features/banners/images/{id} */
export const bannerSlotsRules = {
  ...bannerRules,
  create: (caller, change) => bannerRules.create(caller, change) && isBannerId(change.ids[0]),
  delete: isAdmin,
} satisfies Rules<Banner>;
