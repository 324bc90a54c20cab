import { Component, computed, inject, resource } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { listItem } from '#domain/product/product-list-item';
import { CartButtonComponent } from '#app/components/cart/cart-button/cart-button.component';
import { CategoryGridComponent } from '#app/components/catalog/category-grid/category-grid.component';
import { ProductListComponent } from '#app/components/catalog/product-list/product-list.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { SharedProducts } from '#app/services/shared/shared-products';
import { WidgetsService } from '#app/services/widgets/widgets.service';
import { parseTaggedItemsLink, type TaggedItemsLink } from './tagged-items-link.ts';

/** Shows the products, categories or brands of a link that names several. */
@Component({
  selector: 'app-tagged-items',
  host: { class: 'wide-page' },
  imports: [
    CartButtonComponent,
    CategoryGridComponent,
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    PageHeaderComponent,
    ProductListComponent,
    TranslatePipe,
  ],
  template: `
    <app-page-header backBtn [headerTxt]="heading() | translate">
      <app-cart-button />
    </app-page-header>
    <ion-content class="ion-padding">
      @let found = items.hasValue() ? items.value() : undefined;
      @if (found?.products?.length) {
        <app-product-list listType="shop" [products]="found!.products!" />
      } @else if (found?.tiles?.length) {
        <app-category-grid [listType]="link().type" [list]="found!.tiles!" />
      } @else if (!found) {
        <app-loading-state [failed]="items.status() === 'error'" (retry)="items.reload()" />
      } @else {
        <app-empty-state icon="basket-outline" [title]="'SHARED.no_data_to_show' | translate" />
      }
    </ion-content>
  `,
})
export default class TaggedItemsPage {
  private readonly prices = inject(SharedProducts);
  private readonly route = inject(ActivatedRoute);
  private readonly widgets = inject(WidgetsService);

  /** Observed, because Ionic reuses this page for a second link while it is in the stack. */
  private readonly query = toSignal(this.route.queryParamMap, {
    initialValue: this.route.snapshot.queryParamMap,
  });
  private readonly type = computed(() => this.query().get('type'));
  private readonly values = computed(() => this.query().get('values'));
  protected readonly link = computed(() => parseTaggedItemsLink(this.type(), this.values()));
  protected readonly heading = computed(() => `TAGGED_ITEMS.${this.link().type}` as const);
  protected readonly items = resource({ params: this.link, loader: ({ params }) => this.getItems(params) });

  ionViewWillEnter(): void {
    void this.prices.refreshPricingContext();
  }

  private async getItems({ type, ids }: TaggedItemsLink) {
    if (type !== 'products') return { tiles: await this.widgets.getMultipleTaggedItems(ids, type) };
    return { products: (await this.widgets.getMultipleTaggedItems(ids, type)).map(listItem) };
  }
}
