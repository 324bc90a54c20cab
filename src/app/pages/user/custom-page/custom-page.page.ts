import { Component, computed, inject, resource, type ResourceRef } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { keepShownSections, type ShownSections } from '#domain/page/resolved-section';
import { SectionsPageComponent } from '#app/components/widgets/sections-page.component';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { SharedProducts } from '#app/services/shared/shared-products';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { parsePageId } from './page-id.ts';

interface CustomPage extends ShownSections {
  pageName: string;
}

/** A page that the shop has composed from sections. Banners, offers and notifications link to it. */
@Component({
  selector: 'app-custom-page',
  imports: [SectionsPageComponent],
  host: { class: 'wide-page' },
  template: `
    <app-sections-page [heading]="page.value()?.pageName ?? ''" [page]="page" />
  `,
})
export default class CustomPagePage {
  private readonly isOffline = inject(Connectivity).isOffline;
  private readonly products = inject(SharedProducts);
  private readonly widgets = inject(WidgetsService);
  /** A link from one custom page to another changes only the query, so the same instance shows both. */
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);
  private readonly pageId = computed(() => parsePageId(this.query()?.get('values') ?? null) ?? '');

  protected readonly page: ResourceRef<CustomPage | undefined> = resource({
    params: this.pageId,
    loader: async ({ params: id }) => {
      const loaded = id ? await this.widgets.getSections(id) : undefined;
      const shown = this.page.value(); // undefined unless the same page is loaded again
      const { pageName = '' } = loaded ?? shown ?? {};
      return { pageName, ...keepShownSections(loaded?.sections, shown?.sections) };
    },
  });

  ionViewWillEnter(): void {
    void this.products.refreshPricingContext();
    if (!this.page.isLoading() && !this.isOffline()) this.page.reload();
  }
}
