import { createHash } from 'node:crypto';
import { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { toAllocation } from '#backend/http/client-ip';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';

const COLLECTION = 'rateLimits';
const CLEANUP_BATCH_SIZE = 100;

export interface RateWindow {
  used: number;
  endsAt: Date;
}

/**
 * Fixed-window rate limiter whose counts are stored in the database, so a limit holds across processes and restarts.
 * A key's window starts with its first use. The instance has no state and can be a module constant.
 */
export class SharedRateLimiter {
  private readonly name: string;
  private readonly limit: number;
  private readonly windowMs: number;

  /** `name` must be unique among all limiters. */
  constructor(name: string, limit: number, windowMs: number) {
    this.name = name;
    this.limit = limit;
    this.windowMs = windowMs;
  }

  /**
   * Counts `weight` units (calls, bytes) for the key. Returns false and counts nothing if they exceed the limit.
   * With a transaction, the count is rolled back if the transaction fails. With the store, it is committed at once.
   */
  async tryConsume(source: Transaction | DocumentStore, key: string, weight = 1): Promise<boolean> {
    if (!Number.isFinite(weight) || weight < 0) throw new Error(`Invalid rate limit weight: ${weight}`);
    if (source instanceof DocumentStore)
      return (
        (await this.hasCapacity(source, key, weight)) &&
        source.transaction(tx => this.tryConsume(tx, key, weight))
      );

    const { used, endsAt } = await this.readWindow(source, key);
    if (used + weight > this.limit) return false;
    await source.set(this.pathOf(key), { used: used + weight, endsAt });
    return true;
  }

  /** Whether `tryConsume` would succeed now. With the store it takes no lock, so a flood does not delay other writes. */
  async hasCapacity(source: Transaction | DocumentStore, key: string, weight = 1): Promise<boolean> {
    return (await this.readWindow(source, key)).used + weight <= this.limit;
  }

  async countUsed(source: Transaction | DocumentStore, key: string): Promise<number> {
    return (await this.readWindow(source, key)).used;
  }

  /** The document that holds the key's count, for `tx.prefetch`. Hashed, because a key may be any client input. */
  pathOf(key: string) {
    return `${COLLECTION}/${this.name}:${createHash('sha256').update(key).digest('base64url')}` as const;
  }

  private async readWindow(source: Transaction | DocumentStore, key: string): Promise<RateWindow> {
    const stored = await source.read(this.pathOf(key));
    const now = Date.now();
    const endsAt = stored?.endsAt.getTime() ?? 0;
    // A window that ends later than a new one would was started while the clock was ahead.
    return stored && endsAt > now && endsAt <= now + this.windowMs
      ? stored
      : { used: 0, endsAt: new Date(now + this.windowMs) };
  }
}

export interface Quota {
  limiter: SharedRateLimiter;
  key: string;
  /**
   * Counts what this visitor uses, if the limit is shared out. One who has used some leaves four units for each of them to
   * others. So the fewer units are left, the fewer one visitor may use.
   */
  visitor?: { limiter: SharedRateLimiter; key: string };
  /** Further units that are left to visitors who have used none. */
  reserved?: number;
}

/**
 * Returns the quotas of a visitor: a user's own, or those of a guest's address and of its allocation, within which a guest can
 * keep changing the address.
 */
export const visitorQuotas = (
  perVisitor: SharedRateLimiter,
  perAllocation: SharedRateLimiter,
  { uid, address }: { uid: string | undefined; address: string },
): Quota[] =>
  uid
    ? [{ limiter: perVisitor, key: uid }]
    : [
        { limiter: perVisitor, key: address },
        { limiter: perAllocation, key: toAllocation(address) },
      ];

/** Counts a call for every quota, or for none if one of them is used up, so that a rejected call costs nobody's quota. */
export async function tryConsumeAll(store: DocumentStore, quotas: readonly Quota[]): Promise<boolean> {
  const haveCapacity = async (source: Transaction | DocumentStore) => {
    for (const { limiter, key, visitor, reserved = 0 } of quotas) {
      const used = visitor ? await visitor.limiter.countUsed(source, visitor.key) : 0;
      if (!(await limiter.hasCapacity(source, key, 1 + (used && 4 * used + reserved)))) return false;
    }
    return true;
  };
  return (
    (await haveCapacity(store)) &&
    store.transaction(async tx => {
      if (!(await haveCapacity(tx))) return false;
      for (const { limiter, key } of quotas) await limiter.tryConsume(tx, key);
      return true;
    })
  );
}

export async function deleteExpiredRateWindows(store: DocumentStore): Promise<void> {
  // Listed inside the transaction, because a key that is used again starts a new window in the same document.
  const deleteBatch = async (tx: Transaction) => {
    const expired = await tx.list(COLLECTION, {
      where: [['endsAt', '<', tx.now]],
      limit: CLEANUP_BATCH_SIZE,
    });
    for (const { id } of expired) await tx.delete(`${COLLECTION}/${id}`);
    return expired.length;
  };
  while ((await store.transaction(deleteBatch)) === CLEANUP_BATCH_SIZE);
}

/** Deletes expired windows every hour. Returns the function that stops it. */
export function scheduleRateLimitCleanup(store: DocumentStore): () => void {
  const timer = setInterval(() => {
    deleteExpiredRateWindows(store).catch(error =>
      logger.error('Deleting expired rate limits failed:', error),
    );
  }, minutes(60));
  return () => clearInterval(timer);
}
