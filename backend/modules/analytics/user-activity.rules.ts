import type { Caller } from '#backend/engine/access/caller';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid, type FieldValidators } from '#backend/engine/access/field-rules';
import { isDate, isObject, isText } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';

/** Write-only rules for usage data that a client records about its own user. The app never reads it back. */
function activityRules<T extends object>(validators: FieldValidators<T>) {
  const canSave = ({ uid }: Caller, change: Created<T> | Updated<T>) =>
    change.ids[0] === uid && changesAreValid(change, validators);
  return { create: canSave, update: canSave } satisfies Rules<T>;
}

/** userMetaData/{uid} */
export const userMetaDataRules = activityRules<{ appVersion: string; device: object }>({
  appVersion: isText,
  device: isObject,
});

/** users/{uid}/analytics/access/data/app */
export const lastAccessRules = activityRules<{ lastAccessAt: Date }>({ lastAccessAt: isDate });

/** users/{uid}/analytics/search/data/{id}: the user's search history. */
export const searchLogRules = activityRules<{ value: string; searchedAt: Date; source: string }>({
  value: isText,
  searchedAt: isDate,
  source: isText,
});

/** users/{uid}/analytics/products/data/{productId} */
export const productViewRules = activityRules<{ lastAccessAt: Date; source: string }>({
  lastAccessAt: isDate,
  source: isText,
});
