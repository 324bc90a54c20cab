import type { Role } from '#domain/user/role';
import { isAdmin, type Caller } from '../caller.ts';

/** Over somebody's role and access. A manager has none over administrators and managers, and nobody over themselves. */
export const hasSayOver = (caller: Caller, uid: string, role: Role = 'user') =>
  uid !== caller.uid && (isAdmin(caller) || !['admin', 'manager'].includes(role));
