import { inject, Service } from '@angular/core';
import type { ErrorCode, LiveUpdate } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import type { ApiError } from '#domain/cloud/api-error';
import { toWire, type WithId } from '#domain/cloud/values';
import { ErrorLog } from '../log/error-log.ts';
import { Connection } from './connection.ts';

/**
 * Errors after which a query is sent again, because pages can stay open for hours: a limit that other clients of the same
 * network have used up, a database that restarts, or an unexpected error on the server.
 */
const TEMPORARY_ERRORS: readonly ErrorCode[] = ['internal', 'too-many', 'unavailable'];
const RETRY_INTERVAL_MS = 20_000;

export interface LiveSubscription {
  stop(): void;
}

interface LiveListener {
  onUpdate(rows: WithId<unknown>[]): void;
  onError(error: ApiError): void;
}

/** One live query, shared by all of its listeners. */
interface SharedQuery {
  readonly collection: string;
  readonly query: Query;
  readonly listeners: Set<LiveListener>;
  subscription?: ServerSubscription;
}

/** The server-side subscription of a query and its results. Valid until a disconnect or a change of user. */
interface ServerSubscription {
  liveId?: number;
  docs: Map<string, WithId<unknown>>;
  rows?: WithId<unknown>[];
  hasFailed?: true;
}

@Service()
export class LiveQueries {
  private readonly connection = inject(Connection);
  private readonly errors = inject(ErrorLog);
  private readonly queries = new Map<string, SharedQuery>();

  constructor() {
    this.connection.listen({
      liveUpdate: update => this.applyUpdate(update),
      resubscribe: () => this.queries.forEach(shared => this.watch(shared)),
      closed: () => this.queries.forEach(shared => delete shared.subscription),
    });
  }

  /** Subscribes to a query. The first update arrives as soon as the server has a result, even an empty one. */
  open(collection: string, query: Query, listener: LiveListener): LiveSubscription {
    const { where, orderBy, limit, after, before } = query;
    const key = JSON.stringify(toWire([collection, where, orderBy, limit, after, before]));
    const known = this.queries.get(key);
    const shared = known ?? this.register(key, { collection, query, listeners: new Set() });
    shared.listeners.add(listener);
    // A page that tries again unsubscribes and subscribes in one go, so the query that failed is still known.
    if (known?.subscription?.hasFailed) this.watch(known);
    const rows = shared.subscription?.rows;
    if (rows) queueMicrotask(() => shared.listeners.has(listener) && this.notify(listener, rows));
    return { stop: () => this.removeListener(key, shared, listener) };
  }

  private register(key: string, shared: SharedQuery): SharedQuery {
    this.queries.set(key, shared);
    this.watch(shared);
    return shared;
  }

  private removeListener(key: string, shared: SharedQuery, listener: LiveListener): void {
    shared.listeners.delete(listener);
    // Deferred, because pages often unsubscribe and immediately subscribe to the same query again.
    setTimeout(() => {
      if (shared.listeners.size || this.queries.get(key) !== shared) return;
      this.queries.delete(key);
      this.unwatch(shared);
    });
  }

  private watch(shared: SharedQuery, isRetry = false): void {
    this.unwatch(shared);
    // All queries are resubscribed when the connection opens.
    if (!this.connection.isOpen) return;
    const subscription: ServerSubscription = { docs: new Map() };
    shared.subscription = subscription;
    const { collection, query } = shared;
    this.connection.enqueue(
      { do: 'watch', collection, query },
      Infinity,
      liveId => {
        subscription.liveId = liveId as number;
        if (shared.subscription !== subscription) this.cancel(subscription);
      },
      error => {
        if (shared.subscription !== subscription) return;
        subscription.hasFailed = true;
        const isTemporary = TEMPORARY_ERRORS.includes(error.code);
        if (isTemporary) this.retryLater(shared, subscription);
        // The listeners know already.
        if (isTemporary && isRetry) return;
        shared.listeners.forEach(listener => listener.onError(error));
      },
    );
  }

  private retryLater(shared: SharedQuery, subscription: ServerSubscription): void {
    setTimeout(() => {
      if (shared.subscription === subscription) this.watch(shared, true);
    }, RETRY_INTERVAL_MS);
  }

  private unwatch(shared: SharedQuery): void {
    if (shared.subscription) this.cancel(shared.subscription);
    delete shared.subscription;
  }

  private cancel({ liveId }: ServerSubscription): void {
    if (liveId !== undefined) this.connection.request({ do: 'unwatch', live: liveId }).catch(() => undefined);
  }

  private applyUpdate({ live, ids, docs, whole }: LiveUpdate): void {
    for (const { subscription, listeners } of this.queries.values()) {
      if (subscription?.liveId !== live) continue;
      const docsById = whole ? new Map<string, WithId<unknown>>() : subscription.docs;
      for (const [id, data] of Object.entries(docs)) docsById.set(id, { ...(data as object), id });
      const order = ids ?? subscription.rows?.map(row => row.id) ?? [];
      const rows = order.map(id => docsById.get(id)!);
      subscription.rows = rows;
      subscription.docs = new Map(rows.map(row => [row.id, row]));
      listeners.forEach(listener => this.notify(listener, rows));
    }
  }

  private notify(listener: LiveListener, rows: WithId<unknown>[]): void {
    try {
      listener.onUpdate(rows);
    } catch (error) {
      this.errors.log(error, 'live-queries:notify');
    }
  }
}
