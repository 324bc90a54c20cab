import { isAdmin, mayUse, type Caller } from '../caller.ts';
import { saves } from './fields.ts';
import { everybody, type Rules } from './rules.ts';

type Feature = Record<string, unknown>;

/** features/{name}: one field switches the feature on and off, the others are its settings. */
const switchedBy = (may: (caller: Caller) => boolean, field: 'active' | 'isActive') =>
  ({ view: everybody, ...saves<Feature>(may, [field]) }) satisfies Rules<Feature>;

export const multiVendorRules = switchedBy(isAdmin, 'active');
export const multiRegionRules = switchedBy(isAdmin, 'active');
export const filtersRules = switchedBy(caller => mayUse(caller, 'all-filters'), 'active');
export const servicesSwitchRules = switchedBy(caller => mayUse(caller, 'all-services'), 'isActive');
