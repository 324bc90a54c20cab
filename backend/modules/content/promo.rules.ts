import { isDeepStrictEqual } from 'node:util';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isBoolean, isDate, isObject, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Promo = Partial<PromoPopup & PromoVideo>;

const canSave = (caller: Caller, change: Created<Promo> | Updated<Promo>) => {
  const { before, after } = change;
  // New images arrive only by upload. A screen can keep the image, remove it or clear its URL.
  const isKeptOrCleared = (field: 'banner' | 'thumbnail') => () =>
    !after[field]?.url || isDeepStrictEqual(after[field], before?.[field]);
  return (
    isAdmin(caller) &&
    changesAreValid(change, {
      active: isBoolean,
      link: isObject,
      videoId: isText,
      lastUpdatedAt: isDate,
      banner: isKeptOrCleared('banner'),
      thumbnail: isKeptOrCleared('thumbnail'),
    })
  );
};

/** popups/launch and videos/promo */
export const promoRules = { view: publicView, create: canSave, update: canSave } satisfies Rules<Promo>;
