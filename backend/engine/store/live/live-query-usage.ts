import { ApiError } from '#domain/cloud/api-error';
import type { Client } from '#backend/lib/current-client';

/**
 * How many different live queries an account can have, or the guests of one address together. The 200 apps that may
 * connect from there need at most a few hundred, because most of them show the same lists.
 */
const MAX_QUERIES = 1000;

/** How much memory the live queries of one account can occupy. */
const MAX_BYTES = 50 * 1024 * 1024;
/** The live queries of all accounts. The less is left of it, the less a single account can occupy. */
const MAX_TOTAL_BYTES = 400 * 1024 * 1024;

interface Usage {
  /** All queries that the account watches. */
  queries: number;
  /** Only what counts for this account: a result that several accounts share counts for one of them. */
  bytes: number;
}

/** Shares out the memory for live queries, and the time to keep them up to date. */
export class LiveQueryUsage {
  private readonly byAccount = new Map<string, Usage>();
  private readonly maxBytes: number;
  private totalBytes = 0;

  constructor(maxBytes = MAX_BYTES) {
    this.maxBytes = maxBytes;
  }

  queriesOf(account: string): number {
    return this.byAccount.get(account)?.queries ?? 0;
  }

  add(account: string, { queries = 0, bytes = 0 }: Partial<Usage>): void {
    const usage = this.byAccount.get(account) ?? { queries: 0, bytes: 0 };
    usage.queries += queries;
    usage.bytes += bytes;
    this.totalBytes += bytes;
    if (usage.queries || usage.bytes) this.byAccount.set(account, usage);
    else this.byAccount.delete(account);
  }

  /** Throws if the client's account has as many live queries as it may have. Staff are trusted with the server's time. */
  assertMayAddQuery(client: Client | undefined): void {
    if (client && !client.isStaff && this.queriesOf(client.account) >= MAX_QUERIES)
      throw new ApiError('too-many', 'Too many different live queries');
  }

  exceedsMemoryLimit({ account, isStaff }: Client): boolean {
    return !isStaff && this.bytesOf(account) > this.maxBytes;
  }

  assertMemoryLimit(client: Client): void {
    const share = (MAX_TOTAL_BYTES - this.totalBytes) / 4;
    if (this.exceedsMemoryLimit(client) || (!client.isStaff && this.bytesOf(client.account) > share))
      throw new ApiError('too-many', 'Too much data in live queries');
  }

  private bytesOf(account: string): number {
    return this.byAccount.get(account)?.bytes ?? 0;
  }
}
