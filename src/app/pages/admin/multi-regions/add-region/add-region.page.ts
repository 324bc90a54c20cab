/*
 * Fills an editor from the region passed in the navigation state, or starts a new region when
 * there is none. For an existing region it then also loads the current document. A save sends the
 * complete region together with the edits alone, and a conflict comes back as an error about the
 * name. Pincodes are strings in the form and are converted with `toRegionPincode` before they are
 * sent or compared.
 */
import { Component, DEFAULT_CURRENCY_CODE, inject } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import { editRows } from '#domain/cloud/row-edits';
import { MAX_PINCODE_LENGTH, pincodeKeyboard, splitPincodes } from '#domain/delivery/typed-pincode';
import { MAX_REGION_PINCODES, type Region } from '#domain/region/region';
import { toRegionPincode } from '#domain/region/region-pincode';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { limitTexts } from '#app/components/admin/form/limit-texts';
import { ADMIN_KIT, AdminActions, Editor, keepKeysOf } from '#app/components/admin/index';
import { newId } from '#app/platform/cloud/new-id';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** Creates or edits a delivery region. */
@Component({
  selector: 'app-add-region',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page heading="ADD_REGION.header_text" backTo="all-regions">
      <app-section>
        <app-switch-field label="ADD_REGION.active" [formField]="editor.form.active" />
        <app-text-field class="full" label="ADD_REGION.region_name" [formField]="editor.form.name" />
        <app-tags-field
          label="ADD_REGION.region_pincodes"
          [split]="splitPincodes"
          [inputMode]="pincodeKeyboard"
          [formField]="editor.form.pincodes"
        />
      </app-section>
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AddRegionPage {
  private readonly actions = inject(AdminActions);
  protected readonly pincodeKeyboard = pincodeKeyboard(inject(DEFAULT_CURRENCY_CODE));
  protected readonly splitPincodes = splitPincodes;
  /**
   * Undefined when a region is being added. The id, the second load and the third argument of the
   * save all depend on it.
   */
  private readonly region = navigationState<'add-region'>()?.regionData;
  /** Created once, so that a retry cannot add the region twice. */
  private readonly id = this.region?.id ?? newId();

  protected readonly editor = new Editor({
    defaults: { name: '', active: true, pincodes: [] as readonly string[] },
    rules: ({ name, pincodes }) => {
      required(name, { message: 'ADD_REGION.add_region_name_msg' });
      maxLength(name, MAX_TEXT_LENGTH);
      // Limits both the number of pincodes and the length of each.
      limitTexts(pincodes, MAX_REGION_PINCODES, MAX_PINCODE_LENGTH);
    },
    save: async (changes, value, loaded) => {
      const region = { ...value, pincodes: value.pincodes.map(toRegionPincode) };
      // Holds only the changed fields. The later spread replaces the full pincode list with row
      // edits, and both lists are converted first so that equal pincodes compare as equal.
      const edited = {
        ...keepKeysOf(changes, region),
        ...(changes.pincodes && {
          pincodes: editRows(loaded.pincodes.map(toRegionPincode), region.pincodes),
        }),
      };
      // For a new region the third argument is undefined, as there is no earlier version to edit.
      const { succeeded, error } = await this.actions.request(
        'multi-region:saveRegion',
        { ...region, id: this.id },
        this.region && edited,
      );
      // The editor gets a label for a conflict, and otherwise just whether the save succeeded.
      return error?.code === 'conflict' ? 'ADD_REGION.name_taken' : succeeded;
    },
    savedText: 'ADD_REGION.region_saved_msg',
    returnTo: 'all-regions',
  });

  constructor() {
    // The tags field works with strings, so a stored 682001 becomes `'682001'`.
    const toForm = (region?: Region) => ({ ...region, pincodes: region?.pincodes?.map(String) });
    // The row from the list fills the form at once. `loadCurrent` uses the same `toForm`, so both
    // sources yield the same shape. A new region has no document to read.
    this.editor.load(toForm(this.region));
    const path = `features/multiRegion/regions/${this.id}` as const;
    if (this.region) void this.editor.loadCurrent(path, toForm);
  }
}
