import { mayUse } from '../caller.ts';
import { opensProductEditor } from './products.rules.ts';
import type { Rules } from './rules.ts';

/** What the product editor offers. The back office writes it. */
export const variantsRules = {
  view: caller => opensProductEditor(caller) || undefined,
} satisfies Rules<object, true>;

/** variants/colors/options/{id}: all sellers share the library, so none of them clears it out. */
export const colorsRules = {
  ...variantsRules,
  delete: caller => mayUse(caller, 'admin-products'),
} satisfies Rules<object, true>;
