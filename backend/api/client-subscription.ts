import type { Query } from '#domain/cloud/query';
import { queryKey, type LiveQueries, type Watch } from '#backend/engine/store/live/live-queries';
import {
  emptySnapshot,
  type EncodedUpdate,
  type AuthorizedQuery,
} from '#backend/engine/store/live/live-query';
import type { ClientSocket } from './client-socket.ts';

/** Smaller updates are sent uncompressed: one change can go to thousands of clients, each compressed separately. */
const COMPRESSION_THRESHOLD_BYTES = 10_000;

interface SubscriptionHooks {
  /** Called before each update. Can throw to end the subscription. */
  beforeUpdate(): void;
  /** Returns what the next update has to wait for, if anything. */
  findBlocker(): Promise<void> | undefined;
}

/** One live query of a client. It keeps its id when the caller's permissions, and so the results, change. */
export class ClientSubscription {
  readonly collection: string;
  readonly query: Query;
  private readonly id: number;
  private readonly liveQueries: LiveQueries;
  private readonly socket: ClientSocket;
  private readonly hooks: SubscriptionHooks;
  private authorizedQuery?: AuthorizedQuery;
  private watch?: Watch;
  private isOpen = false;

  constructor(
    { id, collection, query }: { id: number; collection: string; query: Query },
    liveQueries: LiveQueries,
    socket: ClientSocket,
    hooks: SubscriptionHooks,
  ) {
    this.id = id;
    this.collection = collection;
    this.query = query;
    this.liveQueries = liveQueries;
    this.socket = socket;
    this.hooks = hooks;
  }

  /** The size of the result, once it has arrived. */
  get documentCount(): number {
    return this.isOpen ? (this.watch?.liveQuery.ids.length ?? 0) : 0;
  }

  /** What the result takes in the server's memory. */
  get bytes(): number {
    return this.watch?.liveQuery.bytes ?? 0;
  }

  /** Resolves after the first update, or when another call has replaced the query. */
  async subscribe(authorizedQuery: AuthorizedQuery): Promise<void> {
    if (this.authorizedQuery && queryKey(authorizedQuery) === queryKey(this.authorizedQuery)) return;
    this.stop();
    this.authorizedQuery = authorizedQuery;

    // A blocked subscription skips incremental updates and gets a full snapshot afterwards.
    let isBlocked = false;
    const onUpdate = (update: EncodedUpdate) => {
      this.isOpen = true;
      try {
        this.hooks.beforeUpdate();
      } catch (error) {
        this.stop();
        throw error;
      }
      if (isBlocked) return;
      const blocker = this.hooks.findBlocker();
      if (!blocker) return this.send(update);
      isBlocked = true;
      void blocker.then(() => {
        isBlocked = false;
        if (this.watch === watch) onUpdate(watch.liveQuery.snapshot());
      });
    };
    const watch = this.liveQueries.watch(authorizedQuery, onUpdate);
    this.watch = watch;
    await watch.opened;
  }

  /** Sends an empty result because the caller may no longer run the query. `subscribe` can resume it later. */
  suspend(): void {
    if (!this.authorizedQuery) return;
    this.stop();
    this.hooks.beforeUpdate();
    this.send(emptySnapshot);
  }

  stop(): void {
    this.watch?.stop();
    this.watch = undefined;
    this.isOpen = false;
    this.authorizedQuery = undefined;
  }

  private send(update: EncodedUpdate): void {
    // Not kept: a small buffer keeps the whole pool in memory that it was allocated from.
    const prefix = Buffer.from(`{"live":${this.id},`);
    this.socket.send(Buffer.concat([prefix, update]), {
      compress: update.length > COMPRESSION_THRESHOLD_BYTES,
    });
  }
}
