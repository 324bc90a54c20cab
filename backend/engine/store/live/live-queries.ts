import { setImmediate as yieldToEventLoop } from 'node:timers/promises';
import { ApiError } from '#domain/cloud/api-error';
import { currentClient, runForClient, type Client } from '#backend/lib/current-client';
import { FairQueue } from '#backend/lib/fair-queue';
import { logger } from '#backend/lib/logger';
import type { Database } from '../../database/database.ts';
import { findRows } from '../rows.ts';
import { parseFields } from '../serialization.ts';
import type { CommittedWrite } from '../events.ts';
import { QueryIndex } from './query-index.ts';
import { LiveQuery, type EncodedUpdate, type AuthorizedQuery } from './live-query.ts';
import { mayMatch } from './may-match.ts';

/**
 * How much memory one account can occupy, such as the guests of one address together. Most clients watch the same few
 * queries, which count once.
 */
const MAX_BYTES_PER_ACCOUNT = 50 * 1024 * 1024;
/** In addition to the text of each query and document. */
const OVERHEAD_BYTES = 500;

export interface Watch {
  readonly liveQuery: LiveQuery;
  /** Resolves once the listener has received the initial snapshot. */
  readonly opened: Promise<void>;
  stop(): void;
}

/** Keeps live queries up to date: after a write, finds the affected queries and patches or re-runs them. */
export class LiveQueries {
  private readonly database: Database;
  private readonly maxBytesPerAccount: number;
  private readonly byKey = new Map<string, LiveQuery>();
  private readonly byCollection = new Map<string, QueryIndex>();
  /** The live queries whose result contains a document, by its path. */
  private readonly byDocumentPath = new Map<string, Set<LiveQuery>>();
  /** Limits concurrent refreshes, so that a burst of writes does not delay other requests. */
  private readonly refreshes = new FairQueue({ concurrency: 4, perAccount: 2 });
  private readonly bytesByAccount = new Map<string, number>();
  private writesProcessed: Promise<void> = Promise.resolve();

  constructor(database: Database, maxBytesPerAccount = MAX_BYTES_PER_ACCOUNT) {
    this.database = database;
    this.maxBytesPerAccount = maxBytesPerAccount;
  }

  watch(authorized: AuthorizedQuery, listener: (update: EncodedUpdate) => void): Watch {
    const liveQuery = this.byKey.get(queryKey(authorized)) ?? this.add(authorized);
    const client = currentClient();
    liveQuery.latestClient = client;
    let stopped = false;
    liveQuery.subscriberCount++;
    const open = async () => {
      await this.writesProcessed;
      if (liveQuery.isStale || liveQuery.refreshing) await (liveQuery.refreshing ?? this.refresh(liveQuery));
      if (stopped) return;
      if (client && !client.isStaff && client.account === liveQuery.owner) this.assertMemoryLimit(client);
      listener(liveQuery.snapshot());
      liveQuery.listeners.add(listener);
    };
    return {
      liveQuery,
      opened: open(),
      stop: () => {
        if (stopped) return;
        stopped = true;
        liveQuery.listeners.delete(listener);
        if (--liveQuery.subscriberCount === 0) this.remove(liveQuery);
      },
    };
  }

  /** Processes the writes in a later event loop turn, so that the writer gets its response first. */
  handleWrites(documents: readonly CommittedWrite[]): void {
    this.writesProcessed = yieldToEventLoop()
      .then(() => documents.forEach(document => this.handleWrite(document)))
      .catch(error => {
        logger.error('Updating the live queries failed:', error);
        this.refreshAll();
      });
  }

  /** Re-runs every live query, for when write notifications may have been lost. */
  refreshAll(): void {
    for (const liveQuery of this.byKey.values()) this.refreshLater(liveQuery);
  }

  close(): void {
    this.byKey.clear();
  }

  private handleWrite(document: CommittedWrite): void {
    const { collection, id, data } = document;
    const queries = this.byCollection.get(collection);
    if (!queries) return; // Saves parsing the document.
    const fields = data ? parseFields(data) : {};
    const patched = new Set<LiveQuery>();
    for (const liveQuery of this.byDocumentPath.get(`${collection}/${id}`) ?? [])
      this.isolate(liveQuery, () => {
        if (liveQuery.patch(document, fields)) patched.add(liveQuery);
        else this.refreshLater(liveQuery);
      });
    if (!data) return;
    for (const liveQuery of queries.findCandidates(id, fields))
      this.isolate(liveQuery, () => {
        if (!patched.has(liveQuery) && mayMatch(liveQuery.query, id, fields)) this.refreshLater(liveQuery);
      });
  }

  /** An error in one live query must not keep the write from the others. The query is re-run instead. */
  private isolate(liveQuery: LiveQuery, update: () => void): void {
    try {
      update();
    } catch (error) {
      logger.error(`Updating a live query on ${liveQuery.authorized.collection} failed:`, error);
      this.refreshLater(liveQuery);
    }
  }

  private refreshLater(liveQuery: LiveQuery): void {
    this.refresh(liveQuery).catch(error => {
      if (!this.isWatched(liveQuery)) return;
      logger.error(`Refreshing a live query on ${liveQuery.authorized.collection} failed, retrying:`, error);
      setTimeout(() => this.isWatched(liveQuery) && this.refreshLater(liveQuery), 1000).unref();
    });
  }

  private refresh(liveQuery: LiveQuery): Promise<void> {
    liveQuery.isStale = true;
    return (liveQuery.refreshing ??= this.runWhileStale(liveQuery));
  }

  private async runWhileStale(liveQuery: LiveQuery): Promise<void> {
    const { collection, query } = liveQuery.authorized;
    try {
      await Promise.resolve(); // Coalesces the writes of one transaction into one query.
      while (liveQuery.isStale) {
        liveQuery.isStale = false;
        const rows = await this.refreshes.run(
          collection,
          () =>
            runForClient(asBackground(liveQuery.latestClient), () =>
              findRows(this.database, collection, query),
            ),
          liveQuery.latestClient,
        );
        if (this.isWatched(liveQuery)) this.applyRows(liveQuery, rows);
      }
    } catch (error) {
      liveQuery.isStale = true;
      throw error;
    } finally {
      liveQuery.refreshing = undefined;
    }
  }

  private applyRows(liveQuery: LiveQuery, rows: Parameters<LiveQuery['replace']>[0]): void {
    const before = new Set(liveQuery.ids);
    liveQuery.replace(rows);
    for (const id of liveQuery.ids) if (!before.delete(id)) this.trackDocument(liveQuery, id);
    for (const id of before) this.untrackDocument(liveQuery, id);
    const documentBytes = rows.reduce((total, { data }) => total + data.length + OVERHEAD_BYTES, 0);
    this.countMemory(liveQuery, documentBytes + queryKey(liveQuery.authorized).length + OVERHEAD_BYTES);
  }

  private countMemory(liveQuery: LiveQuery, bytes: number): void {
    const { owner } = liveQuery;
    if (owner === undefined) return;
    const total = (this.bytesByAccount.get(owner) ?? 0) + bytes - liveQuery.bytes;
    liveQuery.bytes = bytes;
    if (total) this.bytesByAccount.set(owner, total);
    else this.bytesByAccount.delete(owner);
  }

  private assertMemoryLimit({ account }: Client): void {
    if ((this.bytesByAccount.get(account) ?? 0) > this.maxBytesPerAccount)
      throw new ApiError('too-many', 'Too much data in live queries');
  }

  private trackDocument(liveQuery: LiveQuery, id: string): void {
    const path = `${liveQuery.authorized.collection}/${id}`;
    this.byDocumentPath.set(path, (this.byDocumentPath.get(path) ?? new Set()).add(liveQuery));
  }

  private untrackDocument(liveQuery: LiveQuery, id: string): void {
    const path = `${liveQuery.authorized.collection}/${id}`;
    const queries = this.byDocumentPath.get(path);
    queries?.delete(liveQuery);
    if (!queries?.size) this.byDocumentPath.delete(path);
  }

  private isWatched(liveQuery: LiveQuery): boolean {
    return this.byKey.get(queryKey(liveQuery.authorized)) === liveQuery;
  }

  private add(authorized: AuthorizedQuery): LiveQuery {
    const liveQuery = new LiveQuery(authorized);
    const { collection } = authorized;
    this.byKey.set(queryKey(authorized), liveQuery);
    if (!this.byCollection.has(collection)) this.byCollection.set(collection, new QueryIndex());
    this.byCollection.get(collection)!.add(liveQuery);
    return liveQuery;
  }

  private remove(liveQuery: LiveQuery): void {
    const { collection } = liveQuery.authorized;
    this.byKey.delete(queryKey(liveQuery.authorized));
    const buckets = this.byCollection.get(collection)!;
    buckets.remove(liveQuery);
    if (buckets.isEmpty) this.byCollection.delete(collection);
    for (const id of liveQuery.ids) this.untrackDocument(liveQuery, id);
    this.countMemory(liveQuery, 0);
  }
}

/** A client's updates take turns of their own in the database, so that they do not delay its requests. */
const asBackground = (client: Client | undefined) =>
  client && { ...client, account: `updates of ${client.account}` };

/** Queries with the same key share one result. */
export const queryKey = ({ collection, query, view }: AuthorizedQuery) =>
  JSON.stringify([collection, query, view]);
