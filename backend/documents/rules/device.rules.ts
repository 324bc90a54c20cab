import type { Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';
import { changesFit, type Forms } from './fields.ts';
import { moment, record, text } from './forms.ts';
import type { Rules } from './rules.ts';

/** What a phone leaves behind about its own use. The app reads none of it. */
function leftBy<T extends object>(forms: Forms<T>) {
  const save = ({ uid }: Caller, change: Created<T> | Updated<T>) =>
    change.ids[0] === uid && changesFit(change, forms);
  return { create: save, update: save } satisfies Rules<T>;
}

/** userMetaData/{uid} */
export const userMetaDataRules = leftBy<{ appVersion: string; device: object }>({
  appVersion: text,
  device: record,
});

/** users/{uid}/analytics/access/data/app */
export const lastAccessRules = leftBy<{ lastAccessAt: Date }>({ lastAccessAt: moment });

/** users/{uid}/analytics/search/data/{id}: what somebody was looking for. */
export const searchLogRules = leftBy<{ value: string; searchedAt: Date; source: string }>({
  value: text,
  searchedAt: moment,
  source: text,
});

/** users/{uid}/analytics/products/data/{productId} */
export const productViewRules = leftBy<{ lastAccessAt: Date; source: string }>({
  lastAccessAt: moment,
  source: text,
});
