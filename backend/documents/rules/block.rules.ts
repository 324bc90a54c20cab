/*
 * Lets holders of the page admin-allusers create, change and delete block requests, provided that
 * they have a say over the user named in the path. That user's role is read in the transaction of
 * the write, so it cannot change in between.
 */
import type { BlockRequest } from '#domain/user/block-request';
import type { User } from '#domain/user/user';
import { mayUse, type Caller } from '../caller.ts';
import type { Change, Created, Updated } from '../change.ts';
import type { Transaction } from '../transaction.ts';
import { changesFit } from './fields.ts';
import { flag } from './forms.ts';
import { hasSayOver } from './has-say-over.ts';
import type { Rules } from './rules.ts';

async function mayBlock(caller: Caller, { ids: [uid] }: Change<BlockRequest>, tx: Transaction) {
  const user = await tx.read<User>(`users/${uid}`);
  return mayUse(caller, 'admin-allusers') && hasSayOver(caller, uid, user?.role);
}

/**
 * The form is checked first, so that a change which does not fit costs no read.
 */
const save = (caller: Caller, change: Created<BlockRequest> | Updated<BlockRequest>, tx: Transaction) =>
  changesFit(change, { deleteData: flag }) && mayBlock(caller, change, tx);

/** block/{uid}: an order to the backend, which nobody reads back. */
export const blockRules = { create: save, update: save, delete: mayBlock } satisfies Rules<BlockRequest>;
