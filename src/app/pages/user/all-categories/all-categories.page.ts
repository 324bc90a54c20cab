import { Component, signal } from '@angular/core';
import type { Category } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { screenBus } from '#app/bus/screen-bus';
import { CategoryGridComponent } from '#app/components/catalog/category-grid/category-grid.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Shows all of the shop's categories in a grid. */
@Component({
  selector: 'app-all-categories',
  host: { class: 'wide-page' },
  imports: [
    CategoryGridComponent,
    EmptyStateComponent,
    IonContent,
    PageHeaderComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'ALL_CATEGORIES.header_text' | translate" />
    <ion-content class="ion-padding">
      @if (categories(); as categories) {
        @if (categories.length) {
          <app-category-grid listType="categories" [list]="categories" />
        } @else {
          <app-empty-state icon="grid-outline" [title]="'ALL_CATEGORIES.no_categories' | translate" />
        }
      } @else {
        <app-loading-state for="product:getAllCategoriesForShop" (retry)="loadCategories()" />
      }
    </ion-content>
  `,
})
export default class AllCategoriesPage {
  protected readonly categories = signal<readonly WithId<Category>[] | undefined>(undefined);
  private readonly bus = screenBus('all-categories-page');

  constructor() {
    this.bus.on('product:publishAllCategoriesForShop', categories => this.categories.set(categories));
    this.bus.on('product:noCategoryAvailable', list => {
      if (list === 'shop') this.categories.set([]);
    });
  }

  /** Reloads on every visit, because the customer may have switched region in the meantime. */
  ionViewWillEnter(): void {
    this.loadCategories();
  }

  protected loadCategories(): void {
    this.bus.publish('product:getAllCategoriesForShop');
  }
}
