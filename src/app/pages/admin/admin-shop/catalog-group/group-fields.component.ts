/*
 * Lays out the shared inputs of a group and binds each to a field of the form that the parent
 * passes in. It holds no values itself, so edits land directly in the parent's form, where the
 * rules and the saving are. Texts come in as label keys, which lets one template serve several
 * kinds of group.
 */
import { Component, input } from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { RegionFieldComponent } from '#app/components/admin/form/region-field.component';
import { ADMIN_KIT } from '#app/components/admin/index';
import type { RegionOptions } from '#app/components/admin/region-options';
import type { LabelKey } from '#app/platform/labels/label-keys';
import type { GroupForm } from './group-form.ts';

export interface GroupLabels {
  show: LabelKey;
  name: LabelKey;
  description: LabelKey;
  image: LabelKey;
  addImage: LabelKey;
  banner: LabelKey;
  addBanner: LabelKey;
  /**
   * Without this label the region section is left out, even if `regions` is passed.
   */
  regions?: LabelKey;
}

/** The fields that categories, subcategories and brands have in common. */
@Component({
  selector: 'app-group-fields',
  imports: [ADMIN_KIT, RegionFieldComponent, RichTextFieldComponent],
  template: `
    @let text = labels();
    <app-section>
      <app-switch-field [label]="text.show" [formField]="form().status" />
      <app-text-field class="full" [label]="text.name" [formField]="form().name" />
      <app-rich-text-field [label]="text.description" [formField]="form().description" />
    </app-section>
    <app-section>
      <app-image-field [label]="text.image" [uploadLabel]="text.addImage" [formField]="form().image" />
      <app-image-field [label]="text.banner" [uploadLabel]="text.addBanner" [formField]="form().banner" />
    </app-section>
    @if (text.regions && regions(); as regions) {
      @if (regions.list()?.length !== 0) {
        <app-section>
          <app-region-field [label]="text.regions!" [field]="form().regionId" [regions]="regions" />
        </app-section>
      }
    }
  `,
})
export class GroupFieldsComponent {
  readonly form = input.required<FieldTree<GroupForm>>();
  readonly labels = input.required<GroupLabels>();
  /**
   * The section needs this input and the label. It is shown while the list is still undefined,
   * because `undefined !== 0`, and disappears once the list turns out to be empty.
   */
  readonly regions = input<RegionOptions>();
}
