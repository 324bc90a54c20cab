import type { GatewayName } from '#domain/payment/gateways';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Outbox } from '../../sandbox/outbox.ts';
import { formatMinorUnits } from './format.ts';

export type SandboxPaymentState =
  'unpaid' | 'pending' | 'declined' | 'approved' | 'paid' | 'refunded' | 'closed';

/** sandboxPayments/{attempt id}: a payment as the fake gateway sees it. */
export interface SandboxPayment {
  id: string;
  gateway: GatewayName;
  /** In minor units. */
  amount: number;
  currency: string;
  state: SandboxPaymentState;
  /** When a pending payment becomes paid. */
  clearsAt?: Date;
  /** The idempotency key of the refund. */
  refundKey?: string;
}

const COLLECTION = 'sandboxPayments';
const reportedStates: readonly SandboxPaymentState[] = [
  'pending',
  'declined',
  'approved',
  'paid',
  'refunded',
];

/** Stores the fake gateways' payments in documents, so that they survive a restart as a real gateway's do. */
export class SandboxLedger {
  private readonly store: DocumentStore;
  private readonly outbox: Outbox;

  constructor(store: DocumentStore, outbox: Outbox) {
    this.store = store;
    this.outbox = outbox;
  }

  /** Does nothing if the payment exists. */
  create({ id, ...payment }: Omit<SandboxPayment, 'state'>): Promise<void> {
    const path = `${COLLECTION}/${id}` as const;
    return this.store.transaction(async tx => {
      if (!(await tx.read(path))) await tx.set(path, { ...payment, state: 'unpaid' });
    });
  }

  async read(id: string): Promise<SandboxPayment | undefined> {
    if (!/^[\w-]{1,64}$/.test(id)) return undefined;
    const payment = await this.store.read(`${COLLECTION}/${id}`);
    if (payment?.state !== 'pending' || !payment.clearsAt || payment.clearsAt > new Date()) return payment;
    await this.transition(id, ['pending'], { state: 'paid' });
    return this.read(id);
  }

  list(): Promise<SandboxPayment[]> {
    return this.store.list(COLLECTION);
  }

  /** Applies the changes if the payment is in one of the states in `from`. Returns whether it was. */
  async transition(
    id: string,
    from: readonly SandboxPaymentState[],
    changes: Partial<SandboxPayment>,
  ): Promise<boolean> {
    const path = `${COLLECTION}/${id}` as const;
    const changed = await this.store.transaction(async tx => {
      const payment = await tx.read(path);
      if (!payment || !from.includes(payment.state)) return undefined;
      await tx.merge(path, changes);
      return { ...payment, ...changes };
    });
    if (changed && reportedStates.includes(changed.state)) {
      const text = `${formatMinorUnits(changed)} ${changed.state}`;
      this.outbox.add({ kind: 'payment', to: changed.gateway, title: text, text: id });
    }
    return Boolean(changed);
  }

  /** Refunds a paid payment. Repeating the request with the same idempotency key succeeds again. */
  async refund(id: string, refundKey: string): Promise<'refunded' | 'already refunded' | 'not paid'> {
    await this.transition(id, ['paid'], { state: 'refunded', refundKey });
    const payment = await this.read(id);
    if (payment?.state !== 'refunded') return 'not paid';
    return payment.refundKey === refundKey ? 'refunded' : 'already refunded';
  }
}
