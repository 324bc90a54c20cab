import type { Transaction } from '#backend/engine/store/transaction';
import type { ApprovedPayment } from '#backend/integrations/payments/gateway';
import type { StoredAttempt } from './stored-attempt.ts';

export type Reader = Pick<Transaction, 'read' | 'list'>;

/** The part of a gateway payment that depends on what is paid for. Register a handler in `purposes.ts`. */
export interface PurposeHandler<Request, Purpose> {
  /** Returns an earlier attempt that pays for the same thing. If it turns out to be paid, no new one starts. */
  findPreviousAttempt?(request: Request, uid: string, reader: Reader): Promise<string | undefined>;

  /** Validates the request, and returns the amount in currency units and the terms to store. Throws to reject it. */
  prepare(
    request: Request,
    start: Pick<StoredAttempt, 'id' | 'userId' | 'gateway'> & { shownAmount: number },
    tx: Transaction,
  ): Promise<{ amount: number; purpose: Purpose }>;

  /** Whether `settle` would succeed now. If not, the money is refunded. Default: true. */
  isUsable?(attempt: StoredAttempt<Purpose>, reader: Reader): Promise<boolean>;

  /** Delivers what was paid for. Runs once, in the transaction that marks the attempt as paid. */
  settle(attempt: StoredAttempt<Purpose>, payment: ApprovedPayment, tx: Transaction): Promise<void>;

  /** Runs once, when a started attempt ends without usable money. */
  fail?(attempt: StoredAttempt<Purpose>, tx: Transaction): Promise<void>;
}
