import { Component, inject } from '@angular/core';
import { maxLength, required } from '@angular/forms/signals';
import { MAX_RICH_TEXT_LENGTH } from '#domain/text/text-limits';
import { screenBus } from '#app/bus/screen-bus';
import { RichTextFieldComponent } from '#app/components/admin/form/rich-text-field.component';
import { ADMIN_KIT, AdminActions, Editor } from '#app/components/admin/index';

/** Edits the shop's terms and privacy policy. */
@Component({
  selector: 'app-admin-terms-settings',
  imports: [ADMIN_KIT, RichTextFieldComponent],
  template: `
    <app-admin-page menu heading="ADMIN_TERMS_SETTINGS.header_text">
      @if (editor.loaded()) {
        <app-tab label="ADMIN_TERMS_SETTINGS.terms">
          <app-section>
            <app-rich-text-field
              long
              label="SELECT_POLICY.terms_conditions"
              [formField]="editor.form.terms"
            />
          </app-section>
        </app-tab>
        <app-tab label="ADMIN_TERMS_SETTINGS.privacy">
          <app-section>
            <app-rich-text-field
              long
              label="SELECT_POLICY.privacy_policy"
              [formField]="editor.form.privacy"
            />
          </app-section>
        </app-tab>
      } @else {
        <app-loading-state for="admin-settings:getTermsAndPrivacyData" (retry)="load()" />
      }
      <app-save-bar [editor]="editor" />
    </app-admin-page>
  `,
})
export default class AdminTermsSettingsPage {
  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-terms-settings-page');

  protected readonly editor = new Editor({
    defaults: { terms: '', privacy: '' },
    rules: form => {
      required(form.terms, { message: 'ADMIN_TERMS_SETTINGS.please_enter_some_terms' });
      required(form.privacy, { message: 'ADMIN_TERMS_SETTINGS.please_enter_some_privacy' });
      for (const policy of [form.terms, form.privacy]) maxLength(policy, MAX_RICH_TEXT_LENGTH);
    },
    save: changes => this.actions.send('admin-settings:saveTermsAndPrivacy', changes),
    savedText: 'ADMIN_TERMS_SETTINGS.data_saved_successfully',
  });

  constructor() {
    this.bus.on('admin-settings:publishTermsAndPrivacyData', policies => this.editor.load(policies));
    this.load();
  }

  protected load(): void {
    this.bus.publish('admin-settings:getTermsAndPrivacyData');
  }
}
