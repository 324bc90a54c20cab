import { hasPermission } from '#backend/engine/access/caller';
import { canOpenProductEditor } from './products.rules.ts';
import type { Rules } from '#backend/engine/access/rules';

/** The variant types and templates offered by the product editor. Only the admin CLI writes them. */
export const variantsRules = {
  view: caller => canOpenProductEditor(caller) || undefined,
} satisfies Rules<object>;

/** variants/colors/options/{id}: the color library is shared by all vendors, so vendors cannot delete from it. */
export const colorsRules = {
  ...variantsRules,
  delete: caller => hasPermission(caller, 'admin-products'),
} satisfies Rules<object>;
