import { inject, Service } from '@angular/core';
import type { ResolvedPage } from '#domain/page/resolved-section';
import { FirstVisitLoader } from '#app/platform/config/first-visit-loader';
import { WidgetsService } from './widgets.service.ts';

/** After this long, the prefetched page is discarded and `read` sends a new request. */
const PREFETCH_TTL_MS = 10_000;

/** Prefetches the home page content at app start, well before the home tab is created. */
@Service()
export class HomeContent {
  private readonly widgets = inject(WidgetsService);
  private readonly firstVisit = inject(FirstVisitLoader).loaded;
  private prefetched: Promise<ResolvedPage | undefined> | undefined = this.firstVisit
    ? Promise.resolve(this.firstVisit.homePage)
    : this.widgets.getSections();

  constructor() {
    setTimeout(() => (this.prefetched = undefined), PREFETCH_TTL_MS);
  }

  /** Returns undefined if the request fails. */
  read(): Promise<ResolvedPage | undefined> {
    const page = this.prefetched ?? this.widgets.getSections();
    this.prefetched = undefined;
    return page;
  }
}
