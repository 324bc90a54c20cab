/*
 * Lets everybody read the feature switches and the list of filters, and ties writing to a role or
 * a page. The switches share one builder, which names the single field that may be saved; filters
 * have full forms instead.
 */
import type { Filter } from '#domain/filter/filter';
import { isAdmin, mayUse, type Caller } from '../caller.ts';
import { changesFit, saves, type Forms } from './fields.ts';
import { flag, listOf, text } from './forms.ts';
import { everybody, type Rules } from './rules.ts';

type Feature = Record<string, unknown>;

/** features/{name}: one field switches the feature on and off, the others are its settings. */
const switchedBy = (may: (caller: Caller) => boolean, field: 'active' | 'isActive') =>
  ({ view: everybody, ...saves<Feature>(may, [field]) }) satisfies Rules<Feature>;

export const multiVendorRules = switchedBy(isAdmin, 'active');
export const multiRegionRules = switchedBy(isAdmin, 'active');
export const filtersRules = switchedBy(caller => mayUse(caller, 'all-filters'), 'active');
/** features/filters/list/{id} */
export const filterListRules = {
  view: everybody,
  // `filterForms` is declared further down, which works because it is read only when a change is
  // judged. Used directly in this object, it would fail while the module loads.
  create: (caller, change) => mayUse(caller, 'all-filters') && changesFit(change, filterForms),
  update: (caller, change) => mayUse(caller, 'all-filters') && changesFit(change, filterForms),
  delete: caller => mayUse(caller, 'all-filters'),
} satisfies Rules<Filter>;

const filterForms: Forms<Filter> = {
  name: text,
  active: flag,
  values: listOf(text, 500),
  categories: listOf(text, 1000),
  brands: listOf(text, 1000),
};

/**
 * Here the field is `isActive`, while the switches above use `active`.
 */
export const servicesSwitchRules = switchedBy(caller => mayUse(caller, 'all-services'), 'isActive');
