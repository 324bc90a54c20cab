import { computed, effect, inject, signal, untracked } from '@angular/core';
import { ErrorLog } from '#app/platform/log/error-log';
import type { ListEnd } from '../../ui/load-more/load-more.component.ts';
import type { ListState } from './list-state.ts';

export const TYPING_PAUSE_MS = 300;

interface Options<Row> {
  /** Search text for the server. A change loads the first page again, after a pause in typing. */
  search: () => string;
  /** Loads one page. Pages count from 0. */
  load: (text: string, page: number) => Promise<{ rows: readonly Row[]; hasMore: boolean }>;
}

/** State of a list that the server searches and pages. Create it in a field initializer. */
export class PagedList<Row extends { id: string }> implements ListState {
  readonly all = signal<readonly Row[] | undefined>(undefined);
  readonly visible = computed(() => this.all() ?? []);
  readonly end = signal<ListEnd>('nothing');
  /** The text of the latest search, which lags behind the typed text. */
  readonly searchedText = signal('');

  private readonly errors = inject(ErrorLog);
  private readonly options: Options<Row>;
  private readonly text = computed(() => this.options.search().trim());
  /** Replaced by each new search, so that a late response can be recognized and dropped. */
  private query = { text: '', page: 0, isLoading: false };

  constructor(options: Options<Row>) {
    this.options = options;
    effect(onCleanup => {
      if (!this.text()) return untracked(() => this.load());
      const timer = setTimeout(() => this.load(), TYPING_PAUSE_MS);
      onCleanup(() => clearTimeout(timer));
    });
  }

  /** Loads the first page. The current rows stay until it arrives. */
  load(): void {
    this.query = { text: this.text(), page: 0, isLoading: false };
    this.searchedText.set(this.text());
    if (!this.all()?.length) this.all.set(undefined);
    this.end.set('nothing');
    void this.loadPage();
  }

  loadMore(): void {
    this.end.set('more');
    void this.loadPage();
  }

  private async loadPage(): Promise<void> {
    const { query } = this;
    if (query.isLoading) return;
    query.isLoading = true;
    const result = await this.errors.guard('paged-list:load', () =>
      this.options.load(query.text, query.page),
    );
    query.isLoading = false;
    if (query !== this.query) return;
    if (!result) {
      if (!query.page) this.all.set(undefined);
      return this.end.set('failure');
    }
    const before = query.page++ ? this.visible() : [];
    // Rows shift between pages when records are added meanwhile.
    const known = new Set(before.map(({ id }) => id));
    this.all.set([...before, ...result.rows.filter(({ id }) => !known.has(id))]);
    this.end.set(result.hasMore ? 'more' : 'nothing');
  }
}
