/*
 * Lets an admin create, edit or delete a subcategory of one category. The navigation state decides
 * the mode: with `subcategoryData` the page edits that record and also shows a products tab, and
 * without it the page creates a new one. The shared `Editor` holds the form and calls back into
 * this class to save, where the uploads are split from the other fields before anything is sent.
 * Field order matters, because later initialisers read the state, the id and the record set by
 * earlier ones.
 */
import { Component, inject, signal } from '@angular/core';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { newId } from '#app/platform/cloud/new-id';
import { NavController } from '#app/platform/ionic';
import { navigationState } from '#app/platform/navigation/navigation-state';
import { CategoryProductsComponent } from '../admin-shop/catalog-group/category-products.component.ts';
import { categoryProducts } from '../admin-shop/catalog-group/category-products.ts';
import {
  GroupFieldsComponent,
  type GroupLabels,
} from '../admin-shop/catalog-group/group-fields.component.ts';
import {
  groupDefaults,
  groupRules,
  splitUploads,
  toGroupForm,
  type GroupForm,
} from '../admin-shop/catalog-group/group-form.ts';

/** Creates a subcategory, or edits one with the order of its products. */
@Component({
  selector: 'app-add-subcategories',
  imports: [ADMIN_KIT, CategoryProductsComponent, GroupFieldsComponent],
  template: `
    @let showsProducts = tab() === 1;
    <app-admin-page
      backTo="admin-categories"
      [heading]="subcategoryData ? 'ADD_SUBCATEGORIES.edit_subcategory' : 'ADD_SUBCATEGORIES.new_subcategory'"
      [searchLabel]="showsProducts ? 'ADD_SUBCATEGORIES.search_product' : undefined"
      [search]="products?.search() ?? ''"
      [(tab)]="tab"
      (searchChange)="products?.search?.set($event)"
    >
      @if (products) {
        <app-tab label="ADD_SUBCATEGORIES.information">
          <app-group-fields [form]="editor.form" [labels]="labels" />
        </app-tab>
        <app-tab label="ADD_SUBCATEGORIES.products">
          @if (showsProducts) {
            <app-category-products [products]="products" />
          }
        </app-tab>
      } @else {
        <app-group-fields [form]="editor.form" [labels]="labels" />
      }
      @if (!showsProducts) {
        <app-save-bar [editor]="editor" [canDelete]="!!subcategoryData" (delete)="delete()" />
      }
    </app-admin-page>
  `,
})
export default class AddSubcategoriesPage {
  private readonly actions = inject(AdminActions);
  private readonly navigation = inject(NavController);
  private readonly state = navigationState<'add-subcategories'>();
  /**
   * Empty when the page was opened without navigation state. The constructor then leaves the page.
   */
  private readonly categoryId = this.state?.categoryId ?? '';
  protected readonly subcategoryData = this.state?.subcategoryData;
  /**
   * A new subcategory gets its id here, once per page, so a second attempt to save after a failure
   * sends the same id again.
   */
  private readonly id = this.subcategoryData?.id ?? newId();

  /**
   * Index of the open tab: 0 is the information, 1 the products. The template hides the save bar
   * on tab 1, where the form is not shown.
   */
  protected readonly tab = signal(0);
  protected readonly labels: GroupLabels = {
    show: 'ADD_SUBCATEGORIES.show',
    name: 'ADD_SUBCATEGORIES.subcategory_name',
    description: 'ADD_SUBCATEGORIES.subcategory_description',
    image: 'ADD_SUBCATEGORIES.subcategory_image',
    addImage: 'ADD_SUBCATEGORIES.add_image',
    banner: 'ADD_SUBCATEGORIES.subcategory_banner',
    addBanner: 'ADD_SUBCATEGORIES.upload_banner',
  };

  /**
   * The mode is settled when the page is built, so the saved text can be chosen here once.
   */
  protected readonly editor = new Editor<GroupForm>({
    defaults: groupDefaults,
    rules: form => groupRules(form, 'ADD_SUBCATEGORIES.please_enter_category_name'),
    // An edit passes on the changes alone, while a new record needs the complete value.
    save: (changes, value) =>
      this.subcategoryData ? this.editSubcategory(changes) : this.addSubcategory(value),
    savedText: this.subcategoryData
      ? 'ADD_SUBCATEGORIES.subcategory_edited_successfully'
      : 'ADD_SUBCATEGORIES.subcatgeory_added_successfully',
    // After a reload there is no category editor to return to.
    returnTo: async () => (await this.navigation.pop()) || this.navigation.navigateBack('admin-categories'),
  });
  /**
   * Undefined for a new subcategory, and the template then shows the plain form without tabs or
   * search. It must stay below `id`, which it reads while the fields are being initialised.
   */
  protected readonly products = this.subcategoryData && categoryProducts('subcategory', this.id);

  constructor() {
    // Fills the form at once from the copy that came with the navigation, or with the values for
    // no record.
    this.editor.load(toGroupForm(this.subcategoryData));
    const path = `categories/${this.categoryId}/subcategories/${this.id}` as const;
    // The copy from the opening page may be out of date, so the stored record is requested by its
    // path as well. A new subcategory has no stored record to read.
    if (this.subcategoryData) void this.editor.loadCurrent(path, toGroupForm);
    // Each request here names the parent category, so the page cannot work without one and returns
    // to the list.
    if (!this.categoryId) void this.navigation.navigateRoot('admin-categories');
  }

  protected async delete(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'ADD_SUBCATEGORIES.delete_subcategory_sure_alert_msg',
      // The subcategory's id comes before the category's, as it does in the edit request.
      run: () => this.actions.send('product:deleteSubcategory', this.id, this.categoryId),
      done: 'ADD_SUBCATEGORIES.subcategory_deleted_successfully',
    });
    // Closes the editor only after a deletion, so a cancelled or failed one leaves the page open.
    if (deleted) await this.editor.close();
  }

  /**
   * The id travels inside the fields, since the request has no separate argument for it. In the
   * edit request it is an argument of its own.
   */
  private addSubcategory(value: GroupForm): Promise<boolean> {
    const { fields, images, banners } = splitUploads(value);
    return this.actions.send(
      'product:addSubcategory',
      { ...fields, id: this.id },
      images,
      this.categoryId,
      banners,
    );
  }

  /**
   * `changes` may lack any field, including the pictures, so it is split in the same way as a full
   * value but sent as a partial update.
   */
  private editSubcategory(changes: Partial<GroupForm>): Promise<boolean> {
    const { fields, images, banners } = splitUploads(changes);
    return this.actions.send('product:editSubcategory', fields, images, this.id, this.categoryId, banners);
  }
}
