import type { Filter } from '#domain/filter/filter';
import { isAdmin, hasPermission, type Caller } from '#backend/engine/access/caller';
import {
  changesAreValid,
  settingsWriteRules,
  type FieldValidators,
} from '#backend/engine/access/field-rules';
import { isBoolean, listOf, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Feature = Record<string, unknown>;

/** features/{name}: one field switches the feature on and off, the others are its settings. */
const switchedBy = (may: (caller: Caller) => boolean, field: 'active' | 'isActive') =>
  ({ view: publicView, ...settingsWriteRules<Feature>(may, [field]) }) satisfies Rules<Feature>;

export const multiVendorRules = switchedBy(isAdmin, 'active');
export const multiRegionRules = switchedBy(isAdmin, 'active');
export const filtersRules = switchedBy(caller => hasPermission(caller, 'all-filters'), 'active');
/** features/filters/list/{id} */
export const filterListRules = {
  view: publicView,
  create: (caller, change) => hasPermission(caller, 'all-filters') && changesAreValid(change, filterForms),
  update: (caller, change) => hasPermission(caller, 'all-filters') && changesAreValid(change, filterForms),
  delete: caller => hasPermission(caller, 'all-filters'),
} satisfies Rules<Filter>;

const filterForms: FieldValidators<Filter> = {
  name: isText,
  active: isBoolean,
  values: listOf(isText, 500),
  categories: listOf(isText, 1000),
  brands: listOf(isText, 1000),
};

export const servicesSwitchRules = switchedBy(caller => hasPermission(caller, 'all-services'), 'isActive');
