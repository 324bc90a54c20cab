import { inject, Service } from '@angular/core';
import type { ResolvedPage } from '#domain/page/resolved-section';
import { WidgetsService } from './widgets.service.ts';

/** Milliseconds after which the shop is asked again. */
const fresh = 10_000;

/** What the home tab shows. The app asks for it when it starts, long before there is a tab to show it on. */
@Service()
export class HomeContent {
  private readonly widgets = inject(WidgetsService);
  private asked: Promise<ResolvedPage | undefined> | undefined = this.widgets.getSections();

  constructor() {
    setTimeout(() => (this.asked = undefined), fresh);
  }

  /** Undefined when the shop could not be asked. */
  read(): Promise<ResolvedPage | undefined> {
    const asked = this.asked ?? this.widgets.getSections();
    this.asked = undefined;
    return asked;
  }
}
