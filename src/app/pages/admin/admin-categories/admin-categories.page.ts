import { Component, inject, signal } from '@angular/core';
import type { Category } from '#domain/category/category';
import type { WithId } from '#domain/cloud/values';
import { ADMIN_KIT, AdminActions, ResourceList } from '#app/components/admin/index';
import { NavController } from '#app/platform/ionic';
import { CategoryAdministration } from '#app/services/product/category-administration';

/** All categories, in the order in which customers see them. */
@Component({
  selector: 'app-admin-categories',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page
      menu
      heading="ADMIN_CATEGORIES.header_text"
      searchLabel="ADMIN_CATEGORIES.search_category"
      addLabel="SHARED.add_new"
      [(search)]="searchCategory"
      (add)="edit()"
    >
      <app-resource-list
        [list]="categories"
        emptyText="ADMIN_CATEGORIES.no_categories"
        emptyIcon="grid-outline"
      >
        @for (category of categories.visible(); track category.id) {
          <app-resource-row
            [name]="category.name"
            [image]="category.image"
            [active]="category.status"
            [actions]="[
              { label: 'SHARED.edit', run: () => edit(category) },
              { label: 'SHARED.delete', run: () => delete(category), destructive: true },
            ]"
            (open)="edit(category)"
          />
        }
      </app-resource-list>
    </app-admin-page>
  `,
})
export default class AdminCategoriesPage {
  private readonly actions = inject(AdminActions);
  private readonly administration = inject(CategoryAdministration);
  private readonly navigation = inject(NavController);

  protected readonly searchCategory = signal('');
  protected readonly categories = new ResourceList({
    request: ['product:getAllCategories'],
    rows: 'product:publishAllCategoriesForAdmin',
    empty: 'product:noCategoryAvailable',
    // The customers' list reports on the same topic that it is empty.
    accepts: ([list]) => list !== 'shop',
    search: this.searchCategory,
    searchIn: ({ name }) => name,
    reorder: ({ id }, sortedAt) => this.administration.updateCategoriesPosition(id, sortedAt),
  });

  protected edit(categoryData?: WithId<Category>): void {
    void this.navigation.navigateForward('categories', { state: { categoryData } });
  }

  protected delete({ id, name }: WithId<Category>): void {
    void this.actions.delete({
      confirm: 'ADMIN_CATEGORIES.delete_category_alert_msg',
      name,
      run: () => this.actions.send('product:deleteCategory', id),
      done: 'ADMIN_CATEGORIES.category_deleted_successfully',
      failed: 'ADMIN_CATEGORIES.category_not_deleted_successfully',
    });
  }
}
