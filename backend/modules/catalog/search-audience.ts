import type { Caller } from '#backend/engine/access/caller';
import type { SearchAudience } from '#backend/services/search/search';
import { canManageProducts, productsRules } from './products.rules.ts';

export const searchAudience = (caller: Caller): SearchAudience => ({
  seesAll: canManageProducts(caller),
  vendorId: caller.role === 'vendor' ? caller.uid : undefined,
  project: product => productsRules.project(product, productsRules.view(caller)),
});
