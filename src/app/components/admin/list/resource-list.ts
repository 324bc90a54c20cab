import { computed, ElementRef, inject, signal } from '@angular/core';
import type { Topic } from '#app/bus/bus';
import { screenBus } from '#app/bus/screen-bus';
import type { Topics } from '#app/bus/topics';
import { ListFilterPipe } from '../../ui/pipes/list-filter.pipe.ts';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';
import { AdminActions, publish, type Message } from '../admin-actions.ts';
import { calculateSortTime } from './sort-time.ts';

type ListTopic = { [T in Topic]: Topics[T] extends [readonly object[], ...unknown[]] ? T : never }[Topic];
type RowOf<T extends ListTopic> = Topics[T][0][number];

interface Options<T extends ListTopic> {
  /** Sent when the page opens and each time the user comes back to it. */
  request: Message;
  /** Delivers all rows loaded so far. */
  rows: T;
  /** Set this if the service reports an empty list on a topic of its own. */
  empty?: Topic;
  /** Sent when the page is left, to stop a live query. */
  stop?: Message;
  paging?: { request: Message; end: Topic };
  /** Search text, matched against every field of the loaded rows. */
  search?: () => string;
  /** Enables drag and drop. Stores the row's new `sortedAt` and resolves to whether that worked. */
  reorder?: (row: RowOf<T>, sortedAt: Date) => Promise<boolean>;
}

/** State of a list fed by the bus; render it with `<app-resource-list>`. Create it in a field initializer. */
export class ResourceList<T extends ListTopic = ListTopic> {
  /** Undefined while loading. */
  readonly all = signal<readonly RowOf<T>[] | undefined>(undefined);
  readonly end = signal<ListEnd>('nothing');
  readonly options: Options<T>;
  private readonly search = computed(() => this.options.search?.().trim() ?? '');
  readonly visible = computed(() => new ListFilterPipe().transform(this.all() ?? [], this.search()));
  /** Off during a search: positions in a filtered list are ambiguous. */
  readonly canReorder = computed(() => !!this.options.reorder && !this.search());

  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('resource-list');

  constructor(options: Options<T>) {
    this.options = options;
    const { rows, empty, paging, stop } = options;
    this.bus.on(rows, (...[list]) => this.all.set([...list]));
    if (empty) this.bus.on(empty, () => this.all.set([]));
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
    this.end.set(this.options.paging ? 'more' : 'nothing');
    publish(this.bus, this.options.request);
  }

  loadMore(): void {
    this.end.set('more');
    if (this.options.paging) publish(this.bus, this.options.paging.request);
  }

  /** Shows the new order at once and rolls back if it cannot be saved. */
  async move(from: number, to: number): Promise<void> {
    const before = this.all() ?? [];
    if (from === to || !before[to] || !this.options.reorder) return;
    const others = before.filter((_, index) => index !== from);
    const timeAt = (index: number) => (others[index] as { sortedAt?: Date } | undefined)?.sortedAt;
    const sortedAt = calculateSortTime(timeAt(to - 1), timeAt(to));
    const after = others.toSpliced(to, 0, { ...before[from], sortedAt });
    this.all.set(after);

    if (this.actions.report(await this.options.reorder(before[from], sortedAt))) return;
    if (this.all() === after) this.all.set(before);
    this.load();
  }
}
