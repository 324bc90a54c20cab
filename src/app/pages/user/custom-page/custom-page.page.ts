import { Component, computed, inject, resource } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { ResolvedPage } from '#domain/page/resolved-section';
import { SectionsPageComponent } from '#app/components/widgets/sections-page.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { SharedProducts } from '#app/services/shared/shared-products';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { parsePageId } from './page-id.ts';

const EMPTY_PAGE: ResolvedPage = { pageName: '', sections: [] };

/** A page that the shop has composed from sections. Banners, offers and notifications link to it. */
@Component({
  selector: 'app-custom-page',
  imports: [SectionsPageComponent],
  host: { class: 'wide-page' },
  template: `
    <app-sections-page
      [heading]="page.value()?.pageName ?? ''"
      [sections]="page.value()?.sections"
      (retry)="page.reload()"
    />
  `,
})
export default class CustomPagePage {
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly products = inject(SharedProducts);
  private readonly widgets = inject(WidgetsService);
  /** A link from one custom page to another changes only the query, so the same instance shows both. */
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  private readonly pageId = computed(() => parsePageId(this.query()?.get('values') ?? null) ?? '');

  protected readonly page = resource({
    params: this.pageId,
    loader: async ({ params: id }) => (id && (await this.widgets.getSections(id))) || EMPTY_PAGE,
  });

  ionViewWillEnter(): void {
    void this.products.refreshPricingContext();
    if (!this.page.isLoading() && !this.isOffline()) this.page.reload();
  }
}
