import { createHash } from 'node:crypto';
import type { CartItem } from '#domain/cart/cart-item';
import { newestFirst } from '#domain/cloud/query';
import type { OrderQuote } from '#domain/order/order-quote';
import type { Address } from '#domain/user/address';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** What somebody was told that an order costs, quotes/{id}. Only the backend reads it. */
export interface StoredQuote {
  uid: string;
  at: Date;
  /** What it was asked for: an order bears no number of its quote, and is found by this. */
  subject: string;
  /** The chosen way of delivery; missing: the shop's ordinary one. */
  option?: string;
  /** By road, where the shop delivers by distance. */
  kilometres?: number;
  quote: Omit<OrderQuote, 'quoteId'>;
}

const day = 24 * 60 * 60_000;

/** The same for the same goods and the same place. */
export function quoteFingerprint(lines: readonly CartItem[], home: Address): string {
  const goods = lines.map(line => [
    line.orderType ?? '',
    line.productId ?? line.membershipSettings?.plan?.months,
    line.parentProductId ?? '',
    line.pack?.weight ?? '',
    line.quantity,
  ]);
  const { address, city, stateCode, pincode, lat, lng } = home;
  const place = [address, city, stateCode, pincode, lat, lng];
  return createHash('sha256')
    .update(JSON.stringify([goods, place]))
    .digest('base64url');
}

/** Answers its id. Quotes of yesterday go with the next one. */
export const saveQuote = (stored: Omit<StoredQuote, 'at'>, store: DocumentStore): Promise<string> =>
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

/** The last price that the person was told for this today. */
export async function findQuote(
  uid: string,
  subject: string,
  tx: Transaction,
): Promise<StoredQuote | undefined> {
  const [last] = await tx.list<StoredQuote>('quotes', {
    where: [
      ['uid', '==', uid],
      ['subject', '==', subject],
      ['at', '>', new Date(tx.now.getTime() - day)],
    ],
    ...newestFirst('at'),
    limit: 1,
  });
  return last;
}
