import { ApiError } from '#domain/cloud/api-error';
import type { Client } from '#backend/lib/current-client';
import { FairShare } from '#backend/lib/fair-share';

/**
 * How many different live queries an account can have, or the guests of one address together. The 200 apps that may
 * connect from there need at most a few hundred, because most of them show the same lists.
 */
const MAX_QUERIES = 1000;

/** How much memory the results of one account can occupy, and those of all accounts. */
const MAX_BYTES = 50 * 1024 * 1024;
const MAX_TOTAL_BYTES = 400 * 1024 * 1024;

/** Shares out the memory for live queries, and the time to keep them up to date. Staff are trusted with both. */
export class LiveQueryUsage {
  /** The number of queries that each account watches. */
  private readonly queryCounts = new Map<string, number>();
  private readonly memory: FairShare;

  constructor(maxBytes = MAX_BYTES) {
    this.memory = new FairShare({ total: MAX_TOTAL_BYTES, maxPerAccount: maxBytes });
  }

  countOf(account: string): number {
    return this.queryCounts.get(account) ?? 0;
  }

  addQueries(account: string, change: number): void {
    const count = this.countOf(account) + change;
    if (count) this.queryCounts.set(account, count);
    else this.queryCounts.delete(account);
  }

  /** A result that several accounts share counts for one of them. */
  addBytes(account: string, change: number): void {
    this.memory.add(account, change);
  }

  assertMayAddQuery(client: Client | undefined): void {
    if (client && !client.isStaff && this.countOf(client.account) >= MAX_QUERIES)
      throw new ApiError('too-many', 'Too many different live queries');
  }

  excessBytes({ account, isStaff }: Client): number {
    return isStaff ? 0 : this.memory.excessOf(account);
  }

  assertMemoryLimit({ account, isStaff }: Client): void {
    if (!isStaff && this.memory.exceedsShare(account))
      throw new ApiError('too-many', 'Too much data in live queries');
  }
}
