import type { WithId } from '#domain/cloud/values';
import type { PaymentAttempt, PaymentPurpose } from '#domain/payment/payment-attempt';
import type { DocumentStore } from '#backend/engine/store/store';
import { newId, type Transaction } from '#backend/engine/store/transaction';
import type { Checkout, ApprovedPayment } from '#backend/integrations/payments/gateway';

export type StoredAttempt<Purpose = PaymentPurpose> = WithId<PaymentAttempt<Purpose>> & {
  checkout?: Checkout;
  /** The money that the gateway has taken. */
  payment?: ApprovedPayment;
};

/** Letters and digits only, which every gateway accepts. The prefix lets a webhook's body be searched for ids. */
export const ATTEMPT_ID_PATTERN = 'vpay[A-Za-z0-9]{20}';

export const newAttemptId = (): string => `vpay${newId()}`;

export const attemptPath = (id: string) => `paymentAttempts/${id}` as const;

export const readAttempt = async (id: string, reader: Pick<DocumentStore | Transaction, 'read'>) =>
  (await reader.read(attemptPath(id))) as StoredAttempt | undefined;

/** Whether money can still arrive. Some gateways complete a failed payment days later. */
export const awaitsMoney = ({ status }: Pick<PaymentAttempt, 'status'>): boolean =>
  status === 'started' || status === 'failed' || status === 'abandoned';
