import type { Write } from '#domain/cloud/protocol';
import type { Caller } from '#backend/engine/access/caller';
import { minutes, RateLimiter } from '#backend/lib/rate-limiter';

const MEGABYTE = 1024 * 1024;
const createDailyBudget = (megabytes: number) => new RateLimiter(megabytes * MEGABYTE, minutes(24 * 60));

/**
 * Keeps one user from filling the disk with documents of their own, such as cart items. Counted per process, because a
 * count in the database would double the cost of small writes.
 */
const customerBudget = createDailyBudget(50);
/** Staff fill the catalog. */
const staffBudget = createDailyBudget(1000);

/** A small document also takes space for its indexes, and time under the global write lock. */
const MIN_COUNTED_BYTES = 1024;

/** Counts the size of these writes, and returns false if the user has written too much today. */
export function countWrites({ uid, role }: Caller, writes: readonly Write[]): boolean {
  if (!uid) return true; // guests cannot write
  const budget = ['vendor', 'manager', 'admin'].includes(role) ? staffBudget : customerBudget;
  const sizes = writes.map(write => Math.max(JSON.stringify(write).length, MIN_COUNTED_BYTES));
  return budget.tryConsume(
    uid,
    sizes.reduce((total, size) => total + size, 0),
  );
}
