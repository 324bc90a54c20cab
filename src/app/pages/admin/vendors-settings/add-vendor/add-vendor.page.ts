/*
 * Edits the vendor passed in the navigation state, or a new one if none was passed. That one
 * distinction decides the id, whether the current record is read from the cloud, and whether the
 * save request is given the changes. The form is filled from the passed vendor first, so it does
 * not have to wait for the read.
 */
import { Component, inject } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';
import { newId } from '#app/platform/cloud/new-id';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** Creates or edits a vendor. */
@Component({
  selector: 'app-add-vendor',
  imports: [ADMIN_KIT],
  template: `
    <app-admin-page [heading]="heading" backTo="all-vendors">
      <app-section>
        <app-switch-field label="ADD_VENDOR.active" [formField]="editor.form.active" />
        <app-text-field class="full" label="ADD_VENDOR.vendor_name" [formField]="editor.form.name" />
        <app-text-field type="tel" label="ADD_VENDOR.vendor_phone" [formField]="editor.form.phone" />
        <app-text-field type="email" label="ADD_VENDOR.vendor_email" [formField]="editor.form.email" />
        <app-text-field
          class="full"
          label="ADD_VENDOR.vendor_details"
          [rows]="4"
          [formField]="editor.form.details"
        />
      </app-section>
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AddVendorPage {
  private readonly actions = inject(AdminActions);
  /**
   * Undefined when the page was opened to add a vendor.
   */
  private readonly vendor = navigationState<'add-vendor'>()?.vendorData;
  /** Created once, so that saving again cannot add the vendor twice. */
  private readonly id = this.vendor?.id ?? newId();

  protected readonly heading = this.vendor?.name ? 'ADD_VENDOR.header_text_2' : 'ADD_VENDOR.header_text_1';
  protected readonly editor = new Editor({
    defaults: { active: true, name: '', phone: '', email: '', details: '' },
    rules: ({ name, phone, email, details }) => {
      // Name and phone must be filled in. Email and details may stay empty and are only limited in
      // length.
      for (const field of [name, phone]) required(field, { message: 'ADD_VENDOR.add_vendor_name_msg' });
      for (const field of [name, phone, email]) maxLength(field, MAX_TEXT_LENGTH);
      maxLength(details, MAX_RICH_TEXT_LENGTH);
    },
    // The id follows the spread so that it wins over an id within the value. For a new vendor the
    // last argument is undefined instead of the changes, as there is no earlier record to which
    // they could apply.
    save: (changes, value) =>
      this.actions.send('vendor:saveVendor', { ...value, id: this.id }, this.vendor && changes),
    savedText: 'ADD_VENDOR.vendor_saved_msg',
  });

  constructor() {
    this.editor.load(this.vendor);
    const path = `features/multiVendor/vendors/${this.id}` as const;
    // A new vendor has only a freshly made id and no record to read. The stored vendor already has
    // the shape of the form, so it is passed on as it is.
    if (this.vendor) void this.editor.loadCurrent(path, vendor => vendor);
  }
}
