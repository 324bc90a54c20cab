import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Category, Subcategory } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { screenBus } from '#app/bus/screen-bus';
import { CategoryGridComponent } from '#app/components/catalog/category-grid/category-grid.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { SearchButtonComponent } from '#app/components/catalog/search-button/search-button.component';
import { CategoryIntroComponent } from '#app/components/catalog/category-intro/category-intro.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { Categories } from '#app/services/product/categories';

/** The parts of a category that is too large for one list. */
@Component({
  selector: 'app-shop-subcategories',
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
    <app-page-header backBtn [headerTxt]="categoryName">
      <app-search-button />
    </app-page-header>
    <ion-content class="ion-padding">
      @if (subcategories()?.length === 0) {
        <app-empty-state icon="grid-outline" [title]="'SHOP_SUB_CATEGORIES.no_subcategories' | translate" />
      } @else if (subcategories() && category()) {
        <app-shelf-introduction [shelf]="category()!" />
        <app-category-grid
          listType="subcategories"
          [list]="subcategories()!"
          [subcatParentId]="categoryId"
          [subcatParentName]="categoryName"
        />
      } @else {
        <app-waiting for="product:getSubcategoriesForUser" (retry)="ask()" />
      }
    </ion-content>
  `,
})
export default class ShopSubcategoriesPage {
  private readonly opened = navigationState<{ categoryId: string; categoryName: string }>();
  protected readonly categoryId = this.opened?.categoryId ?? '';
  protected readonly categoryName = this.opened?.categoryName ?? '';
  protected readonly subcategories = signal<readonly WithId<Subcategory>[] | undefined>(undefined);
  /** Empty when there is none, or when it could not be read. */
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
    void this.categories.getCategoryData(this.categoryId).then(category => this.category.set(category));
    this.ask();
  }

  protected ask(): void {
    this.bus.publish('product:getSubcategoriesForUser', this.categoryId);
  }
}
