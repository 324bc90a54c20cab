import { Component, computed, inject, signal } from '@angular/core';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { screenBus } from '#app/bus/screen-bus';
import { CategoryGridComponent } from '#app/components/catalog/category-grid/category-grid.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { CategoryIntroComponent } from '#app/components/catalog/category-intro/category-intro.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState, routeRecordId } from '#app/platform/navigation/navigation-state';
import { Categories } from '#app/services/product/categories';

/** Lists the subcategories of a category. */
@Component({
  selector: 'app-shop-subcategories',
  host: { class: 'wide-page' },
  imports: [
    CategoryGridComponent,
    EmptyStateComponent,
    IonContent,
    PageHeaderComponent,
    SearchButtonComponent,
    CategoryIntroComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  template: `
    <app-page-header backBtn [headerTxt]="categoryName()">
      <app-search-button />
    </app-page-header>
    <ion-content class="ion-padding">
      @if (subcategories()?.length === 0) {
        <app-empty-state icon="grid-outline" [title]="'SHOP_SUB_CATEGORIES.no_subcategories' | translate" />
      } @else if (subcategories() && category()) {
        <app-category-intro [category]="category()!" />
        <app-category-grid
          listType="subcategories"
          [list]="subcategories()!"
          [subcatParentId]="categoryId"
          [subcatParentName]="categoryName()"
        />
      } @else {
        <app-loading-state for="product:getSubcategoriesForUser" (retry)="loadSubcategories()" />
      }
    </ion-content>
  `,
})
export default class ShopSubcategoriesPage {
  private readonly entryState = navigationState<'shop-subcategories'>();
  protected readonly categoryId = this.entryState?.categoryId ?? routeRecordId() ?? '';
  protected readonly categoryName = computed(
    () => this.entryState?.categoryName || this.category()?.name || '',
  );
  protected readonly subcategories = signal<readonly WithId<Subcategory>[] | undefined>(undefined);
  /** An empty object if the category does not exist or could not be loaded. */
  protected readonly category = signal<Partial<Category> | undefined>(undefined);

  private readonly bus = screenBus('shop-subcategories-page');
  private readonly categories = inject(Categories);

  constructor() {
    this.bus.on('product:publishSubcategoriesForUser', (subcategories, categoryId) => {
      if (categoryId === this.categoryId) this.subcategories.set(subcategories);
    });
    this.bus.on('product:noSubcategoriesForUser', categoryId => {
      if (categoryId === this.categoryId) this.subcategories.set([]);
    });
  }

  /** Repeats a request that was still pending when another category covered this one: only the latest gets an answer. */
  ionViewWillEnter(): void {
    if (!this.subcategories()) this.loadSubcategories();
  }

  /** Also run by a retry, because the introduction may have failed to load too. */
  protected loadSubcategories(): void {
    this.category.set(undefined);
    void this.categories.getCategoryData(this.categoryId).then(category => this.category.set(category));
    this.bus.publish('product:getSubcategoriesForUser', this.categoryId);
  }
}
