import { createHash } from 'node:crypto';
import type { CartItem } from '#domain/cart/cart-item';
import { ApiError } from '#domain/cloud/api-error';
import { toCanonicalJson } from '#domain/cloud/canonical-json';
import type { Order } from '#domain/order/order';
import type { QuotedAmounts } from '#domain/order/order-quote';
import type { DeliveryDistance } from '#domain/pricing/delivery-charge';
import type { Address } from '#domain/user/address';
import type { BackendContext } from '#backend/context';
import { deleteInBatches } from '#backend/engine/store/delete-in-batches';
import { defineJob } from '#backend/engine/store/job';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';

/** quotes/{id}: the latest price quote for a cart, an address and a delivery option. Only the server reads it. */
export interface StoredQuote {
  uid: string;
  at: Date;
  /** The id of the custom delivery option; empty for standard delivery. */
  option: string;
  kilometres?: DeliveryDistance;
  quote: QuotedAmounts;
}

const QUOTE_TTL_MS = 24 * 60 * 60_000;

/** Bounds what one user's quotes occupy. A quote for ten items has about 10 kB. */
const dailyQuoteBytes = new SharedRateLimiter('quoteBytes', 10_000_000, QUOTE_TTL_MS);

/**
 * An order does not carry its quote's id, so the id is a hash of what the order contains as well. This includes the plans of
 * subscriptions: a coupon is applied to the lines of the quote that has the id, and the app then orders these lines.
 */
function quotePath(
  uid: string,
  lines: readonly CartItem[],
  deliveryAddress: Partial<Address>,
  option: string,
): `quotes/${string}` {
  const items = lines.map(line => [
    line.orderType ?? '',
    line.productId ?? line.membershipSettings?.plan?.months,
    line.parentProductId ?? '',
    line.pack?.weight ?? '',
    line.quantity,
    line.subData ?? null,
  ]);
  const { address, city, state, stateCode, pincode, lat, lng } = deliveryAddress;
  const destination = [address, city, state, stateCode, pincode, lat, lng];
  return `quotes/${createHash('sha256')
    .update(toCanonicalJson([uid, items, destination, option]))
    .digest('base64url')}`;
}

/** Saves the quote for an address until it expires, and returns its id. */
export const saveQuote = (
  stored: Omit<StoredQuote, 'at'>,
  address: Partial<Address>,
  store: DocumentStore,
): Promise<string> =>
  store.transaction(async tx => {
    const path = quotePath(stored.uid, stored.quote.products, address, stored.option);
    await tx.prefetch([path, dailyQuoteBytes.pathOf(stored.uid)]);
    if (!(await dailyQuoteBytes.tryConsume(tx, stored.uid, JSON.stringify(stored).length)))
      throw new ApiError('too-many', 'Too many quotes. Try again later.');
    await tx.enqueue('deleteExpiredQuotes', null, new Date(tx.now.getTime() + QUOTE_TTL_MS));
    await tx.set(path, { ...stored, at: tx.now });
    return path.slice('quotes/'.length);
  });

/** Deletes the expired quotes of all customers, most of whom never come back for theirs. */
export const deleteExpiredQuotes = defineJob('deleteExpiredQuotes', (_, { store }: BackendContext) =>
  deleteInBatches('quotes', { where: [['at', '<=', new Date(Date.now() - QUOTE_TTL_MS)]] }, store),
);

/**
 * Returns the user's unexpired quote for the order. Another device can have requested a quote for the same cart with another
 * delivery option since.
 */
export async function findQuote(
  uid: string,
  lines: readonly CartItem[],
  { address, deliveryOption = '' }: Pick<Order, 'address' | 'deliveryOption'>,
  tx: Transaction,
): Promise<StoredQuote | undefined> {
  const saved = await tx.read(quotePath(uid, lines, address, deliveryOption));
  return saved && tx.now.getTime() - saved.at.getTime() < QUOTE_TTL_MS ? saved : undefined;
}
