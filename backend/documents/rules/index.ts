import type { RulesTable } from '../access.ts';
import { addressesRules } from './addresses.rules.ts';
import { blockRules } from './block.rules.ts';
import { chatsRules } from './chats.rules.ts';
import { configRules } from './config.rules.ts';
import { deliveryRules } from './delivery.rules.ts';
import { lastAccessRules, userMetaDataRules } from './device.rules.ts';
import {
  filtersRules,
  multiRegionRules,
  multiVendorRules,
  servicesSwitchRules,
} from './feature-switches.rules.ts';
import { languagesRules } from './languages.rules.ts';
import { ownRecord } from './own-record.rules.ts';
import { policiesRules } from './policies.rules.ts';
import { readByAll } from './rules.ts';
import { appRules, storeRules } from './store.rules.ts';
import { usersRules } from './users.rules.ts';

/** Who may see and change what, by the pattern of its path. What does not stand here belongs to the backend alone. */
export const rules: RulesTable = {
  'block/{uid}': blockRules,
  'chats/{uid}': chatsRules,
  'config/{name}': configRules,
  'features/delivery': deliveryRules,
  'features/filters': filtersRules,
  'features/managers/managersList/{uid}': ownRecord,
  'features/multiRegion': multiRegionRules,
  'features/multiVendor': multiVendorRules,
  'features/multiVendor/vendors/{uid}': ownRecord,
  'features/pickDrop': readByAll,
  'features/services': servicesSwitchRules,
  'languages/{id}': languagesRules,
  'settings/app': appRules,
  'settings/contactUs': readByAll,
  'settings/environment': readByAll,
  'settings/policies': policiesRules,
  'settings/states': readByAll,
  'settings/store': storeRules,
  'userMetaData/{uid}': userMetaDataRules,
  'users/{uid}': usersRules,
  'users/{uid}/addresses/{id}': addressesRules,
  'users/{uid}/analytics/access/data/app': lastAccessRules,
};
