import type { OrderQuote } from '#domain/order/order-quote';
import type { Store } from '../documents/store.ts';

/** What somebody was told that an order costs, quotes/{id}. Only the backend reads it. */
export interface StoredQuote {
  uid: string;
  at: Date;
  /** The chosen way of delivery; missing: the shop's ordinary one. */
  option?: string;
  /** By road, where the shop delivers by distance. */
  kilometres?: number;
  quote: Omit<OrderQuote, 'quoteId'>;
}

const day = 24 * 60 * 60_000;

/** Answers its id. Quotes of yesterday go with the next one. */
export const keepQuote = (stored: Omit<StoredQuote, 'at'>, store: Store): Promise<string> =>
  store.transaction(async tx => {
    const old = await tx.list('quotes', {
      where: [
        ['uid', '==', stored.uid],
        ['at', '<', new Date(tx.now.getTime() - day)],
      ],
    });
    for (const { id } of old) await tx.delete(`quotes/${id}`);
    return tx.add('quotes', { ...stored, at: tx.now });
  });
