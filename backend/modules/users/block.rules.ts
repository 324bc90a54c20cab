import type { BlockRequest } from '#domain/user/block-request';
import type { User } from '#domain/user/user';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Change, Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isBoolean } from '#backend/engine/access/validators';
import { canManageUser } from './can-manage-user.ts';
import type { Rules } from '#backend/engine/access/rules';

async function mayBlock(caller: Caller, { ids: [uid] }: Change<BlockRequest>, tx: Transaction) {
  const user = await tx.read<User>(`users/${uid}`);
  return hasPermission(caller, 'admin-allusers') && canManageUser(caller, uid, user?.role);
}

const save = (caller: Caller, change: Created<BlockRequest> | Updated<BlockRequest>, tx: Transaction) =>
  changesAreValid(change, { deleteData: isBoolean }) && mayBlock(caller, change, tx);

/** block/{uid}: an order to the backend, which nobody reads back. */
export const blockRules = { create: save, update: save, delete: mayBlock } satisfies Rules<BlockRequest>;
