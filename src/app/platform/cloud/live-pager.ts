import type { WithId } from '#domain/cloud/values';
import type { QueryOn, RecordIn } from '#domain/cloud/document-types';
import type { Documents } from './documents.ts';
import type { LiveSubscription } from './live-queries.ts';

/** After many changes, the server reads all live rows again. */
const LIVE_PAGES = 10;

interface LivePagerListener<T> {
  onRows(rows: WithId<T>[]): void;
  onEmpty(): void;
  onEnd(): void;
}

/**
 * A list, newest first, that grows page by page. Its first pages are live. Each later one is read on its own, so that it
 * takes no longer than the first. The listener receives the whole list after every change.
 */
export class LivePager<Collection extends string> {
  private readonly documents: Documents;
  private readonly collection: Collection;
  private readonly query: QueryOn<Collection>;
  private readonly listener: LivePagerListener<RecordIn<Collection>>;
  private subscription: LiveSubscription | undefined;
  private rows: readonly WithId<RecordIn<Collection>>[] = [];

  /** `query` has to sort by a date, the newest first. */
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
    this.rows = [];
    return this.watch(pageSize, pageSize);
  }

  /** Loads at least as many rows as before, so that a list stays where it was when the user returns to it. */
  async reload(pageSize: number): Promise<void> {
    await this.watch(Math.max(this.rows.length, pageSize), pageSize);
    const limit = LIVE_PAGES * pageSize;
    let last = this.rows.at(limit - 1);
    for (let rest = this.rows.length - limit; last && rest > 0; rest -= limit)
      last = (await this.readPage(last, Math.min(rest, limit)))?.at(-1);
  }

  async loadMore(pageSize: number): Promise<void> {
    const { length } = this.rows;
    const last = this.rows.at(-1);
    if (!last) return;
    if (length < LIVE_PAGES * pageSize) return this.watch(length + pageSize, pageSize, length);
    const page = await this.readPage(last, pageSize);
    if (page?.length === 0) this.listener.onEnd();
  }

  /** Ends the live query. The rows are kept, so that `reload` knows them. */
  stop(): void {
    this.subscription?.stop();
    this.subscription = undefined;
  }

  /** Also forgets the rows, which the next user may not be allowed to see. */
  close(): void {
    this.stop();
    this.rows = [];
  }

  /** `before` is the number of rows that a longer list has to exceed. */
  private watch(count: number, pageSize: number, before = 0): Promise<void> {
    this.stop();
    let isFirstResult = true;
    const limit = Math.min(count, LIVE_PAGES * pageSize);
    const query = { ...this.query, limit };
    const subscription = this.documents.watchWithFirstResult(this.collection, query, rows => {
      const isEnd = isFirstResult && before > 0 && rows.length <= before;
      isFirstResult = false;
      // A full live query can grow no further, so a row that a new one pushes out of it becomes part of the later pages.
      if (this.rows.length >= LIVE_PAGES * pageSize) this.insertPage(rows, limit);
      else this.rows = rows;
      // Rows can change before the longer list arrives, especially while the device is offline.
      this.publish();
      if (isEnd) this.listener.onEnd();
    });
    this.subscription = subscription;
    return subscription.firstResult;
  }

  /** Reads the rows after this one, whether they are known or not. Returns undefined if the list was left meanwhile. */
  private async readPage(previous: WithId<RecordIn<Collection>>, limit: number) {
    const { subscription } = this;
    const after = [this.dateOf(previous), previous.id] as const;
    const page = await this.documents.list(this.collection, { ...this.query, after, limit });
    if (subscription !== this.subscription) return undefined;
    this.insertPage(page, limit, previous);
    this.publish();
    return page;
  }

  /** Replaces the rows from the previous one to the last of the page. After a page that is not full, there are none. */
  private insertPage(
    page: readonly WithId<RecordIn<Collection>>[],
    limit: number,
    previous?: WithId<RecordIn<Collection>>,
  ): void {
    const ids = new Set(page.map(({ id }) => id));
    const others = this.rows.filter(({ id }) => !ids.has(id));
    const last = page.length < limit ? undefined : page.at(-1);
    this.rows = [
      ...(previous ? others.filter(row => !this.isAfter(row, previous)) : []),
      ...page,
      ...(last ? others.filter(row => this.isAfter(row, last)) : []),
    ];
  }

  private isAfter(row: WithId<RecordIn<Collection>>, other: WithId<RecordIn<Collection>>): boolean {
    const difference = this.dateOf(other).getTime() - this.dateOf(row).getTime();
    return difference > 0 || (difference === 0 && row.id < other.id);
  }

  private dateOf(row: WithId<RecordIn<Collection>>): Date {
    return (row as Record<string, unknown>)[this.query.orderBy![0]] as Date;
  }

  private publish(): void {
    if (this.rows.length) this.listener.onRows([...this.rows]);
    else this.listener.onEmpty();
  }
}
