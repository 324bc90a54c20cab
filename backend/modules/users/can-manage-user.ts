import type { Role } from '#domain/user/role';
import { isAdmin, type Caller } from '#backend/engine/access/caller';

/** Over somebody's role and access. A manager has none over administrators and managers, and nobody over themselves. */
export const canManageUser = (caller: Caller, uid: string, role: Role = 'user') =>
  uid !== caller.uid && (isAdmin(caller) || !['admin', 'manager'].includes(role));
