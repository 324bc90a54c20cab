import { isDeepStrictEqual } from 'node:util';
import type { PromoPopup, PromoVideo } from '#domain/promo/promo-popup';
import { isAdmin, type Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit } from './fields.ts';
import { flag, moment, record, text } from './forms.ts';
import { everybody, type Rules } from './rules.ts';

type Promo = Partial<PromoPopup & PromoVideo>;

const save = (caller: Caller, change: Created<Promo> | Updated<Promo>) => {
  const { before, after } = change;
  // Pictures come as uploads: a screen leaves one as it is, takes it out or empties it.
  const picture = (field: 'banner' | 'thumbnail') => () =>
    !after[field]?.url || isDeepStrictEqual(after[field], before?.[field]);
  return (
    isAdmin(caller) &&
    changesFit(change, {
      active: flag,
      link: record,
      videoId: text,
      lastUpdatedAt: moment,
      banner: picture('banner'),
      thumbnail: picture('thumbnail'),
    })
  );
};

/** popups/launch and videos/promo */
export const promoRules = { view: everybody, create: save, update: save } satisfies Rules<Promo>;
