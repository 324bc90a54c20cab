import type { Role } from '#domain/user/role';
import { isAdmin, type Caller } from '#backend/engine/access/caller';

/** Whether the caller can change a user's role and access: never their own, and only admins for admins and managers. */
export const canManageUser = (caller: Caller, uid: string, role: Role = 'user') =>
  uid !== caller.uid && (isAdmin(caller) || !['admin', 'manager'].includes(role));
