import type { WithId } from '#domain/cloud/values';
import type { QueryOn, RecordIn } from '#domain/cloud/document-types';
import type { Documents } from './documents.ts';
import type { LiveSubscription } from './live-queries.ts';

interface LivePagerListener<T> {
  onRows(rows: WithId<T>[]): void;
  onEmpty(): void;
  onEnd(): void;
}

/** A live list that grows page by page. The listener receives the whole list after every change. */
export class LivePager<Collection extends string> {
  private readonly documents: Documents;
  private readonly collection: Collection;
  private readonly query: QueryOn<Collection>;
  private readonly listener: LivePagerListener<RecordIn<Collection>>;
  private subscription: LiveSubscription | undefined;
  private loadedCount = 0;

  constructor(
    documents: Documents,
    collection: Collection,
    query: QueryOn<Collection>,
    listener: LivePagerListener<RecordIn<Collection>>,
  ) {
    this.documents = documents;
    this.collection = collection;
    this.query = query;
    this.listener = listener;
  }

  loadFirstPage(pageSize: number): Promise<void> {
    this.loadedCount = 0;
    return this.open(pageSize);
  }

  /** Loads at least as many rows as before, so that a list stays where it was when the user returns to it. */
  reload(pageSize: number): Promise<void> {
    return this.open(Math.max(this.loadedCount, pageSize));
  }

  async loadMore(pageSize: number): Promise<void> {
    if (this.loadedCount) await this.open(this.loadedCount + pageSize, this.loadedCount);
  }

  stop(): void {
    this.subscription?.stop();
  }

  /** `before` is the number of rows that a longer list has to exceed. */
  private open(limit: number, before = 0): Promise<void> {
    this.stop();
    let isFirstResult = true;
    const query = { ...this.query, limit };
    const subscription = this.documents.watchWithFirstResult(this.collection, query, rows => {
      const isEnd = isFirstResult && before > 0 && rows.length <= before;
      isFirstResult = false;
      this.loadedCount = rows.length;
      // Rows can change before the longer list arrives, especially while the device is offline.
      if (rows.length) this.listener.onRows(rows);
      else this.listener.onEmpty();
      if (isEnd) this.listener.onEnd();
    });
    this.subscription = subscription;
    return subscription.firstResult;
  }
}
