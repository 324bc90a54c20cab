import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { MAX_ADJUSTMENT_AMOUNT, MAX_ADJUSTMENT_MESSAGE_CHARACTERS } from '#domain/wallet/wallet-transaction';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { fillLabel, translateFor } from '#backend/services/translate';
import { idSchema, textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { creditWallet } from './credit.ts';
import { debitWallet } from './debit.ts';

const adjustmentSchema = z.object({
  uid: idSchema,
  amount: z.number().max(MAX_ADJUSTMENT_AMOUNT),
  /** Idempotency key: a call that repeats it changes nothing. */
  txnId: idSchema.optional(),
});

const canAdjustWallets = (caller: Caller) => hasPermission(caller, 'admin-allusers');

/** Credits a user's balance or cashback on the shop's behalf. */
export const addMoneyToSingleUserWallet = callable({
  name: 'wallet-addMoneyToSingleUserWallet',
  allow: canAdjustWallets,
  input: adjustmentSchema.extend({ type: z.enum(['wallet', 'cashback']), storeName: textSchema.optional() }),
  run: async ({ uid, amount, txnId, type, storeName }, { backend }) => {
    const shop = storeName || (await backend.environment()).storeName;
    const template = await translateFor(uid, 'WALLET_SERVICE', 'added_by_store', backend.store);
    const message = fillLabel(template, { store: shop });
    const to = type === 'wallet' ? 'balance' : 'cashback';
    return adjust(backend.store, tx => creditWallet(uid, { id: toEntryId(txnId), to, amount, message }, tx));
  },
});

/** Debits a user's balance, with a message that tells them why. */
export const chargeUser = callable({
  name: 'wallet-chargeUser',
  allow: canAdjustWallets,
  input: adjustmentSchema.extend({
    message: z.string().max(MAX_ADJUSTMENT_MESSAGE_CHARACTERS).trim().min(1),
  }),
  run: ({ uid, amount, txnId, message }, { backend }) =>
    adjust(backend.store, tx =>
      debitWallet(uid, { id: toEntryId(txnId), from: 'balance', amount, message }, tx),
    ),
});

/** The prefix keeps a client from taking the id of an entry that the server will write, such as a refund's. */
const toEntryId = (txnId: string | undefined) => txnId && `staff-${txnId}`;

/** `status` is false if the amount is not positive, the balance is too low or the user does not exist. */
async function adjust(store: DocumentStore, change: (tx: Transaction) => Promise<void>) {
  try {
    await store.transaction(change);
    return { status: true };
  } catch (error) {
    if (error instanceof ApiError && ['invalid', 'conflict', 'not-found'].includes(error.code))
      return { status: false };
    throw error;
  }
}
