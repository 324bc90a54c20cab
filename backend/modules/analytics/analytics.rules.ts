import type { ManagerPermission } from '#domain/user/manager-permissions';
import { hasPermission } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** analytics/{name}: a counter, readable by staff with one of the permissions. */
export const countRules = (...anyOf: readonly ManagerPermission[]) =>
  ({
    view: caller => hasPermission(caller, ...anyOf) || undefined,
  }) satisfies Rules<{ count: number }>;
