import type { BlockRequest } from '#domain/user/block-request';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Change, Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isBoolean } from '#backend/engine/access/validators';
import { canManageUser } from './can-manage-user.ts';
import type { Rules } from '#backend/engine/access/rules';

async function canBlock(caller: Caller, { ids: [uid] }: Change<BlockRequest>, tx: Transaction) {
  const user = await tx.read(`users/${uid}`);
  return hasPermission(caller, 'admin-allusers') && canManageUser(caller, uid, user?.role);
}

const canSave = (caller: Caller, change: Created<BlockRequest> | Updated<BlockRequest>, tx: Transaction) =>
  changesAreValid(change, { deleteData: isBoolean }) && canBlock(caller, change, tx);

/** block/{uid}: a write-only request to block a user, applied by the `applyBlock` trigger. */
export const blockRules = {
  create: canSave,
  update: canSave,
  delete: canBlock,
} satisfies Rules<BlockRequest>;
