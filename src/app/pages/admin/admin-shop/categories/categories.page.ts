/*
 * Runs one page in two modes, chosen by whether the navigation state carries a category. With one,
 * the form is filled from that record, then again from the service, and the lists of products and
 * subcategories exist. Without one, the form starts from the defaults and those lists are
 * undefined. The editor passes a save on to `editCategory` or `addCategory`, which both split off
 * new images before they send the record.
 */
import { Component, inject, signal } from '@angular/core';
import type { Subcategory } from '#domain/category/category';
import { editLists } from '#domain/cloud/row-edits';
import type { WithId } from '#domain/cloud/values';
import { ADMIN_KIT, AdminActions, Editor, ResourceList } from '#app/components/admin/index';
import { regionOptions } from '#app/components/admin/region-options';
import { newId } from '#app/platform/cloud/new-id';
import { NavController } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { Categories } from '#app/services/product/categories';
import { CategoryAdministration } from '#app/services/product/category-administration';
import { CategoryProductsComponent } from '../catalog-group/category-products.component.ts';
import { categoryProducts } from '../catalog-group/category-products.ts';
import { GroupFieldsComponent, type GroupLabels } from '../catalog-group/group-fields.component.ts';
import {
  groupDefaults,
  groupRules,
  splitUploads,
  toGroupForm,
  type GroupChanges,
  type GroupForm,
} from '../catalog-group/group-form.ts';

/** Creates a category, or edits one with its subcategories and the order of its products. */
@Component({
  selector: 'app-categories',
  imports: [ADMIN_KIT, CategoryProductsComponent, GroupFieldsComponent],
  templateUrl: './categories.page.html',
})
export default class CategoriesPage {
  protected readonly actions = inject(AdminActions);
  private readonly administration = inject(CategoryAdministration);
  private readonly navigation = inject(NavController);
  private readonly service = inject(Categories);
  /**
   * Decides the mode for the whole life of the page. The fields below read it in their
   * initializers, so it has to stay above them.
   */
  protected readonly categoryData = navigationState<'categories'>()?.categoryData;
  protected readonly isSubcategories = signal(!!this.categoryData?.isSubcategories);
  /**
   * A new category gets its id once, here, so a save that is repeated after a failure sends the
   * same id again.
   */
  protected readonly id = this.categoryData?.id ?? newId();

  protected readonly Tab = { information: 0, subcategories: 1, products: 2 };
  protected readonly tab = signal(this.Tab.information);
  protected readonly regions = regionOptions();
  protected readonly labels: GroupLabels = {
    show: 'CATEGORIES.show',
    name: 'CATEGORIES.category_name',
    description: 'CATEGORIES.description',
    image: 'CATEGORIES.category_image',
    addImage: 'CATEGORIES.add_image',
    banner: 'CATEGORIES.category_banner',
    addBanner: 'CATEGORIES.upload_banner',
    regions: 'CATEGORIES.add_region',
  };

  protected readonly editor = new Editor<GroupForm>({
    defaults: groupDefaults,
    rules: form => groupRules(form, 'CATEGORIES.please_enter_category_name'),
    // An edit sends the changed fields, with `regionId` put through `editLists` against the loaded
    // value, so that it can be a field operation instead of a whole list. A new category sends the
    // complete value.
    save: (changes, value, loaded) =>
      this.categoryData ? this.editCategory(editLists(changes, loaded, 'regionId')) : this.addCategory(value),
    savedText: this.categoryData
      ? 'CATEGORIES.category_edited_successfully'
      : 'CATEGORIES.catgeory_added_successfully',
    failedText: this.categoryData && 'CATEGORIES.category_not_edit_successfully',
    returnTo: 'admin-categories',
  });
  protected readonly products = this.categoryData && categoryProducts('category', this.id);
  protected readonly subcategories =
    this.categoryData &&
    new ResourceList({
      request: ['product:getSubcategories', this.id],
      rows: 'product:publishSubcategories',
      empty: 'product:noSubcategories',
      // Subcategories published for another parent are refused by the id at the end of the
      // response.
      accepts: response => response.at(-1) === this.id,
      reorder: ({ id }, sortedAt) => this.administration.updateSubcategoriesPosition(id, sortedAt, this.id),
    });

  constructor() {
    // Fills the form at once from the navigation state, or with the defaults if there is none.
    // `refresh` loads it a second time when the service has answered.
    this.editor.load(toGroupForm(this.categoryData));
    if (this.categoryData) void this.refresh();
  }

  /** The record in the navigation state is outdated after a reload, or if someone else has edited the category. */
  private async refresh(): Promise<void> {
    const category = await this.service.getCategoryData(this.id);
    // A result without an id is no usable record. The form then keeps what the navigation state
    // supplied.
    if (!category.id) return;
    this.isSubcategories.set(!!category.isSubcategories);
    this.editor.load(toGroupForm(category));
  }

  /**
   * Without an argument the target page gets only the parent's id, and `subcategoryData` is
   * undefined.
   */
  protected editSubcategory(subcategoryData?: WithId<Subcategory>): void {
    void this.navigation.navigateForward('add-subcategories', {
      state: { categoryId: this.id, subcategoryData },
    });
  }

  protected async delete(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'CATEGORIES.are_you_sure_you_want_to_delete_this_category',
      run: () => this.actions.send('product:deleteCategory', this.id),
      done: 'CATEGORIES.category_deleted_successfully',
      failed: 'CATEGORIES.category_not_deleted_successfully',
    });
    // The page stays open unless the deletion is reported as done.
    if (deleted) await this.editor.close();
  }

  private async addCategory(value: GroupForm): Promise<boolean | LabelKey> {
    // Returning a label key instead of a boolean gives the editor the reason. Nothing has been
    // sent at this point.
    if (!(await this.regions.wereOffered())) return 'SHARED.select_region';
    const { fields, images, banners } = splitUploads(value);
    return this.actions.send('product:addCategory', { ...fields, id: this.id }, images, banners);
  }

  /**
   * `changes` holds only part of the form, so the status is read from the editor's full value and
   * sent as its own argument. It stands between the images and the banners, unlike in
   * `addCategory`.
   */
  private editCategory(changes: GroupChanges): Promise<boolean> {
    const { fields, images, banners } = splitUploads(changes);
    return this.actions.send(
      'product:editCategory',
      { ...fields, id: this.id },
      images,
      this.editor.value().status,
      banners,
    );
  }
}
