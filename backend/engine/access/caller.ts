import type { ManagerPermission } from '#domain/user/manager-permissions';
import { roles, type Role } from '#domain/user/role';

/** The user behind a request. Built only from stored documents: the client's claims are never trusted. */
export interface Caller {
  /** Empty without a session. */
  uid: string;
  /** 'guest' also for an inactive manager or vendor, and for a shopper awaiting approval. */
  role: Role | 'guest';
  /** Empty unless the caller is a manager. */
  permissions: readonly ManagerPermission[];
  /** Set for a vendor who may see where their orders go. */
  showUserDetails?: true;
}

export const guest: Caller = { uid: '', role: 'guest', permissions: [] };

/** True with any session, even if the role is 'guest'. */
export const isSignedIn = ({ uid }: Caller) => uid !== '';

/** Only shoppers can place orders. */
export const isShopper = ({ role }: Caller) => role === 'user';

export const isStaff = ({ role }: Caller) => role !== 'guest' && role !== 'user';

export const isDeliveryAgent = ({ role }: Caller) => role === 'deliveryAgent';

export const isAdmin = ({ role }: Caller) => role === 'admin';

/** True for an administrator, or a manager with one of the permissions. */
export const hasPermission = ({ role, permissions }: Caller, ...anyOf: readonly ManagerPermission[]) =>
  role === 'admin' || (role === 'manager' && anyOf.some(permission => permissions.includes(permission)));

/** The documents that determine a caller's role and permissions. Any of them may be missing. */
export interface CallerRecords {
  user?: { role?: string; active?: boolean; accessByAdmin?: boolean };
  block?: object;
  manager?: { active?: boolean; permissions?: readonly ManagerPermission[] };
  vendor?: { active?: boolean; showUserDetails?: boolean };
  environment?: { appAccessOnApproval?: boolean };
}

/** Returns undefined for a blocked or deactivated user. */
export function resolveCaller(uid: string, records: CallerRecords): Caller | undefined {
  const { user, block, manager, vendor, environment } = records;
  if (block || user?.active === false) return undefined;
  const role = roles.find(role => role === user?.role) ?? 'user';
  const isActive = {
    user: !environment?.appAccessOnApproval || user?.accessByAdmin,
    admin: true,
    deliveryAgent: true,
    manager: manager?.active,
    vendor: vendor?.active,
  };
  return {
    uid,
    role: isActive[role] === true ? role : 'guest',
    permissions: role === 'manager' && manager?.active === true ? (manager.permissions ?? []) : [],
    ...(role === 'vendor' && vendor?.showUserDetails === true && { showUserDetails: true }),
  };
}
