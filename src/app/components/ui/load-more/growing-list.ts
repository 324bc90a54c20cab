import { computed, linkedSignal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import type { Observable } from 'rxjs';
import type { ListEnd } from './load-more.component.ts';

const PAGE_SIZE = 20;

interface Options<Row> {
  /** Loads the newest rows, up to the limit. */
  load: (limit: number, subject: string) => Observable<readonly Row[]>;
  /** What the rows belong to, such as a selected label. A change starts a new list, and an empty text shows none. */
  subject?: () => string;
}

/** A list that loads more rows as the user scrolls, and keeps the current ones until they arrive. */
export class GrowingList<Row> {
  private readonly options: Options<Row>;
  private readonly subject = computed(() => this.options.subject?.() ?? 'all');
  private readonly limit = linkedSignal({ source: this.subject, computation: () => PAGE_SIZE });
  private readonly resource = rxResource({
    params: () => (this.subject() ? { subject: this.subject(), limit: this.limit() } : undefined),
    stream: ({ params }) => this.options.load(params.limit, params.subject),
  });

  /** Undefined until the first page has loaded. */
  readonly rows = linkedSignal<{ subject: string; rows?: readonly Row[] }, readonly Row[] | undefined>({
    source: () => ({
      subject: this.subject(),
      ...(this.resource.hasValue() && { rows: this.resource.value() }),
    }),
    computation: ({ subject, rows }, previous) =>
      rows ?? (previous?.source.subject === subject ? previous.value : undefined),
  });
  readonly end = computed((): ListEnd => {
    if (this.resource.status() === 'error') return 'failure';
    return this.resource.isLoading() || (this.rows()?.length ?? 0) >= this.limit() ? 'more' : 'nothing';
  });

  constructor(options: Options<Row>) {
    this.options = options;
  }

  /** Repeats a request that failed. */
  reload(): void {
    this.resource.reload();
  }

  loadMore(): void {
    if (this.resource.error()) this.reload();
    else if (!this.resource.isLoading()) this.limit.update(limit => limit + PAGE_SIZE);
  }
}
