import { isDeepStrictEqual } from 'node:util';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isBoolean, isDate, isObject, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Promo = Partial<PromoPopup & PromoVideo>;

const save = (caller: Caller, change: Created<Promo> | Updated<Promo>) => {
  const { before, after } = change;
  // Pictures come as uploads: a screen leaves one as it is, takes it out or empties it.
  const picture = (field: 'banner' | 'thumbnail') => () =>
    !after[field]?.url || isDeepStrictEqual(after[field], before?.[field]);
  return (
    isAdmin(caller) &&
    changesAreValid(change, {
      active: isBoolean,
      link: isObject,
      videoId: isText,
      lastUpdatedAt: isDate,
      banner: picture('banner'),
      thumbnail: picture('thumbnail'),
    })
  );
};

/** popups/launch and videos/promo */
export const promoRules = { view: publicView, create: save, update: save } satisfies Rules<Promo>;
