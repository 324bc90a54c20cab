import type { Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, type FieldValidators } from '#backend/engine/access/field-rules';
import { isDate, isObject, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** What a phone leaves behind about its own use. The app reads none of it. */
function leftBy<T extends object>(forms: FieldValidators<T>) {
  const save = ({ uid }: Caller, change: Created<T> | Updated<T>) =>
    change.ids[0] === uid && changesAreValid(change, forms);
  return { create: save, update: save } satisfies Rules<T>;
}

/** userMetaData/{uid} */
export const userMetaDataRules = leftBy<{ appVersion: string; device: object }>({
  appVersion: isText,
  device: isObject,
});

/** users/{uid}/analytics/access/data/app */
export const lastAccessRules = leftBy<{ lastAccessAt: Date }>({ lastAccessAt: isDate });

/** users/{uid}/analytics/search/data/{id}: what somebody was looking for. */
export const searchLogRules = leftBy<{ value: string; searchedAt: Date; source: string }>({
  value: isText,
  searchedAt: isDate,
  source: isText,
});

/** users/{uid}/analytics/products/data/{productId} */
export const productViewRules = leftBy<{ lastAccessAt: Date; source: string }>({
  lastAccessAt: isDate,
  source: isText,
});
