import { roles, type Role } from '#domain/user/role';

/** Who asks, by the stored records alone: what a phone says of its user counts for nothing. */
export interface Caller {
  /** Empty without a session. */
  uid: string;
  /** A manager or vendor who is not active, and a shopper who waits for approval, may do no more than a guest. */
  role: Role | 'guest';
  /** The pages that a manager was given. */
  permissions: readonly string[];
  /** False for a shopper whom the administrator has yet to let in. */
  approved: boolean;
}

export const guest: Caller = { uid: '', role: 'guest', permissions: [], approved: true };

/** Whatever they may do otherwise. */
export const isSignedIn = ({ uid }: Caller) => uid !== '';

/** Only they buy. */
export const isShopper = ({ role }: Caller) => role === 'user';

export const isAdmin = ({ role }: Caller) => role === 'admin';

/** An administrator, or a manager who was given the page. */
export const hasPermission = ({ role, permissions: grants }: Caller, page: string) =>
  role === 'admin' || (role === 'manager' && grants.includes(page));

/** The records that decide. Any of them may be missing. */
export interface CallerRecords {
  user?: { role?: string; active?: boolean; accessByAdmin?: boolean };
  block?: object;
  manager?: { active?: boolean; permissions?: readonly string[] };
  vendor?: { active?: boolean };
  environment?: { appAccessOnApproval?: boolean };
}

/** Undefined for somebody who is blocked. */
export function resolveCaller(uid: string, records: CallerRecords): Caller | undefined {
  const { user, block, manager, vendor, environment } = records;
  if (block || user?.active === false) return undefined;
  const role = roles.find(role => role === user?.role) ?? 'user';
  const approved = role !== 'user' || !environment?.appAccessOnApproval || user?.accessByAdmin === true;
  const isActive = {
    user: approved,
    admin: true,
    deliveryAgent: true,
    manager: manager?.active,
    vendor: vendor?.active,
  };
  return {
    uid,
    role: isActive[role] === true ? role : 'guest',
    permissions: role === 'manager' && manager?.active === true ? (manager.permissions ?? []) : [],
    approved,
  };
}
