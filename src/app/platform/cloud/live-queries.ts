import { inject, Service } from '@angular/core';
import type { LiveUpdate } from '#domain/cloud/protocol';
import type { Query } from '#domain/cloud/query';
import type { ApiError } from '#domain/cloud/api-error';
import { toWire, type WithId } from '#domain/cloud/values';
import { ErrorLog } from '../log/error-log.ts';
import { Connection } from './connection.ts';

export interface LiveSubscription {
  stop(): void;
}

export interface LiveListener {
  news(rows: WithId<unknown>[]): void;
  refused(why: ApiError): void;
}

/** A query that screens listen to, however many they are. */
interface Watched {
  readonly collection: string;
  readonly query: Query;
  readonly listeners: Set<LiveListener>;
  feed?: Feed;
}

/** What the backend tells of a query, until the connection is lost or another person begins. */
interface Feed {
  number?: number;
  docs: Map<string, WithId<unknown>>;
  rows?: WithId<unknown>[];
}

@Service()
export class LiveQueries {
  private readonly connection = inject(Connection);
  private readonly errors = inject(ErrorLog);
  private readonly watched = new Map<string, Watched>();

  constructor() {
    this.connection.listen({
      news: news => this.follow(news),
      startAnew: () => this.watched.forEach(watched => this.watch(watched)),
      closed: () => this.watched.forEach(watched => delete watched.feed),
    });
  }

  /** The first news come as soon as the backend knows, also when nothing is found. */
  open(collection: string, query: Query, listener: LiveListener): LiveSubscription {
    const { where, orderBy, limit, after, before } = query;
    const key = JSON.stringify(toWire([collection, where, orderBy, limit, after, before]));
    const watched = this.watched.get(key) ?? this.begin(key, { collection, query, listeners: new Set() });
    watched.listeners.add(listener);
    const rows = watched.feed?.rows;
    if (rows) queueMicrotask(() => watched.listeners.has(listener) && this.tell(listener, rows));
    return { stop: () => this.leave(key, watched, listener) };
  }

  private begin(key: string, watched: Watched): Watched {
    this.watched.set(key, watched);
    this.watch(watched);
    return watched;
  }

  private leave(key: string, watched: Watched, listener: LiveListener): void {
    watched.listeners.delete(listener);
    // Not at once: a screen often lets go of a query only to ask for it again.
    setTimeout(() => {
      if (watched.listeners.size || this.watched.get(key) !== watched) return;
      this.watched.delete(key);
      this.unwatch(watched);
    });
  }

  private watch(watched: Watched): void {
    this.unwatch(watched);
    // Every new connection begins by asking for all of them.
    if (!this.connection.isOpen) return;
    const feed: Feed = { docs: new Map() };
    watched.feed = feed;
    const { collection, query } = watched;
    this.connection.exchange(
      { do: 'watch', collection, query },
      Infinity,
      number => {
        feed.number = number as number;
        if (watched.feed !== feed) this.end(feed);
      },
      why => {
        if (watched.feed !== feed) return;
        watched.listeners.forEach(listener => listener.refused(why));
      },
    );
  }

  private unwatch(watched: Watched): void {
    if (watched.feed) this.end(watched.feed);
    delete watched.feed;
  }

  private end({ number }: Feed): void {
    if (number !== undefined) this.connection.ask({ do: 'unwatch', live: number }).catch(() => undefined);
  }

  private follow({ live, ids, docs, whole }: LiveUpdate): void {
    for (const { feed, listeners } of this.watched.values()) {
      if (feed?.number !== live) continue;
      const known = whole ? new Map<string, WithId<unknown>>() : feed.docs;
      for (const [id, data] of Object.entries(docs)) known.set(id, { ...(data as object), id });
      const order = ids ?? feed.rows?.map(row => row.id) ?? [];
      const rows = order.map(id => known.get(id)!);
      feed.rows = rows;
      feed.docs = new Map(rows.map(row => [row.id, row]));
      listeners.forEach(listener => this.tell(listener, rows));
    }
  }

  private tell(listener: LiveListener, rows: WithId<unknown>[]): void {
    try {
      listener.news(rows);
    } catch (error) {
      this.errors.log(error, 'live-queries:tell');
    }
  }
}
