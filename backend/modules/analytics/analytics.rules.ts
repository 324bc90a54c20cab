import { hasPermission } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** analytics/{name}: a counter, readable by staff with permission for one of the given pages. */
export const countRules = (...pages: readonly string[]) =>
  ({
    view: caller => pages.some(page => hasPermission(caller, page)) || undefined,
  }) satisfies Rules<{ count: number }>;
