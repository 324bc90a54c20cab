import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Category, Subcategory } from '#domain/category/category';
import type { Listed } from '#domain/cloud/values';
import { screenBus } from '../../../bus/screen-bus.ts';
import { CategoryGridComponent } from '../../../components/category-grid/category-grid.component.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component.ts';
import { SearchButtonComponent } from '../../../components/search-button/search-button.component.ts';
import { ShelfIntroductionComponent } from '../../../components/shelf-introduction/shelf-introduction.component.ts';
import { WaitingComponent } from '../../../components/waiting/waiting.component.ts';
import { entryState } from '../../../platform/navigation/entry-state.ts';
import { Categories } from '../../../services/product/categories.ts';

/** The parts of a category that is too large for one list. */
@Component({
  selector: 'app-shop-subcategories',
  imports: [
    CategoryGridComponent,
    EmptyStateComponent,
    IonContent,
    PageHeaderComponent,
    SearchButtonComponent,
    ShelfIntroductionComponent,
    TranslatePipe,
    WaitingComponent,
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
  private readonly opened = entryState<{ categoryId: string; categoryName: string }>();
  protected readonly categoryId = this.opened?.categoryId ?? '';
  protected readonly categoryName = this.opened?.categoryName ?? '';
  protected readonly subcategories = signal<readonly Listed<Subcategory>[] | undefined>(undefined);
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
