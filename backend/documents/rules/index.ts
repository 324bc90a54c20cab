import type { RulesTable } from '../access.ts';
import { deliveryRules } from './delivery.rules.ts';
import {
  filtersRules,
  multiRegionRules,
  multiVendorRules,
  servicesSwitchRules,
} from './feature-switches.rules.ts';
import { languagesRules } from './languages.rules.ts';
import { policiesRules } from './policies.rules.ts';
import { readByAll } from './rules.ts';
import { appRules, storeRules } from './store.rules.ts';

/** Who may see and change what, by the pattern of its path. What does not stand here belongs to the backend alone. */
export const rules: RulesTable = {
  'features/delivery': deliveryRules,
  'features/filters': filtersRules,
  'features/multiRegion': multiRegionRules,
  'features/multiVendor': multiVendorRules,
  'features/services': servicesSwitchRules,
  'languages/{id}': languagesRules,
  'settings/app': appRules,
  'settings/contactUs': readByAll,
  'settings/environment': readByAll,
  'settings/policies': policiesRules,
  'settings/states': readByAll,
  'settings/store': storeRules,
};
