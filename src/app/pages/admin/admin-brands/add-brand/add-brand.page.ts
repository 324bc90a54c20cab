import { Component, inject } from '@angular/core';
import { editLists } from '#domain/cloud/row-edits';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { regionOptions } from '#app/components/admin/region-options';
import { newId } from '#app/platform/cloud/new-id';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { navigationState } from '#app/platform/navigation/navigation-state';
import {
  GroupFieldsComponent,
  type GroupLabels,
} from '../../admin-shop/catalog-group/group-fields.component.ts';
import {
  groupDefaults,
  groupRules,
  toGroupForm,
  type GroupChanges,
  type GroupForm,
} from '../../admin-shop/catalog-group/group-form.ts';

/** Creates or edits one brand. */
@Component({
  selector: 'app-add-brand',
  imports: [ADMIN_KIT, GroupFieldsComponent],
  template: `
    <app-admin-page [heading]="brand ? 'ADD_BRAND.edit_brand' : 'ADD_BRAND.new_brand'" backTo="all-brands">
      <app-group-fields [form]="editor.form" [labels]="labels" [regions]="regions" />
      <app-save-bar [editor]="editor" [canDelete]="!!brand" (delete)="delete()" />
    </app-admin-page>
  `,
})
export default class AddBrandPage {
  private readonly actions = inject(AdminActions);
  protected readonly brand = navigationState<'add-brand'>()?.brandData;
  protected readonly regions = regionOptions();
  /** Fixed up front, so that retrying after a failed upload does not create a second brand. */
  private readonly id = this.brand?.id ?? newId();

  protected readonly labels: GroupLabels = {
    show: 'ADD_BRAND.show',
    name: 'ADD_BRAND.brand_name',
    description: 'ADD_BRAND.brand_description',
    image: 'ALL_BRANDS.image',
    addImage: 'ADD_BRAND.upload_image',
    banner: 'ADD_BRAND.brand_banner',
    addBanner: 'ADD_BRAND.upload_banner',
    regions: 'ADD_BRAND.add_region',
  };

  protected readonly editor = new Editor<GroupForm>({
    defaults: groupDefaults,
    rules: form => groupRules(form, 'ADD_BRAND.please_enter_brand_name'),
    save: (changes, value, loaded) => this.save(this.brand ? editLists(changes, loaded, 'regionId') : value),
    savedText: 'ADD_BRAND.brand_saved_successfully',
    returnTo: 'all-brands',
  });

  constructor() {
    this.editor.load(toGroupForm(this.brand));
    if (this.brand) void this.editor.loadCurrent(`brands/${this.id}`, toGroupForm);
  }

  protected async delete(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'ADD_BRAND.are_you_sure_you_want_to_delete_this_brand',
      progress: 'ADD_BRAND.deleting_brand',
      run: () => this.actions.send('brands:deleteBrand', this.id),
      done: 'ADD_BRAND.brand_deleted_successfully',
    });
    if (deleted) await this.editor.close();
  }

  private async save({ image, banner, ...fields }: GroupChanges): Promise<boolean | LabelKey> {
    if (!this.brand && !(await this.regions.wereOffered())) return 'SHARED.select_region';
    const record = this.brand ? fields : { ...fields, id: this.id, sortedAt: new Date() };
    return this.actions.send(
      'brands:saveBrand',
      record,
      image && [image],
      banner && [banner],
      this.brand?.id ?? '',
    );
  }
}
