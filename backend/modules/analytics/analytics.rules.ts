import { hasPermission } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** analytics/{name}: how many there are, for whoever works with one of these pages. */
export const countRules = (...pages: readonly string[]) =>
  ({
    view: caller => pages.some(page => hasPermission(caller, page)) || undefined,
  }) satisfies Rules<{ count: number }>;
