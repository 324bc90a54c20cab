import type { Created, Updated } from '../change.ts';
import { changesFit } from './fields.ts';
import { moment } from './forms.ts';
import type { Caller, Rules } from './rules.ts';
import type { Transaction } from '../transaction.ts';

interface StockRequest {
  createdAt: Date;
}

/** products/{id}/notifications/{uid}, and the same below an option: shoppers who wait for it. */
const save = async (caller: Caller, change: Created<StockRequest> | Updated<StockRequest>, tx: Transaction) =>
  caller.role === 'user' &&
  caller.uid === change.ids.at(-1) &&
  changesFit(change, { createdAt: moment }) &&
  (await tx.read(change.path.split('/').slice(0, -2).join('/'))) !== undefined;

export const stockRequestsRules = { create: save, update: save } satisfies Rules<StockRequest>;
