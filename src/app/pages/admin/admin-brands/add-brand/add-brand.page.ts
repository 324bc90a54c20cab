import { Component, inject } from '@angular/core';
import { required } from '@angular/forms/signals';
import type { Brand } from '#domain/brand/brand';
import type { WithId } from '#domain/cloud/values';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { regionOptions } from '#app/components/admin/region-options';
import { newId } from '#app/platform/cloud/new-id';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** Creates or edits one brand. */
@Component({
  selector: 'app-add-brand',
  imports: [ADMIN_KIT, RichTextFieldComponent],
  template: `
    @let form = editor.form;
    <app-admin-page [heading]="brand ? 'ADD_BRAND.edit_brand' : 'ADD_BRAND.new_brand'" backTo="all-brands">
      <app-section>
        <app-switch-field label="ADD_BRAND.show" [formField]="form.status" />
        <app-text-field label="ADD_BRAND.brand_name" [formField]="form.name" />
        <app-rich-text-field label="ADD_BRAND.brand_description" [formField]="form.description" />
      </app-section>
      <app-section>
        <app-image-field label="ALL_BRANDS.image" [formField]="form.image" />
        <app-image-field
          label="ADD_BRAND.brand_banner"
          uploadLabel="ADD_BRAND.upload_banner"
          [formField]="form.banner"
        />
      </app-section>
      @if (regions().length) {
        <app-section>
          <app-multi-select label="ADD_BRAND.add_region" [options]="regions()" [formField]="form.regionId" />
        </app-section>
      }
      <app-save-bar [editor]="editor" [canDelete]="!!brand" (delete)="delete()" />
    </app-admin-page>
  `,
})
export default class AddBrandPage {
  private readonly actions = inject(AdminActions);
  protected readonly brand = navigationState<{ brandData: WithId<Brand> }>()?.brandData;
  protected readonly regions = regionOptions();
  /** Fixed up front, so that retrying after a failed upload does not create a second brand. */
  private readonly id = this.brand?.id ?? newId();

  protected readonly editor = new Editor<Omit<Brand, 'sortedAt'>>({
    defaults: { status: true, name: '', description: '', image: {}, banner: {}, regionId: [] },
    rules: brand => required(brand.name, { message: 'ADD_BRAND.please_enter_brand_name' }),
    save: changes => this.save(changes),
    savedText: 'ADD_BRAND.brand_saved_successfully',
    returnTo: 'all-brands',
  });

  constructor() {
    this.editor.load(this.brand);
  }

  protected async delete(): Promise<void> {
    const deleted = await this.actions.delete({
      confirm: 'ADD_BRAND.are_you_sure_you_want_to_delete_this_brand',
      progress: 'ADD_BRAND.deleting_brand',
      run: () => this.actions.send(['brands:deleteBrand', this.id], 'brands:deleteBrandSuccess'),
      done: 'ADD_BRAND.brand_deleted_successfully',
    });
    if (deleted) await this.editor.close();
  }

  private save({ image, banner, ...fields }: Partial<Brand>): Promise<boolean> {
    const record = this.brand ? fields : { ...fields, id: this.id, sortedAt: new Date() };
    return this.actions.send(
      ['brands:saveBrand', record, image && [image], banner && [banner], this.brand?.id ?? ''],
      'brands:saveBrandSuccess',
    );
  }
}
