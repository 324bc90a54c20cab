import { MAX_FILTER_VALUES, type Filter } from '#domain/filter/filter';
import type { FeatureSwitch } from '#domain/settings/feature-switch';
import { isAdmin, hasPermission, type Caller } from '#backend/engine/access/caller';
import { changesAreValid, type AllFieldValidators } from '#backend/engine/access/field-rules';
import { isBoolean, listOf, isText } from '#backend/engine/access/validators';
import { publicView, type Rules } from '#backend/engine/access/rules';
import type { Created, Updated } from '#backend/engine/store/change';

/** features/{name}: `field` turns the feature on or off; the other fields are its settings. */
const featureFlagRules = (canEdit: (caller: Caller) => boolean, field: keyof FeatureSwitch) => {
  const save = (caller: Caller, change: Created<FeatureSwitch> | Updated<FeatureSwitch>) =>
    canEdit(caller) && changesAreValid(change, { [field]: isBoolean });
  return { view: publicView, create: save, update: save } satisfies Rules<FeatureSwitch>;
};

export const bannersSwitchRules = featureFlagRules(isAdmin, 'isActive');
export const bestSellersSwitchRules = featureFlagRules(isAdmin, 'isActive');
export const multiVendorRules = featureFlagRules(isAdmin, 'active');
export const multiRegionRules = featureFlagRules(isAdmin, 'active');
export const filtersRules = featureFlagRules(caller => hasPermission(caller, 'all-filters'), 'active');
/** features/filters/list/{id} */
export const filterListRules = {
  view: publicView,
  create: (caller, change) =>
    hasPermission(caller, 'all-filters') && changesAreValid(change, filterValidators),
  update: (caller, change) =>
    hasPermission(caller, 'all-filters') && changesAreValid(change, filterValidators),
  delete: caller => hasPermission(caller, 'all-filters'),
} satisfies Rules<Filter>;

const filterValidators: AllFieldValidators<Filter> = {
  name: isText,
  active: isBoolean,
  values: listOf(isText, MAX_FILTER_VALUES),
  categories: listOf(isText, 1000),
  brands: listOf(isText, 1000),
};

export const servicesSwitchRules = featureFlagRules(
  caller => hasPermission(caller, 'all-services'),
  'isActive',
);
