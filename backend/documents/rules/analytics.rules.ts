import { mayUse } from '../caller.ts';
import type { Rules } from './rules.ts';

/** analytics/{name}: how many there are, for whoever works with one of these pages. */
export const countRules = (...pages: readonly string[]) =>
  ({
    view: caller => pages.some(page => mayUse(caller, page)) || undefined,
  }) satisfies Rules<{ count: number }>;
