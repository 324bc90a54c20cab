import { computed, ElementRef, inject, signal } from '@angular/core';
import type { Topic } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import type { Topics } from '#app/bus/topics';
import { ListFilterPipe } from '../../ui/pipes/list-filter.pipe.ts';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';
import { AdminActions, publish, type Message } from '../admin-actions.ts';
import type { ListState } from './list-state.ts';
import { moveRow } from './move-row.ts';

type ListTopic = { [T in Topic]: Topics[T] extends [readonly object[], ...unknown[]] ? T : never }[Topic];
type RowOf<T extends ListTopic> = Topics[T][0][number];

const PAGE_SIZE = 50;

interface Options<T extends ListTopic> {
  /**
   * Sent when the page opens and each time the user comes back to it. A function gets the number of rows to request,
   * which grows as the user scrolls.
   */
  request: Message | ((limit: number) => Message);
  /** Tells the responses for this list from others on the same topics, given their arguments. */
  accepts?: (response: readonly unknown[]) => boolean;
  /** Delivers all rows loaded so far. */
  rows: T;
  /** Set this if the service reports an empty list on a topic of its own. */
  empty?: Topic;
  /** Sent when the page is left, to stop a live query. */
  stop?: Message;
  paging?: { request: Message; end: Topic };
  /** Search text, matched against the loaded rows. */
  search?: () => string;
  /** Returns what the search text is compared with. Default: every field, also those that the list does not show. */
  searchIn?: (row: RowOf<T>) => unknown;
  /** Enables drag and drop. Stores the row's new `sortedAt` and resolves to whether that worked. */
  reorder?: (row: RowOf<T>, sortedAt: Date) => Promise<boolean>;
  /** Set this if `sortedAt` ascends. Such a list cannot be paged. */
  oldestFirst?: boolean;
}

/** State of a list fed by the bus; render it with `<app-resource-list>`. Create it in a field initializer. */
export class ResourceList<T extends ListTopic = ListTopic> implements ListState {
  /** Undefined while loading. */
  readonly all = signal<readonly RowOf<T>[] | undefined>(undefined);
  readonly end = signal<ListEnd>('nothing');
  readonly topic: Topic;
  private readonly options: Options<T>;
  private readonly search = computed(() => this.options.search?.().trim() ?? '');
  readonly visible = computed(() => {
    const { searchIn = (row: RowOf<T>): unknown => row } = this.options;
    const filter = new ListFilterPipe();
    return (this.all() ?? []).filter(row => filter.transform([searchIn(row)], this.search()).length);
  });
  /** Off during a search: positions in a filtered list are ambiguous. */
  readonly canReorder = computed(() => !!this.options.reorder && !this.search());

  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('resource-list');
  private isLoadingMore = false;
  private limit = PAGE_SIZE;

  constructor(options: Options<T>) {
    this.options = options;
    this.topic = this.buildRequest()[0];
    const { request, rows, empty, paging, stop } = options;
    this.bus.on<ListTopic>(rows, (...response) => this.receive(response[0] as RowOf<T>[], response));
    if (empty) this.bus.on(empty, (...response) => this.receive([], response));
    if (typeof request === 'function') this.bus.onFailure(this.topic, () => this.end.set('failure'));
    if (paging) {
      this.bus.on(paging.end, () => this.end.set('nothing'));
      this.bus.onFailure(paging.request[0], () => this.end.set('failure'));
    }

    // Ionic keeps a page alive behind the next one, so use its events instead of destroy hooks.
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    page.addEventListener('ionViewWillLeave', () => {
      if (stop) publish(this.bus, stop);
      page.addEventListener('ionViewWillEnter', () => this.load(), { once: true });
    });
    this.load();
  }

  load(): void {
    this.isLoadingMore = false;
    this.end.set(this.options.paging ? 'more' : 'nothing');
    publish(this.bus, this.buildRequest());
  }

  loadMore(): void {
    if (this.end() === 'nothing' || (this.isLoadingMore && this.end() === 'more')) return;
    this.isLoadingMore = true;
    this.end.set('more');
    this.limit = (this.all()?.length ?? 0) + PAGE_SIZE;
    publish(this.bus, this.options.paging?.request ?? this.buildRequest());
  }

  async move(from: number, to: number): Promise<void> {
    const { reorder, oldestFirst } = this.options;
    const rows = { all: this.all, end: this.end, oldestFirst };
    if (reorder && !this.actions.report(await moveRow(rows, { from, to }, reorder))) this.load();
  }

  private buildRequest(): Message {
    const { request } = this.options;
    return typeof request === 'function' ? request(this.limit) : request;
  }

  private receive(rows: readonly RowOf<T>[], response: readonly unknown[]): void {
    const { request, accepts, paging } = this.options;
    if (accepts && !accepts(response)) return;
    this.isLoadingMore = false;
    // A live list has a limit, so rows that are added after its end was reached can push out the last ones.
    if (paging && this.end() === 'nothing' && rows.length > (this.all()?.length ?? 0)) this.end.set('more');
    this.all.set([...rows]);
    if (typeof request === 'function') this.end.set(rows.length < this.limit ? 'nothing' : 'more');
  }
}
