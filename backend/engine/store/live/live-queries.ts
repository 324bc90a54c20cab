import { setTimeout as sleep } from 'node:timers/promises';
import { currentClient, runForClient, type Client } from '#backend/lib/current-client';
import { FairQueue } from '#backend/lib/fair-queue';
import { logger } from '#backend/lib/logger';
import { TimeSlice } from '#backend/lib/time-slice';
import type { Database } from '../../database/database.ts';
import { findRows } from '../rows.ts';
import type { StoredRow } from '../serialization.ts';
import type { CommittedWrite } from '../events.ts';
import { QueryIndex } from './query-index.ts';
import { LiveQuery, type EncodedUpdate, type AuthorizedQuery } from './live-query.ts';
import { LiveQueryUsage } from './live-query-usage.ts';
import { WrittenDocument } from './written-document.ts';

/** Beyond the text of each query and document. */
const OVERHEAD_BYTES = 500;

/** With more writes to compare, the query is loaded again instead. */
const MAX_PENDING_WRITES = 100;

const RETRY_INTERVAL_MS = 1000;

/** An account with at most this many live queries does not make those wait that it shares with others. */
const FEW_QUERIES = 50;

export interface Watch {
  readonly liveQuery: LiveQuery;
  /** Resolves once the listener has received the initial snapshot. */
  readonly opened: Promise<void>;
  stop(): void;
}

/**
 * Keeps live queries up to date. Each write is first assigned to the queries that it may affect, which is fast. These are
 * then patched or loaded again in their subscribers' turns, so that only an account with many queries waits for them.
 */
export class LiveQueries {
  private readonly database: Database;
  private readonly usage: LiveQueryUsage;
  private readonly byKey = new Map<string, LiveQuery>();
  private readonly byCollection = new Map<string, QueryIndex>();
  /** The live queries whose result contains a document, by its path. */
  private readonly byDocumentPath = new Map<string, Set<LiveQuery>>();
  /** The latest text of each of these documents, as one of the views sees it. Thousands of queries can share it. */
  private readonly latestTexts = new Map<string, { version: number; view: string; data: string }>();
  /** Writes that have not been assigned to queries yet, in the order of their commits. */
  private readonly newWrites = new Set<WrittenDocument>();
  private lastPosition = 0;
  /** Limits the results that an account can have in memory before they are counted. The database shares out its time. */
  private readonly loads = new FairQueue({ perAccount: 2 });
  private readonly loading = new Set<LiveQuery>();
  private readonly comparisons = new FairQueue({
    concurrency: 1,
    perAccount: 1,
    shortTaskMs: 1,
    restFactor: 9,
    clock: () => this.comparisonMs,
  });
  private comparisonMs = 0;
  /** Queries with pending writes, by the account in whose turn they are compared. */
  private readonly uncompared = new Map<string, Set<LiveQuery>>();

  constructor(database: Database, maxBytesPerAccount?: number) {
    this.database = database;
    this.usage = new LiveQueryUsage(maxBytesPerAccount);
  }

  /** Throws if the account has too many live queries. A query that others watch too costs nothing and is always admitted. */
  watch(authorized: AuthorizedQuery, listener: (update: EncodedUpdate) => void): Watch {
    const client = currentClient();
    const existing = this.byKey.get(queryKey(authorized));
    if (!existing) this.usage.assertMayAddQuery(client);
    const liveQuery = existing ?? this.add(authorized);
    this.addSubscriber(liveQuery, client);
    let stopped = false;
    const open = async () => {
      await this.bringUpToDate(liveQuery, client);
      if (stopped) return;
      if (client && client.account === ownerOf(liveQuery)) this.usage.assertMemoryLimit(client);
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
        this.removeSubscriber(liveQuery, client);
      },
    };
  }

  /** By how much the results of the client's account have grown too large since they were admitted. */
  excessBytes(client: Client): number {
    return this.usage.excessBytes(client);
  }

  /** Processes the writes in a later event loop turn, so that the writer gets its response first. */
  handleWrites(documents: readonly CommittedWrite[]): void {
    const isAssigning = this.newWrites.size > 0;
    for (const document of documents) this.newWrites.add(new WrittenDocument(document, ++this.lastPosition));
    if (isAssigning || !this.newWrites.size) return;
    this.assignWrites().catch(error => {
      logger.error('Updating the live queries failed:', error);
      this.newWrites.clear();
      this.refreshAll();
    });
  }

  /** Loads every live query again, for when write notifications may have been lost. */
  refreshAll(): void {
    for (const liveQuery of this.byKey.values()) this.reload(liveQuery);
  }

  close(): void {
    this.byKey.clear();
  }

  /** Finds the queries that the new writes may affect. */
  private async assignWrites(): Promise<void> {
    const slice = new TimeSlice();
    await slice.pause();
    for (const write of this.newWrites) {
      this.assignWrite(write);
      this.newWrites.delete(write);
      if (this.newWrites.size && slice.isOver) await slice.pause();
    }
  }

  private assignWrite(write: WrittenDocument): void {
    const { collection, id, data } = write;
    const queries = this.byCollection.get(collection);
    if (!queries) return; // Saves parsing the document.
    for (const liveQuery of this.byDocumentPath.get(`${collection}/${id}`) ?? [])
      this.addPendingWrite(liveQuery, write);
    // The result that they are about to receive may contain an older version of any document.
    for (const liveQuery of this.loading)
      if (liveQuery.authorized.collection === collection) this.addPendingWrite(liveQuery, write);
    if (!data) return;
    for (const liveQuery of queries.findCandidates(id, write.fields)) this.addPendingWrite(liveQuery, write);
  }

  private addPendingWrite(liveQuery: LiveQuery, write: WrittenDocument): void {
    if (write.position <= liveQuery.latestPosition) return;
    liveQuery.latestPosition = write.position;
    if (liveQuery.isStale) return; // The result will be loaded, and then includes this write.
    liveQuery.pendingWrites.push(write);
    if (liveQuery.pendingWrites.length > MAX_PENDING_WRITES) this.reload(liveQuery);
    else if (!liveQuery.loading) this.compareLater(liveQuery);
  }

  private compareLater(liveQuery: LiveQuery): void {
    const client = this.findClient(liveQuery);
    const account = accountOf(client);
    const waiting = this.uncompared.get(account);
    if (waiting) return void waiting.add(liveQuery);
    this.uncompared.set(account, new Set([liveQuery]));
    void this.compareAll(client);
  }

  private async compareAll(client: Client | undefined): Promise<void> {
    const account = accountOf(client);
    const waiting = this.uncompared.get(account)!;
    while (waiting.size) await this.comparisons.run(account, () => this.compareForOneSlice(waiting), client);
    this.uncompared.delete(account);
  }

  private async compareForOneSlice(waiting: Set<LiveQuery>): Promise<void> {
    const slice = new TimeSlice();
    await slice.pause();
    let othersMs = 0;
    for (const liveQuery of waiting) {
      waiting.delete(liveQuery);
      const earlierMs = liveQuery.deliveryMs;
      this.compare(liveQuery);
      // Thousands of visitors can watch the same products. Each account pays only for its own part of the delivery.
      const accounts = Math.max(1, liveQuery.subscribers.size);
      othersMs += (liveQuery.deliveryMs - earlierMs) * (1 - 1 / accounts);
      if (slice.isOver) break;
    }
    this.comparisonMs += slice.busyMs - othersMs;
  }

  /** Applies the pending writes of a query. An error must not keep them from others: the query is loaded again instead. */
  private compare(liveQuery: LiveQuery): void {
    if (liveQuery.loading || liveQuery.isStale) return;
    const writes = liveQuery.pendingWrites;
    liveQuery.pendingWrites = [];
    try {
      if (liveQuery.patch(writes)) return;
    } catch (error) {
      logger.error(`Updating a live query on ${liveQuery.authorized.collection} failed:`, error);
    }
    this.reload(liveQuery);
  }

  /** Applies what was committed before, without waiting for any other query. */
  private async bringUpToDate(liveQuery: LiveQuery, client: Client | undefined): Promise<void> {
    while (liveQuery.loading) await liveQuery.loading.catch(() => {});
    for (const write of this.newWrites)
      if (write.collection === liveQuery.authorized.collection) this.addPendingWrite(liveQuery, write);
    this.compare(liveQuery);
    if (liveQuery.isStale) await this.load(liveQuery, client);
  }

  private reload(liveQuery: LiveQuery): void {
    liveQuery.isStale = true;
    if (!liveQuery.isReloading) void this.loadUntilCurrent(liveQuery);
  }

  private async loadUntilCurrent(liveQuery: LiveQuery): Promise<void> {
    liveQuery.isReloading = true;
    while (liveQuery.isStale && this.isWatched(liveQuery))
      try {
        await this.load(liveQuery, asBackground(this.findClient(liveQuery)));
      } catch (error) {
        if (!this.isWatched(liveQuery)) break;
        logger.error(
          `Refreshing a live query on ${liveQuery.authorized.collection} failed, retrying:`,
          error,
        );
        await sleep(RETRY_INTERVAL_MS, undefined, { ref: false });
      }
    liveQuery.isReloading = false;
  }

  /** Loads a stale result in this client's turn, unless another client's turn comes first. */
  private load(liveQuery: LiveQuery, client: Client | undefined): Promise<void> {
    const loadOnce = async () => {
      if (!liveQuery.loading && liveQuery.isStale && this.isWatched(liveQuery))
        liveQuery.loading = this.loadRows(liveQuery, client).finally(() => {
          liveQuery.loading = undefined;
          if (liveQuery.pendingWrites.length) this.compareLater(liveQuery);
        });
      await liveQuery.loading;
    };
    return this.loads.run(liveQuery.authorized.collection, loadOnce, client);
  }

  private async loadRows(liveQuery: LiveQuery, client: Client | undefined): Promise<void> {
    const { collection, query } = liveQuery.authorized;
    // The result will include all writes so far. Those that follow are compared with it once it has arrived.
    liveQuery.isStale = false;
    liveQuery.pendingWrites = [];
    liveQuery.latestPosition = this.lastPosition;
    this.loading.add(liveQuery);
    try {
      const rows = await runForClient(client, () => findRows(this.database, collection, query));
      const documents = await liveQuery.projectRows(rows, row => this.findText(liveQuery.authorized, row));
      if (!this.isWatched(liveQuery)) return;
      this.trackDocuments(liveQuery, documents);
      this.countMemory(liveQuery, rows);
      liveQuery.replace(documents);
    } catch (error) {
      liveQuery.isStale = true;
      throw error;
    } finally {
      this.loading.delete(liveQuery);
    }
  }

  /** Returns the row as another query with the same view has projected it, if there is one. */
  private findText({ collection, view }: AuthorizedQuery, { id, version }: StoredRow): string | undefined {
    const latest = this.latestTexts.get(`${collection}/${id}`);
    return latest?.version === version && latest.view === view ? latest.data : undefined;
  }

  private countMemory(liveQuery: LiveQuery, rows: readonly StoredRow[]): void {
    const documentBytes = rows.reduce((total, { data }) => total + data.length + OVERHEAD_BYTES, 0);
    const bytes = documentBytes + queryKey(liveQuery.authorized).length + OVERHEAD_BYTES;
    this.usage.addBytes(ownerOf(liveQuery), bytes - liveQuery.bytes);
    liveQuery.bytes = bytes;
  }

  private trackDocuments(
    liveQuery: LiveQuery,
    documents: ReadonlyMap<string, { version: number; data: string }>,
  ): void {
    const { collection, view } = liveQuery.authorized;
    const before = new Set(liveQuery.ids);
    for (const [id, { version, data }] of documents) {
      if (!before.delete(id)) this.trackDocument(liveQuery, id);
      this.latestTexts.set(`${collection}/${id}`, { version, view, data });
    }
    for (const id of before) this.untrackDocument(liveQuery, id);
  }

  private trackDocument(liveQuery: LiveQuery, id: string): void {
    const path = `${liveQuery.authorized.collection}/${id}`;
    this.byDocumentPath.set(path, (this.byDocumentPath.get(path) ?? new Set()).add(liveQuery));
  }

  private untrackDocument(liveQuery: LiveQuery, id: string): void {
    const path = `${liveQuery.authorized.collection}/${id}`;
    const queries = this.byDocumentPath.get(path);
    queries?.delete(liveQuery);
    if (queries?.size) return;
    this.byDocumentPath.delete(path);
    this.latestTexts.delete(path);
  }

  private isWatched(liveQuery: LiveQuery): boolean {
    return this.byKey.get(queryKey(liveQuery.authorized)) === liveQuery;
  }

  /** Chooses in whose turn a shared query is updated: that of the subscriber with the fewest live queries. */
  private findClient(liveQuery: LiveQuery): Client | undefined {
    let fewest = Infinity;
    let found: Client | undefined;
    for (const [account, { client }] of liveQuery.subscribers) {
      const count = client ? this.usage.countOf(account) : 0;
      if (count >= fewest) continue;
      fewest = count;
      found = client;
      if (count <= FEW_QUERIES) break;
    }
    return found;
  }

  private addSubscriber(liveQuery: LiveQuery, client: Client | undefined): void {
    const account = accountOf(client);
    const subscriber = liveQuery.subscribers.get(account);
    liveQuery.subscribers.set(account, { client, watchCount: (subscriber?.watchCount ?? 0) + 1 });
    if (!subscriber) this.usage.addQueries(account, 1);
  }

  private removeSubscriber(liveQuery: LiveQuery, client: Client | undefined): void {
    const account = accountOf(client);
    const subscriber = liveQuery.subscribers.get(account)!;
    if (--subscriber.watchCount) return;
    const { bytes } = liveQuery;
    this.usage.addBytes(ownerOf(liveQuery), -bytes);
    this.usage.addQueries(account, -1);
    liveQuery.subscribers.delete(account);
    if (liveQuery.subscribers.size) this.usage.addBytes(ownerOf(liveQuery), bytes);
    else this.remove(liveQuery);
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
  }
}

const accountOf = (client: Client | undefined): string => client?.account ?? '';

/** The account that the memory counts for: the one that has watched the query for the longest time. */
const ownerOf = ({ subscribers }: LiveQuery): string => subscribers.keys().next().value ?? '';

/** A client's updates take turns of their own, so that they do not delay its requests. */
const asBackground = (client: Client | undefined): Client | undefined =>
  client && { account: `updates of ${client.account}`, isStaff: client.isStaff, isBackground: true };

/** Queries with the same key share one result. */
export const queryKey = ({ collection, query, view }: AuthorizedQuery) =>
  JSON.stringify([collection, query, view]);
