import { hasPermission } from '#backend/engine/access/caller';
import { canOpenProductEditor } from './products.rules.ts';
import type { Rules } from '#backend/engine/access/rules';

/** What the product editor offers. The back office writes it. */
export const variantsRules = {
  view: caller => canOpenProductEditor(caller) || undefined,
} satisfies Rules<object, true>;

/** variants/colors/options/{id}: all sellers share the library, so none of them clears it out. */
export const colorsRules = {
  ...variantsRules,
  delete: caller => hasPermission(caller, 'admin-products'),
} satisfies Rules<object, true>;
